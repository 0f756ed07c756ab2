#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"

class QLabel;
class QPushButton;

// The start screen: it fills the window while there is no picture, and hands over what the user
// wants to open.
class KXOpenImageController : public KXViewController {
public:
    QPushButton* openButton = nullptr;
    KXButton* loadSampleImagesButton = nullptr;
    KXButton* batchProcessingButton = nullptr;

    // Each is there while Links.plist has an address for it.
    KXButton *appProductButton = nullptr, *appNewsButton = nullptr, *appGuideButton = nullptr,
             *appPresetsButton = nullptr;

    QLabel *copyrightLabel = nullptr, *versionLabel = nullptr;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;
    void viewWillAppear() override;
    void viewDidAppear() override;

private:
    void addInvitation(QBoxLayout* rows);
    void addSamples(QBoxLayout* rows);
    void addLinks(QBoxLayout* rows);
    void addImprint(QBoxLayout* rows);

    void loadSampleImages();
    bool hasBatchProcessing() const;
    void showBatchProcessing();
};
