#include "export/KXExportDocumentAccessoryController.h"

#include "controls/formControls.h"
#include "defaults/KXUserDefaults.h"
#include "document/savingKeys.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "views/KXSSpinner.h"

#include <QCheckBox>

static KXUserDefaults& defaults() { return KXUserDefaults::standardUserDefaults(); }

QWidget* KXExportDocumentAccessoryController::makeView()
{
    auto* view = new QWidget;
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins({});
    columns->setSpacing(theme().margin * 2);
    addOutlet(columns, saveOrigResButton, "saveOrigResButton");
    addOutlet(columns, saveHistoryButton, "saveHistoryButton");
    addOutlet(columns, winCompatibleButton, "winCompatibleButton");
    columns->addStretch();
    addOutlet(columns, progressIndicator, "progressIndicator");
    addOutlet(columns, documentSizeTextField, "documentSizeTextField");
    setTextColor(documentSizeTextField, theme().secondaryText);

    for (QCheckBox* box : {saveOrigResButton, saveHistoryButton, winCompatibleButton})
        box->setFocusPolicy(Qt::TabFocus); // a name being typed goes on

    saveOrigResButton->setText(localized("Include the photographs"));
    saveOrigResButton->setToolTip(
        localized("The document opens also after the photographs have moved."));
    saveHistoryButton->setText(localized("Include the whole history"));
    saveHistoryButton->setToolTip(localized("All steps can be undone when it is opened again."));
    winCompatibleButton->setText(localized("Save as one file"));
    winCompatibleButton->setToolTip(
        localized("Else it is a folder, which some mail programs and cloud folders can't take."));
    return view;
}

void KXExportDocumentAccessoryController::viewDidLoad()
{
    saveHistoryButton->setChecked(mainModel->savesFullHistory());
    winCompatibleButton->setChecked(defaults().boolForKey(winCompatibleKey));
    const auto connect = [this](QCheckBox* box, void (KXExportDocumentAccessoryController::*f)()) {
        QObject::connect(box, &QCheckBox::clicked, box, [=, this] { (this->*f)(); });
    };
    connect(saveOrigResButton,
        &KXExportDocumentAccessoryController::needSaveOriginalResourcesButtonClick);
    connect(saveHistoryButton, &KXExportDocumentAccessoryController::needSaveHistoryButtonClick);
    connect(winCompatibleButton, &KXExportDocumentAccessoryController::winCompatibleButtonClick);
    validateSaveOrigResButton();
}

void KXExportDocumentAccessoryController::needSaveOriginalResourcesButtonClick()
{
    mainModel->deleteOrigResources = !saveOrigResButton->isChecked();
    defaults().setObject(*mainModel->deleteOrigResources, deleteOrigResourcesKey);
    validateDocumentSize();
}

void KXExportDocumentAccessoryController::needSaveHistoryButtonClick()
{
    mainModel->needSaveFullHistory = saveHistoryButton->isChecked();
    defaults().setObject(*mainModel->needSaveFullHistory, saveHistoryKey);
    validateDocumentSize();
}

void KXExportDocumentAccessoryController::winCompatibleButtonClick()
{
    defaults().setObject(winCompatibleButton->isChecked(), winCompatibleKey);
    validateSaveOrigResButton();
}

void KXExportDocumentAccessoryController::validateSaveOrigResButton()
{
    const bool isOneFile = winCompatibleButton->isChecked();
    saveOrigResButton->setChecked(!mainModel->leavesOutResources(isOneFile));
    saveOrigResButton->setEnabled(!KXDocument::mustHoldResources(isOneFile));
    validateDocumentSize();
}

// ---- the size

void KXExportDocumentAccessoryController::validateDocumentSize()
{
    documentSizeTextField->hide();
    progressIndicator->startAnimation();
    const auto add = [=, this, estimate = ++m_estimate](double historyBytes) {
        if (estimate != m_estimate)
            return;
        if (m_thumbDataLength > 0)
            return docSizeDidCalculated(historyBytes + m_thumbDataLength);
        mainModel->makeQuickLookThumbnail(m_guard([=, this] {
            m_thumbDataLength = double(mainModel->quickLookThumbnailData().size());
            if (estimate == m_estimate)
                docSizeDidCalculated(historyBytes + m_thumbDataLength);
        }));
    };
    mainModel->pictureHistory()->historySizeInBytesAllSteps(
        saveHistoryButton->isChecked(), saveOrigResButton->isChecked(), m_guard(add));
}

void KXExportDocumentAccessoryController::docSizeDidCalculated(double bytes)
{
    documentSizeTextField->setText(
        localized("About %1").arg(QLocale().formattedDataSize(qint64(bytes), 0)));
    documentSizeTextField->show();
    progressIndicator->stopAnimation();
}
