#include "tools/dodgeburn/KXDodgeBurnOptionSegment.h"

#include "commands/KXUIValidator.h"
#include "document/KXDocument.h"
#include "menus/keyText.h"
#include "notifications/names.h"
#include "resources/KXSLocalization.h"
#include "tools/BrushValueView.h"

static constexpr BrushValue sizeOfLight = [] {
    BrushValue size = brushSize;
    size.values = {2 * kKXDodgeBurnBrushRadiusValues.min, 2 * kKXDodgeBurnBrushRadiusValues.max,
        2 * kKXDodgeBurnBrushRadiusValues.def};
    return size;
}();
static constexpr BrushValue strengthOfLight{.title = "Strength",
    .values = kKXDodgeBurnStrengthValues,
    .get = &KXBaseSettings::opacity,
    .set = &KXBaseSettings::setOpacity,
    .less = KXUIIdBrushSoftDec, // the keys of the softness, which has none here
    .more = KXUIIdBrushSoftInc};
static constexpr BrushValue softnessOfLight{.title = "Softness",
    .values = kKXDodgeBurnSoftnessValues,
    .get = &KXBaseSettings::softness,
    .set = &KXBaseSettings::setSoftness};

void KXDodgeBurnOptionSegment::setMainModel(std::shared_ptr<KXDocument> model)
{
    if (model)
        m_settings = model->appState()->effectSettings<KXDodgeBurnSettings>();
    if (!m_settings)
        m_settings = std::make_shared<KXDodgeBurnSettings>(); // without a filter they do nothing
    ToolStrip::setMainModel(std::move(model));
}

std::vector<KXNotificationObserver> KXDodgeBurnOptionSegment::notificationObserversForMainModel()
{
    std::vector<KXNotificationObserver> observers;
    for (const char* name : {KXCursorDidChangeNotification, KXDodgeBurnStateDidChangeNotification,
             KXDodgeBurnStrengthDidChangeNotification})
        observers.push_back({name, m_settings, [this] { update(); }});
    return observers;
}

void KXDodgeBurnOptionSegment::addControls(QHBoxLayout* row)
{
    using Settings = KXDodgeBurnSettings;
    QHBoxLayout* states = addGroup(row);
    const QString otherKey = QString(" (%1)").arg(
        textOfKey(KXUIValidator::keyEquivalentMark(KXUIIdDodgeBurnLightenDarken)));
    const auto add = [&](KXButton*& button, const char* name, const char* picture,
                         const QString& toolTip, Settings::State state) {
        addButton(states, button, name, toolTip, [this, state] { m_settings->setState(state); });
        button->setPictogram(picture);
    };
    add(dodgeButton, "dodgeButton", "dodge_icon", localized("Lighten") + otherKey, Settings::Dodge);
    add(burnButton, "burnButton", "burn_icon", localized("Darken") + otherKey, Settings::Burn);
    add(eraseButton, "eraseButton", "btn_erase", localized("Erase"), Settings::Erase);

    for (const auto& [view, value] : {std::pair(&size, &sizeOfLight), {&strength, &strengthOfLight},
             {&softness, &softnessOfLight}}) {
        *view = new BrushValueView(*value, *m_settings);
        row = addAutohideGroup(row);
        row->addWidget(*view);
    }
    update();
}

void KXDodgeBurnOptionSegment::update()
{
    if (!softness)
        return;
    const auto state = m_settings->state();
    dodgeButton->setChecked(state == KXDodgeBurnSettings::Dodge);
    burnButton->setChecked(state == KXDodgeBurnSettings::Burn);
    eraseButton->setChecked(state == KXDodgeBurnSettings::Erase);
    strength->button->setEnabled(state != KXDodgeBurnSettings::Erase);
    for (BrushValueView* value : {size, strength, softness})
        value->showValue();
}
