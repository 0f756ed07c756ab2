#pragma once

#include "batch/BatchItem.h"
#include "batch/KXBatchOptions.h"
#include "batch/OptionsForm.h"
#include "controllers/KXBundleViewController.h"

#include <array>

// Asks how the pictures of a batch are to be written. Each change goes into `batchOptions` at once;
// then controlTextDidChange() is called for a text, adjustUI() for everything else.
class KXBatchOptionsViewController : public KXBundleViewController, public OptionsForm {
public:
    KXBatchOptions batchOptions; // at first the last used ones
    virtual KXBatchOptions newBatchOptions() const { return {}; }

    QList<KXBatchOptions> batchOptionsPresets; // the user's, read when the view is made
    quint8 selectedBatchPresetIdx = 255; // 255: none
    QString presetsFolderPath() const;
    Result<> saveBatchOptionsPreset(const KXBatchOptions& options); // replaces one of that name

    std::vector<BatchItem> items; // of the run, for the example of a name
    void setDefaultImageSize(QSize size); // of the first picture, where no size was chosen yet
    bool needsColorSpace = true;
    std::shared_ptr<KXBundleViewController> settingsController; // the last group of the form

    std::function<void(const KXBatchOptions&)> startCallback;
    std::function<void()> cancelCallback;

    virtual void startButtonPressed();
    virtual void chooseFolderButtonPressed();
    virtual void createPresetButtonPressed();
    virtual void adjustUI(); // shows the options; a text that is being typed stays as it is

protected:
    virtual QStringList saveTypes() const;
    virtual QStringList readableSaveTypes() const;
    void adjustResultFileName(); // the example, soon
    virtual void updateLastUsedPreset();
    virtual void createPresetWithName(const QString& name);
    virtual void controlTextDidChange(QLineEdit* field);
    virtual void controlTextDidEndEditing(QLineEdit* field);

    QWidget* makeView() override;
    void viewDidLoad() override;
    void viewWillAppear() override;

private:
    struct NamingPart {
        KXBatchNamingOptions& options;
        QLineEdit *text, *counter;
    };
    std::array<NamingPart, 3> namingParts();
    std::array<QLineEdit*, 4> sizeFields() const;

    void serveFormat();
    void serveSize();
    void serveFolder();
    void serveTexts();
    void serveButtons();
    // What the user chooses goes into the options, then all controls show them.
    template <class Change> auto choice(Change change);

    void setSaveType(const QString& type);
    void setSizeToFitType(int type);
    void setSizeFromField(const QLineEdit* field);
    void setNamesFromFields();

    void showFormat();
    void showSize();
    void showSizeLimits();
    void showNaming();
    void showFolder();

    QSize m_defaultImageSize;
    int m_examples = 0; // that were asked for
};
