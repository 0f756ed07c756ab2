#include "pages.h"

#include "menus/KXSuperMenu.h"
#include "menus/styles.h"
#include "popovers/KXSuperPopoverController.h"
#include "sliders/KXMenuItemSlider.h"
#include "sliders/KXSSliderView.h"
#include "sliders/KXSingleSliderPopoverController.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"

#include <QCoreApplication>
#include <QEnterEvent>
#include <QHBoxLayout>
#include <QPushButton>

static const QList<QColor> kRainbow{
    {140, 24, 24}, {185, 165, 37}, {41, 122, 59}, {21, 23, 118}, {125, 21, 119}, {140, 24, 24}};
static const QList<QColor> kTemperature{{38, 84, 160}, {74, 112, 168}, {112, 138, 166},
    {150, 150, 150}, {168, 150, 104}, {180, 142, 66}, {190, 126, 32}};
static const QList<QColor> kTint{{48, 130, 60}, {150, 150, 150}, {150, 60, 140}};

static KXSSliderView* slider(const QString& title, double minimum, double value)
{
    auto* slider = new KXSSliderView;
    slider->setObjectName(title);
    slider->setTitleString(title);
    slider->setMinimumValue(minimum);
    slider->setNumberFormatter({.format = minimum < 0 ? "+0" : "0"});
    slider->setValue(value);
    return slider;
}

static KXSSliderView* exposureSlider()
{
    auto* exposure = slider("Exposure", -100, 8.75);
    exposure->setNumberFormatter({.format = "+0.00", .multiplier = 0.04});
    return exposure;
}

static KXSSliderView* kelvinSlider()
{
    auto* temperature = slider("Temperature", 2000, 5200);
    temperature->setMaximumValue(25000);
    temperature->setDefaultValue(6500);
    temperature->setNumberFormatter({});
    temperature->valueMapper = [](double value, bool reverse) {
        const double scale = 8.325e7 / 14000, ratio = std::log(37.0 / 9);
        return reverse ? 100 * std::log((value - 6500) / scale + 1) / ratio
                       : (std::exp(ratio * value / 100) - 1) * scale + 6500;
    };
    temperature->setGradientColors(kTemperature);
    return temperature;
}

static KXSSliderView* coloredSlider(
    const QString& title, double minimum, double value, const QList<QColor>& colors)
{
    auto* colored = slider(title, minimum, value);
    colored->setGradientColors(colors);
    return colored;
}

static KXSSliderView* hovered(KXSSliderView* slider)
{
    QEnterEvent enter({}, {}, {});
    QCoreApplication::sendEvent(slider, &enter);
    return slider;
}

static KXSSliderView* disabled(KXSSliderView* slider)
{
    slider->setEnabled(false);
    return slider;
}

// As at the right side of the program.
static QWidget* panel(const QList<QWidget*>& sliders)
{
    auto* panel = new KXAbstractBackgroundView;
    panel->setBackgroundColor(theme().panel);
    panel->setFixedWidth(280);
    auto* rows = new QVBoxLayout(panel);
    rows->setContentsMargins(theme().margin, theme().margin, theme().margin, theme().margin);
    rows->setSpacing(4);
    for (QWidget* slider : sliders)
        rows->addWidget(slider);
    return panel;
}

static std::shared_ptr<KXSuperMenu> brushMenu()
{
    auto menu = KXSuperMenu::menu(applicationToolBarStyle());
    menu->addItem(KXAppStyleMenuItem::itemWithTitle("BRUSH SETTINGS"));
    const std::tuple<const char*, KXMenuItemSlider::Param, double> sliders[]
        = {{"Size", {10, 400, 100}, 130}, {"Softness", {}, 60}, {"Opacity", {0, 100, 100}, 0}};
    for (const auto& [title, param, value] : sliders) {
        auto* item = new KXMenuItemSlider(title);
        item->sliderParam = param;
        item->sliderValue = value;
        menu->addItem(item);
    }
    menu->itemArray().last()->setEnabled(false);
    menu->addItem(KXSuperMenuItem::separatorItem());
    menu->addItem(KXAppStyleMenuItem::itemWithTitle("Pen Pressure", [](auto*) {}));
    return menu;
}

