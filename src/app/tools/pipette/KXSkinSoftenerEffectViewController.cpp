#include "tools/pipette/KXSkinSoftenerEffectViewController.h"

#include "editors/KXFiltersVCFactory.h"
#include "resources/KXSLocalization.h"
#include "tools/pipette/KXPipetSettings.h"

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXSkinSoftenerEffectViewController>(
        {"VQRLSkinSoftenerEffect"});

namespace {

// A color to be treated as skin, or not.
struct SkinPick : KXPipetSettings {
    bool isExcluded = false;
    bool beginsNewList = false;

    void setHotSpot(QPointF place, const std::shared_ptr<KXDocument>&, const KXGuard&,
        std::function<void()> whenUsed) override
    {
        if (const auto colors
            = effect ? effect->parameterWithIdentifier("Additional colors") : nullptr) {
            QVariantList list = beginsNewList ? QVariantList() : colors->optionalData().toList();
            list << (isExcluded ? "excluded_color" : "included_color")
                 << QVariantMap{{"X", place.x()}, {"Y", place.y()}};
            colors->setOptionalData(list, DataType::Markers);
        }
        whenUsed();
    }
};

}

quint64 KXSkinSoftenerEffectViewController::modeForEffect() const { return KXModePipette; }

std::shared_ptr<KXFilterSettings> KXSkinSoftenerEffectViewController::effectSettings()
{
    auto pick = std::make_shared<SkinPick>();
    pick->isExcluded = operationInUse() == excludedColorsPipette;
    pick->beginsNewList = operationInUse() == operationButton;
    return pick;
}

void KXSkinSoftenerEffectViewController::addButtons(QBoxLayout* row)
{
    addOperationButton(row, "Pick Skin", "picker_cursor");
    operationButton->setToolTip(localized("Pick the Color of Skin Anew"));
    addOperationButton(row, includedColorsPipette, "includedColorsPipette", "", "tb_zoom_in_icon");
    includedColorsPipette->setToolTip(localized("Add a Color of Skin"));
    addOperationButton(row, excludedColorsPipette, "excludedColorsPipette", "", "tb_zoom_out_icon");
    excludedColorsPipette->setToolTip(localized("Leave Out a Color"));
    for (KXButton* button : {includedColorsPipette, excludedColorsPipette})
        button->setAccessibleName(button->toolTip());
    row->addStretch();
}
