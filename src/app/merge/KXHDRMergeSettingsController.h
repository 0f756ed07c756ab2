#pragma once

#include "controllers/KXCollapsedContainer.h"
#include "controls/KXPopUpButton.h"
#include "document/Exposure.h"
#include "document/KXViewController.h"
#include "merging/KXHDRSettings.h"

#include <QCheckBox>

// The less usual choices of a merge. Each is written to the settings at once.
class KXHDRMergeSettingsController : public KXViewController {
public:
    KXHDRMergeSettingsController(const QList<Exposure>& exposures, bool isRaw,
        std::shared_ptr<KXHDRSettings> hdrSettingsModel);

    KXCollapsedContainer* ghostReductionContainer = nullptr;
    KXCollapsedContainer* chromaticAberrationContainer = nullptr;
    KXCollapsedContainer* colorDenoiseContainer = nullptr; // of camera files only
    QCheckBox* deghostingButton = nullptr;
    QCheckBox* chrpmaticAberationButton = nullptr;
    QCheckBox* colorDenoiseButton = nullptr;
    KXPopUpButton* amountButton = nullptr;
    KXPopUpButton* referenceImageButton = nullptr;

protected:
    QWidget* makeView() override;

private:
    QWidget* makeGhostReductionView();
    QCheckBox* makeToggle(const char* name, const QString& title, bool KXHDRSettings::*setting);
    KXPopUpButton* makePopUp(const char* name, const QStringList& choices, int selected);

    const QList<Exposure> m_exposures;
    const bool m_isRaw;
    const std::shared_ptr<KXHDRSettings> m_hdrSettingsModel;
};
