#include "tools/bands/KXBiColorToningViewController.h"

#include "controls/formControls.h"
#include "dialogs/KXDialogs.h"
#include "editors/KXFiltersVCFactory.h"
#include "menus/swatch.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "tools/bands/KXBiColorMenuItem.h"
#include "tools/bands/biColorPairs.h"

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXBiColorToningViewController>({"VQRLBiColorEffect"});

static const QString top = "Top", bottom = "Bottom"; // in the names of the parameters

// ---- the view

QWidget* KXBiColorToningViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(theme().margin, 0, theme().margin, 0);
    rows->setSpacing(2);
    const auto addRow = [&] {
        auto* row = new QHBoxLayout;
        row->setSpacing(theme().spacing);
        rows->addLayout(row);
        return row;
    };
    QHBoxLayout* buttons = addRow();
    addOutlet(buttons, presetView, "presetView");
    presetView->setFixedSize(24, 24);
    addOutlet(buttons, presetButton, "presetButton");
    presetButton->makeMenu = [this] { return makePresetsMenu(); };
    buttons->addStretch();
    addOperationButton(buttons, "Place the Colors", "band_icon");

    QHBoxLayout* colors = addRow();
    addHalf(colors, top, topColorCheckbox, topColorButton);
    colors->addStretch();
    addHalf(colors, bottom, bottomColorCheckbox, bottomColorButton);

    rows->addSpacing(theme().spacing);
    addContainer(rows, "Amount");
    addContainer(rows, "Blend");
    return view;
}

void KXBiColorToningViewController::addHalf(
    QBoxLayout* row, const QString& half, QCheckBox*& checkBox, KXButton*& button)
{
    checkBox = formCheckBox(localized(half));
    checkBox->setObjectName(half.toLower() + "ColorCheckbox");
    checkBox->setFont(kitFont());
    row->addWidget(checkBox);
    QObject::connect(checkBox, &QAbstractButton::clicked, checkBox,
        [this, half](bool isOn) { setHalfEnabled(half, isOn); });

    addOutlet(row, button, qPrintable(half.toLower() + "ColorButton"));
    button->setFlat(true);
    button->setIconSize({24, 24});
    button->setToolTip(localized("Choose a Color"));
    button->setAccessibleName(localized(half + " Color"));
    QObject::connect(
        button, &QAbstractButton::clicked, button, [this, half] { chooseColor(half); });
}

quint64 KXBiColorToningViewController::modeForEffect() const { return KXModeBiColor; }

void KXBiColorToningViewController::setViewModel(std::shared_ptr<KXEffectViewModel> model)
{
    m_colorPanel = nullptr; // it was for the former effect
    KXSegmentModeEffectViewController::setViewModel(std::move(model));
}

void KXBiColorToningViewController::updateUI()
{
    const auto* pair
        = std::ranges::find(biColorPairs, int(value("Preset") / 10), &BiColorPair::number);
    const bool isCustom = pair == std::end(biColorPairs);
    while (!isCustom && !*pair->title)
        --pair; // the first one of its group has the name
    presetButton->setText(localized(isCustom ? "Custom" : pair->title));
    presetView->setBackgroundImage(swatchIcon(colorOf(top), colorOf(bottom)));
    topColorCheckbox->setChecked(value("TopColorEnabled") >= 1);
    bottomColorCheckbox->setChecked(value("BottomColorEnabled") >= 1);
    topColorButton->setPictogram(swatchIcon(colorOf(top)));
    bottomColorButton->setPictogram(swatchIcon(colorOf(bottom)));
}

// ---- colors, as parts of what the parameters can hold

double KXBiColorToningViewController::value(const QString& identifier) const
{
    const auto effect = viewModel ? viewModel->effect() : nullptr;
    return effect ? effect->parameterWithIdentifier(identifier)->value() : 0;
}

QColor KXBiColorToningViewController::colorOf(const QString& half) const
{
    const auto part
        = [&](const char* name, double most) { return float(value(name + half) / most); };
    return QColor::fromHsvF(part("Hue", 360), part("Saturation", 100), part("Lightness", 100));
}

void KXBiColorToningViewController::addColor(
    QMap<QString, double>& values, const QString& half, const QColor& color) const
{
    if (color.hsvHueF() >= 0) // greys have none, and keep the present one
        values["Hue" + half] = 360 * color.hsvHueF();
    values["Saturation" + half] = 100 * color.hsvSaturationF();
    values["Lightness" + half] = 100 * color.valueF();
}

// ---- changes

// The colors that the panel tells in quick succession are one step, choices are one each.
void KXBiColorToningViewController::change(
    const QMap<QString, double>& values, const QString& stepName, bool isChoice)
{
    const auto effect = viewModel ? viewModel->effect() : nullptr;
    const auto isSame = [this](const auto& one) { return value(one.first) == one.second; };
    if (!effect || std::ranges::all_of(values.asKeyValueRange(), isSame))
        return;
    m_gesture.willChange(effect->historyManager(), stepName, isChoice);
    effect->setValues(values, stepName);
    m_gesture.end();
}

std::shared_ptr<KXSuperMenu> KXBiColorToningViewController::makePresetsMenu()
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    menu->settings.senderPosition = 1;
    const auto add = [&](const BiColorPair* pair) {
        const int number = pair ? pair->number : 0;
        auto* item = new KXBiColorMenuItem(localized(pair ? pair->title : "Custom"), number,
            pair ? pair->topColor : QColor(), pair ? pair->bottomColor : QColor(),
            m_guard([this, pair](KXSuperMenuItem*) { presetChoosen(pair); }));
        item->setCheckable(true);
        item->setChecked(number == int(value("Preset") / 10));
        menu->addItem(item);
    };
    for (const BiColorPair& pair : biColorPairs) {
        add(&pair);
        if (pair.number % 3 == 0) // the end of a group
            menu->addItem(KXSuperMenuItem::separatorItem());
    }
    add(nullptr);
    return menu;
}

// Without a pair only the name changes, and the colors stay.
void KXBiColorToningViewController::presetChoosen(const BiColorPair* pair)
{
    QMap<QString, double> values{{"Preset", pair ? 10 * pair->number : 0}};
    if (pair) {
        addColor(values, top, pair->topColor);
        addColor(values, bottom, pair->bottomColor);
        values["TopColorEnabled"] = values["BottomColorEnabled"] = 1;
    }
    change(values, "Bi-Color Toning: Colors", true);
}

void KXBiColorToningViewController::setHalfEnabled(const QString& half, bool isEnabled)
{
    change({{half + "ColorEnabled", isEnabled ? 10 : 0}}, half + " Color", true);
}

// A half that is off is switched on, else nothing would happen.
void KXBiColorToningViewController::chooseColor(const QString& half)
{
    m_colorPanel = KXDialogs::shared().colorPanel(
        colorOf(half), view()->window(), m_guard([this, half](const QColor& color) {
            QMap<QString, double> values{{"Preset", 0}, {half + "ColorEnabled", 10}};
            addColor(values, half, color);
            change(values, half + " Color", false);
        }));
}
