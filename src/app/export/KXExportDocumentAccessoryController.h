#pragma once

#include "document/KXViewController.h"

class KXSSpinner;
class QCheckBox;
class QLabel;

// What a kept document holds, below the file browser, and how large it gets. The choices hold for
// this document and for the next ones.
class KXExportDocumentAccessoryController : public KXViewController {
public:
    QCheckBox* saveOrigResButton; // the photographs and the other files that are used
    QCheckBox* saveHistoryButton; // all steps, not only the picture as it is
    QCheckBox* winCompatibleButton; // one file in place of a folder
    QLabel* documentSizeTextField;
    KXSSpinner* progressIndicator;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;

private:
    void needSaveOriginalResourcesButtonClick();
    void needSaveHistoryButtonClick();
    void winCompatibleButtonClick();
    void validateSaveOrigResButton();
    void validateDocumentSize();
    void docSizeDidCalculated(double bytes);

    double m_thumbDataLength = 0; // 0 until it is known
    int m_estimate = 0; // counts, because a later one may be ready first
};
