// The filters of the default workspace with all their sliders, as rows that open and close.

#include "editor.h"

#include "controls/KXPopUpButton.h"
#include "controls/KXSSegmentedControl.h"
#include "lists/KXSOutlineView.h"
#include "menus/KXAppStyleMenuItem.h"
#include "sliders/KXVeltrixSliderView.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/KXAbstractScroller.h"
#include "views/KXTrackingView.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QLabel>

namespace {

struct Parameter {
    enum Kind { Slider, Switch, List, Tabs };

    QString title{};
    double minimum = 0, maximum = 100, standard = 0;
    KXNumberFormatter number{};
    QList<QColor> colors{};
    Kind kind = Slider;
    QStringList choices{};
    double moved = 0; // by the photographer, away from the standard value
};

struct Filter {
    QString title;
    QList<Parameter> parameters;
    bool isOpen = false;
};

const QList<QColor> kRainbow{
    {140, 24, 24}, {185, 165, 37}, {41, 122, 59}, {21, 23, 118}, {125, 21, 119}, {140, 24, 24}};
const QList<QColor> kTemperature{{38, 84, 160}, {74, 112, 168}, {112, 138, 166}, {150, 150, 150},
    {168, 150, 104}, {180, 142, 66}, {190, 126, 32}};
const QList<QColor> kTint{{48, 130, 60}, {150, 150, 150}, {150, 60, 140}};

Parameter amount(const QString& title = "Amount", double standard = 0)
{
    return {.title = title, .standard = standard};
}

Parameter change(const QString& title, const QList<QColor>& colors = {}) // to both sides
{
    return {.title = title, .minimum = -100, .number = {.format = "+0"}, .colors = colors};
}

Parameter stops(const QString& title, double perStep)
{
    return {.title = title, .minimum = -100, .number = {"+0.00", perStep}};
}

Parameter hue(const QString& title, double standard)
{
    return {.title = title, .maximum = 360, .standard = standard, .colors = kRainbow};
}

Parameter range(const QColor& color, const QString& title)
{
    return change(title, {QColor(0x3b3b3b), color});
}

Parameter moved(Parameter parameter, double difference)
{
    parameter.moved = difference;
    return parameter;
}

Parameter toggle(const QString& title) { return {.title = title, .kind = Parameter::Switch}; }

Parameter list(const QString& title, const QStringList& choices)
{
    return {.title = title, .kind = Parameter::List, .choices = choices};
}

Parameter tabs(const QStringList& titles) { return {.kind = Parameter::Tabs, .choices = titles}; }

QList<Filter> filters()
{
    return {
        {"Tone",
            {moved(stops("Exposure", 0.04), 9), change("Contrast"),
                moved(amount("Compression"), 35), moved(change("Highlights"), -28),
                moved(change("Shadows"), 22), change("Whites"), change("Blacks")},
            true},
        {"White Balance", {moved(change("Temperature", kTemperature), 14), change("Tint", kTint)},
            true},
        {"Color", {change("Saturation"), change("Vibrance")}},
        {"Denoise", {amount("Luminance"), amount("Color"), amount("Coarse Noise")}},
        {"Skin Softener", {amount()}},
        {"Structure", {change("Structure"), change("Micro Structure")}, true},
        {"Haze", {change("Amount")}},
        {"Color Ranges",
            {tabs({"Hue", "Saturation", "Lightness"}), range(0xc83232, "Red"),
                range(0xd2822d, "Orange"), range(0xc8b432, "Yellow"), range(0x3c9646, "Green"),
                range(0x2daaa0, "Aqua"), range(0x325ac8, "Blue"), range(0x7846be, "Purple"),
                range(0xbe3c96, "Magenta")}},
        {"Black & White",
            {tabs({"Warm", "Cool", "Tone"}), change("Red"), change("Orange"), change("Yellow"),
                change("Magenta")}},
        {"Curves", {tabs({"RGB", "R", "G", "B"})}},
        {"Color Balance",
            {list("Range", {"Midtones", "Shadows", "Highlights"}), change("Cyan–Red"),
                change("Magenta–Green"), change("Yellow–Blue"), toggle("Preserve Luminosity")}},
        {"Split Toning",
            {amount("Amount", 100), hue("Highlights Hue", 42), amount("Highlights Saturation"),
                hue("Shadows Hue", 230), amount("Shadows Saturation"), change("Balance")}},
        {"Photo Filter",
            {amount(), hue("Hue", 35), amount("Saturation", 70), toggle("Preserve Luminosity")}},
        {"LUT Mapping",
            {list("Texture", {"None", "Load…"}), amount("Amount", 100),
                {.title = "Zoom", .minimum = 100, .maximum = 300, .standard = 100},
                change("Contrast"), change("Saturation")}},
        {"Adjustable Gradient",
            {tabs({"Top", "Bottom"}), stops("Exposure", 0.04), change("Contrast"),
                change("Saturation"), change("Warmth")}},
        {"Top & Bottom Lighting", {stops("Top", 0.02), stops("Bottom", 0.02)}},
        {"Bi-Color Toning",
            {list("Preset", {"Brown", "Cool/Warm", "Green/Brown", "Moss", "Violet/Pink"}),
                amount("Amount", 50), toggle("Top Color"), toggle("Bottom Color")}},
        {"Dodge & Burn", {tabs({"Dodge", "Burn"}), amount("Size", 30), amount("Opacity", 50)}},
        {"Texture Overlay",
            {list("Texture", {"None", "Load…"}), amount("Amount", 50),
                {.title = "Zoom", .minimum = 100, .maximum = 400, .standard = 100}}},
        {"Sunrays",
            {amount(), amount("Length", 60), amount("Threshold", 50), amount("Rays", 50),
                amount("Glow", 40), amount("Warmth", 50)}},
        {"Glow", {amount(), amount("Radius", 50)}},
        {"Vignette",
            {list("Style", {"Dark", "Light"}), amount(), amount("Size", 50), change("Roundness"),
                amount("Feather", 60), amount("Inner Light"),
                list("Crop", {"After Crop", "Before Crop"})}},
        {"Film Grain",
            {amount(), amount("Size", 30), list("Type", {"Monochrome", "Color"}),
                amount("Color Amount", 50)}},
        {"Sharpen",
            {amount(),
                {.title = "Radius",
                    .minimum = 5,
                    .maximum = 30,
                    .standard = 9,
                    .number = {"0.0", 0.1}}}},
    };
}

QWidget* makeSlider(const Parameter& parameter)
{
    auto* slider = new KXVeltrixSliderView;
    slider->setTitleString(parameter.title);
    slider->setMinimumValue(parameter.minimum);
    slider->setMaximumValue(parameter.maximum);
    slider->setDefaultValue(parameter.standard);
    slider->setValue(parameter.standard + parameter.moved);
    slider->setNumberFormatter(parameter.number);
    slider->setGradientColors(parameter.colors);
    return slider;
}

QWidget* makeList(const Parameter& parameter)
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    for (const QString& choice : parameter.choices) {
        auto* item = KXAppStyleMenuItem::itemWithTitle(choice, [](auto*) {});
        item->tag = int(menu->actions().size());
        menu->addItem(item);
    }
    auto* button = new KXPopUpButton;
    button->setPopUpMenu(std::move(menu));
    auto* title = new QLabel(parameter.title);
    title->setFont(kitFont());