static std::shared_ptr<KXSuperPopoverController> sizePopover(QWidget* button)
{
    const auto content = std::make_shared<KXSingleSliderPopoverController>();
    content->minValue = content->fillFromValue = 10;
    content->maxValue = 400;
    content->initialValue = 130;
    auto popover = std::make_shared<KXSuperPopoverController>(content, button->window());
    popover->settings = popoverWithApplicationStyleSettings();
    popover->settings.contentEdgeInsets = {11, 7, 11, 8};
    popover->selectedItemRectForSuperPopover
        = [content] { return content->selectedItemRectForSuperPopover(); };
    popover->presentPopoverFromRect(button->rect(), button, 8);
    return popover;
}

static QWidget* makeOpeners()
{
    auto* openers = new QWidget;
    auto* buttons = new QHBoxLayout(openers);
    for (const char* name : {"menu", "popover"}) {
        auto* button = new QPushButton(name);
        button->setObjectName(name);
        buttons->addWidget(button);
    }
    auto* menuButton = openers->findChild<QPushButton*>("menu");
    QObject::connect(menuButton, &QPushButton::clicked, openers,
        [menuButton, menu = brushMenu()] { menu->show(menuButton); });
    auto* popoverButton = openers->findChild<QPushButton*>("popover");
    QObject::connect(popoverButton, &QPushButton::clicked, openers,
        [popoverButton, shown = std::shared_ptr<KXSuperPopoverController>()]() mutable {
            shown = sizePopover(popoverButton);
        });
    return openers;
}

static QWidget* makePage()
{
    auto* hidden = slider("Vibrance", -100, 0);
    hidden->setHideValueWhenDefault(true);
    auto* hue = coloredSlider("Hue", 0, 210, kRainbow);
    hue->setMaximumValue(360);

    auto* page = new QWidget;
    auto* columns = new QHBoxLayout(page);
    columns->setSpacing(24);
    columns->addWidget(galleryGroup("Develop",
        {panel({exposureSlider(), slider("Contrast", -100, 0), slider("Highlights", -100, -62),
            slider("Shadows", -100, 35), slider("Clarity", 0, 28), kelvinSlider(),
            coloredSlider("Tint", -100, 12, kTint), hue, slider("Saturation", -100, 100),
            hidden})}));
    columns->addWidget(galleryGroup("States",
        {panel({hovered(slider("Under the pointer", -100, 40)),
             hovered(coloredSlider("Under the pointer", -100, 40, kTint)),
             disabled(slider("Disabled", -100, 40)),
             disabled(coloredSlider("Disabled with colors", -100, 40, kTint)),
             slider("At the left end", 0, 0), slider("At the right end", 0, 100),
             slider("A title that is much too long for the width of any panel", -100, 40),
             slider({}, 0, 80), coloredSlider({}, -100, 20, kTemperature)}),
            makeOpeners()}));
    columns->addStretch();
    for (int i = 0; i < 2; ++i)
        columns->setAlignment(columns->itemAt(i)->widget(), Qt::AlignTop);
    return page;
}

static void open(QWidget* page, const QString& name)
{
    auto* exposure = dynamic_cast<KXSSliderView*>(page->findChild<QWidget*>("Exposure"));
    if (auto* opener = page->findChild<QPushButton*>(name))
        opener->click();
    if (name == "value")
        exposure->editValue();
    if (name == "focus") {
        page->activateWindow();
        page->window()->setAttribute(Qt::WA_KeyboardFocusChange);
        exposure->setFocus(Qt::TabFocusReason);
    }
}

static const bool added = addGalleryPage({"Sliders", makePage, open});
