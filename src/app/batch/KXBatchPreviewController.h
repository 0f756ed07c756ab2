#pragma once

#include "batch/KXBatchPreviewBracketViewController.h"
#include "batch/KXBatchPreviewCollectionViewConrtoller.h"

#include <QCheckBox>
#include <QPushButton>

class KXAbstractBackgroundView;
class KXSSegmentedControl;

// The first screen of a batch: which pictures, one by one or as sets of exposures.
class KXBatchPreviewController : public KXBundleViewController {
public:
    KXBatchPreviewController();

    KXBatchPreviewModel& model() { return m_model; }
    std::function<void()> completionHandler; // the user goes on
    std::function<void()> closeBatchHandler;

    void setUseBrackets(bool useBrackets);
    void cancelGeneratingThumbs() { m_thumbs.setGenerateThumbSuspended(true); }

    KXSSegmentedControl* singleBracketControl = nullptr; // sets of exposures or single pictures
    QCheckBox* toneMappingCheckBox = nullptr; // for single pictures
    QLabel* countLabel = nullptr;
    QWidget* previewContainer = nullptr; // the pictures
    QWidget* dragPreviewView = nullptr; // the invitation in their place
    QLabel* groupingLabel = nullptr; // what becomes of them as sets
    QPushButton* loadButton = nullptr;
    QPushButton* addMoreImagesButton = nullptr;
    QCheckBox* includeSubfoldersCheckBox = nullptr;
    KXSSpinner* spinner = nullptr;
    QLabel* processingLabel = nullptr;
    QPushButton* closeButton = nullptr;
    QPushButton* processButton = nullptr;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;
    void viewWillAppear() override;

private:
    QWidget* makeHeader();
    QWidget* makeInvitation();
    QWidget* makeButtonRow();
    void addDropArea(QWidget* view);

    void loadImagesButtonPressed();
    void addURLs(const QList<QUrl>& urls);
    void removeURLs(const QList<QUrl>& urls);
    void setIncludesSubfolders(bool includes);
    void showInvalidFiles(const QStringList& paths);
    void processButtonPressed();
    void modelDidChange();
    void adjustUI();
    QString countText() const;

    KXBatchPreviewModel m_model;
    KXThumbBatchPreview m_thumbs;
    KXBatchPreviewCollectionViewConrtoller m_singleCollectionController{m_model, m_thumbs};
    KXBatchPreviewBracketViewController m_bracketCollectionController{m_model, m_thumbs};
};