    auto* view = new QWidget;
    auto* row = new QHBoxLayout(view);
    row->setContentsMargins(0, 4, 0, 4);
    row->addWidget(title, 1);
    row->addWidget(button);
    return view;
}

QWidget* makeTabs(const QStringList& titles)
{
    auto* control = new KXSSegmentedControl;
    control->setTitles(titles);
    return control;
}

QWidget* makeSwitch(const QString& title)
{
    auto* box = new QCheckBox(title);
    box->setFont(kitFont());
    return box;
}

class ParameterRow : public KXBundleViewController {
public:
    explicit ParameterRow(Parameter parameter)
        : m_parameter(std::move(parameter))
    {
    }

protected:
    QWidget* makeView() override
    {
        switch (m_parameter.kind) {
        case Parameter::Switch:
            return makeSwitch(m_parameter.title);
        case Parameter::List:
            return makeList(m_parameter);
        case Parameter::Tabs:
            return makeTabs(m_parameter.choices);
        default:
            return makeSlider(m_parameter);
        }
    }

private:
    const Parameter m_parameter;
};

class ParameterList : public KXSOutlineView, KXSOutlineViewDelegate {
public:
    explicit ParameterList(const QList<Parameter>& parameters)
        : m_parameters(parameters)
    {
        setScrollEnabled(false);
        setDelegate(this);
        reloadData();
    }

private:
    int numberOfPreloadChilds() override { return int(m_parameters.size()); }
    std::shared_ptr<Item> child(int index) override
    {
        return std::make_shared<ParameterRow>(m_parameters[index]);
    }
    int bottomOffsetForItem(Item* item) override
    {
        const bool isSlider = dynamic_cast<KXSSliderView*>(item->view()); // with room of its own
        return isSlider ? 2 : theme().spacing;
    }

