#pragma once

#include "controllers/KXContainer.h"
#include "document/KXViewController.h"
#include "merge/KXHDROptionsController.h"
#include "merge/KXHDRPreviewController.h"
#include "merge/askHowToMerge.h"

#include <QLabel>
#include <QPushButton>

#include <stop_token>

// The dialog that lies over the whole window before exposures are merged. It orders them by their
// light, lets the user leave some out and choose how they are merged.
class KXHDRMergeViewController : public KXViewController {
public:
    KXHDRMergeViewController(std::shared_ptr<KXDocument> mainModel, const QList<QUrl>& urls);
    ~KXHDRMergeViewController() override;

    MergeAnswer answer; // by one of these
    void createHDR();
    void cancelHDR();
    void pressFocusedButton(); // by the Return key, wherever the focus is

    void hdrMergeControllerShow(); // once it lies in its window
    // Takes it out of there first. The completion always comes.
    void hdrMergeControllerHideWithCompletion(std::function<void()> completion);

    QList<QUrl> urls() const; // darkest first; measured ones only when the merge begins
    std::shared_ptr<KXHDRSettings> hdrSettingsModel() const
    {
        return m_optionsController.hdrSettingsModel();
    }

    QLabel* headerLabel = nullptr;
    KXContainer* previewCollectionContainer = nullptr;
    KXContainer* settingsContainer = nullptr;
    QPushButton* createButton = nullptr;
    QPushButton* cancelButton = nullptr;

protected:
    QWidget* makeView() override;

private:
    QWidget* makeBottomBar();
    void sortByExposure();
    void measureExposures();
    void suggestMiddleExposure();
    void lightIsKnown();
    void setExposures(const QList<Exposure>& exposures);
    void removeURL(const QUrl& url);
    void orderByLight();
    void choose(const std::optional<MergeChoice>& choice);

    QList<Exposure> m_exposures;
    std::stop_source m_measurement;
    bool m_isMeasured = false; // as the files don't tell the light
    bool m_isLightKnown = false; // as far as files and pixels tell it
    std::function<void()> m_creation; // waits for that
    KXHDRPreviewController m_previewController;
    KXHDROptionsController m_optionsController;
};