    const QList<Parameter> m_parameters;
};

class FilterRow : public KXBundleViewController {
public:
    explicit FilterRow(Filter filter)
        : m_filter(std::move(filter))
    {
    }

    void setOpen(bool isOpen)
    {
        m_filter.isOpen = isOpen;
        m_title->setPictogram(isOpen ? "arrowDown" : "arrowRight");
        m_body->setVisible(isOpen);
    }

protected:
    QWidget* makeView() override
    {
        auto* view = new QWidget;
        auto* rows = new QVBoxLayout(view);
        rows->setContentsMargins({});
        rows->setSpacing(0);
        rows->addWidget(makeHeader());
        rows->addWidget(m_body = makeBody());
        setOpen(m_filter.isOpen);
        return view;
    }

private:
    QWidget* makeHeader()
    {
        m_title = new KXButton;
        m_title->setObjectName("title");
        m_title->setFlat(true);
        m_title->setText(m_filter.title);
        m_title->setFont(kitFont(12, QFont::DemiBold));
        if (std::ranges::any_of(m_filter.parameters, &Parameter::moved))
            m_title->setFontColor(theme().accent);
        KXButton* reset = pictureButton("btn_reset", "Reset");
        KXButton* shown = pictureButton("layer_on", "Show");

        auto* header = new KXTrackingView;
        header->setBackgroundColor(
            uiPropertiesColorForKey("KXAdjustListHeaderControllerBackgroundColorKey"));
        fillBar(header, {m_title, nullptr, reset, shown}, 30);
        header->updateCallback = [reset, shown](bool isEntered) {
            reset->setVisible(isEntered);
            shown->setVisible(isEntered);
        };
        header->updateCallback(false);
        header->selectedCallback = [this] { setOpen(!m_filter.isOpen); };
        QObject::connect(m_title, &KXButton::clicked, header, header->selectedCallback);
        return header;
    }

    QWidget* makeBody() const
    {
        auto* body = new QWidget;
        auto* rows = new QVBoxLayout(body);
        rows->setContentsMargins(theme().margin, theme().spacing, theme().margin, theme().spacing);
        rows->addWidget(new ParameterList(m_filter.parameters));
        return body;
    }

    Filter m_filter;
    KXButton* m_title = nullptr;
    QWidget* m_body = nullptr;
};

class FilterList : public KXSOutlineView, KXSOutlineViewDelegate {
public:
    FilterList()
    {
        setObjectName("filters");
        setVerticalScrollBar(new KXAbstractScroller(Qt::Vertical, theme().hovered));
        setDelegate(this);
        reloadData();
    }

private:
    int numberOfPreloadChilds() override { return int(m_filters.size()); }
    std::shared_ptr<Item> child(int index) override
    {
        return std::make_shared<FilterRow>(m_filters[index]);
    }
    int bottomOffsetForItem(Item*) override { return 1; }

    const QList<Filter> m_filters = filters();
};

} // namespace

QWidget* editorFilters() { return new FilterList; }
