// Buttons and segments as tool bars, option bars and panels arrange them.

#include "pages.h"

#include "controls/KXCATextLabel.h"
#include "controls/KXGreenHighlightButton.h"
#include "controls/KXSSegmentedControl.h"
#include "resources/pictures.h"
#include "theme/theme.h"

#include <QCoreApplication>
#include <QEnterEvent>
#include <QGridLayout>
#include <QLabel>

static KXButton* textButton(const QString& text)
{
    auto* button = new KXButton;
    button->setText(text);
    return button;
}

static KXButton* pictureButton(const QString& picture, const QString& name, bool isPushed = false)
{
    auto* button = new KXButton;
    button->setPictogram(picture);
    button->setToolTip(name);
    button->setCheckable(true);
    button->setChecked(isPushed);
    return button;
}

static KXButton* menuButton(const QString& text)
{
    KXButton* button = textButton(text);
    button->setPictogram("arrow_down");
    button->setPictogramPosition(KXButton::Right);
    return button;
}

static KXButton* flat(KXButton* button)
{
    button->setFlat(true);
    return button;
}

static QLabel* caption(const QString& text)
{
    auto* label = new QLabel(text);
    label->setFont(kitFont());
    return label;
}

// Views from left to right; a null one takes the free space.
static QWidget* bar(const QList<QWidget*>& views, int spacing = 4)
{
    auto* background = new KXAbstractBackgroundView;
    background->setBackgroundColor(theme().panel);
    auto* row = new QHBoxLayout(background);
    row->setContentsMargins(theme().margin, 6, theme().margin, 6);
    row->setSpacing(spacing);
    for (QWidget* view : views) {
        if (view)
            row->addWidget(view);
        else
            row->addStretch();
    }
    return background;
}

static QWidget* toolBar()
{
    KXButton* share = textButton("Export and Share");
    share->setPictogram("emailIcon");
    return bar({pictureButton("openIcon", "Open"), pictureButton("batchIcon", "Batch"), share,
        nullptr, pictureButton("tb_undo_icon", "Undo"), flat(menuButton("100 %")),
        pictureButton("tb_compare_icon", "Compare"), pictureButton("quick_compare_icon", "Before"),
        nullptr, pictureButton("tb_crop_icon", "Crop"), pictureButton("btn_brush", "Brush", true),
        pictureButton("filters_icon", "Filters"), pictureButton("preset_icon", "Looks", true)});
}

static QWidget* optionBar()
{
    return bar({caption("Crop"), menuButton("16 : 9"), pictureButton("transform_icon", "Turn"),
                   textButton("Reset"), nullptr, textButton("Cancel"), textButton("Done")},
        theme().spacing);
}

static QWidget* panel()
{
    KXButton* name = flat(menuButton("Color & Light"));
    name->setFontColor(theme().accent);
    auto* tabs = new KXSSegmentedControl;
    tabs->setCornerRadius(0);
    tabs->setBorderColor(theme().line);
    tabs->setButtonColor(theme().panel);
    tabs->setSegmentBorderStyle(12);
    tabs->setSelectedSegmentBorderStyle(8);
    tabs->setTitles({"Shadows", "Midtones", "Highlights"});
    auto* levels = new KXSSegmentedControl;
    levels->setTitles({"None", "Low", "Medium", "High"});
    levels->setSelectedSegment(2);

    auto* panel = new KXAbstractBackgroundView;
    panel->setBackgroundColor(theme().panel);
    panel->setFixedWidth(300);
    auto* rows = new QVBoxLayout(panel);
    rows->setContentsMargins(0, 0, 0, theme().margin);
    rows->setSpacing(4);
    rows->addWidget(bar({name, nullptr, pictureButton("btn_brush", "Brush"),
                            pictureButton("btn_reset", "Reset"), pictureButton("layer_on", "Show")},
        0));
    rows->addWidget(tabs);
    rows->addWidget(bar({caption("Sharpen"), levels}, theme().spacing));
    rows->addWidget(bar({caption("Blend"), menuButton("Luminosity")}, theme().spacing));
    return panel;
}

static void hover(QWidget* view)
{
    view->setAttribute(Qt::WA_UnderMouse);
    QEnterEvent event({}, {}, {});
    QCoreApplication::sendEvent(view, &event);
}

static QWidget* states()
{
    const struct {
        const char* name;
        std::function<void(KXButton*)> show;
    } all[] = {
        {"At rest", [](KXButton*) {}},
        {"Mouse over", hover},
        {"Pressed", [](KXButton* button) { button->setDown(true); }},
        {"Pushed",
            [](KXButton* button) {
                button->setCheckable(true);
                button->setChecked(true);
            }},
        {"Disabled", [](KXButton* button) { button->setEnabled(false); }},
    };
    auto* table = new KXAbstractBackgroundView;
    table->setBackgroundColor(theme().panel);
    auto* grid = new QGridLayout(table);
    grid->setHorizontalSpacing(theme().margin);
    for (int row = 0; const auto& [name, show] : all) {
        KXButton* withPicture = textButton("Add Filter");
        withPicture->setPictogram("add_filter_icon");
        auto* close = new KXButton;
        close->setNormalStateImage(properImageNamed("option_close"));
        auto* teal = new KXGreenHighlightButton;
        teal->setText("Learn more");
        const QList<KXButton*> buttons{textButton("Apply"), withPicture, menuButton("Normal"),
            flat(menuButton("Flat")), pictureButton("layer_on", "Show"), close, teal};
        grid->addWidget(caption(name), row, 0);
        for (int column = 1; KXButton * button : buttons) {
            show(button);
            grid->addWidget(button, row, column++);
        }
        ++row;
    }
    grid->setColumnStretch(8, 1);
    return table;
}

static QWidget* longTexts()
{
    KXButton* narrow = textButton("Begrenzungsrahmen an Seitenverhältnis anpassen");
    narrow->setFixedWidth(160);
    auto* segments = new KXSSegmentedControl;
    segments->setTitles({"Aus", "Geisterbilder verringern", "Stark"});
    auto* plate = new KXCATextLabel;
    plate->setBackgroundColor(theme().raised);
    plate->setCornerRadius(5);
    plate->setTitle("Photographer");
    plate->setMinimumHeight(32);
    return bar({textButton("Begrenzungsrahmen an Seitenverhältnis anpassen"), narrow, segments,
                   nullptr, plate},
        theme().spacing);
}

static QWidget* makePage()
{
    auto* page = new QWidget;
    auto* rows = new QVBoxLayout(page);
    rows->setSpacing(theme().margin);
    rows->addWidget(galleryGroup("Tool bar", {toolBar()}));
    rows->addWidget(galleryGroup("Option bar", {optionBar()}));
    auto* columns = new QHBoxLayout;
    columns->addWidget(galleryGroup("Panel", {panel()}), 0, Qt::AlignTop);
    columns->addWidget(galleryGroup("States", {states()}), 1, Qt::AlignTop);
    rows->addLayout(columns);
    rows->addWidget(galleryGroup("Long texts, plate", {longTexts()}));
    rows->addStretch();
    return page;
}

// Leads the keyboard to the button of this number.
static void open(QWidget* page, const QString& name)
{
    bool isNumber = false;
    QWidget* button = page->findChildren<QAbstractButton*>().value(name.toInt(&isNumber));
    if (!isNumber || !button)
        return;
    page->activateWindow();
    page->window()->setAttribute(Qt::WA_KeyboardFocusChange);
    button->setFocus(Qt::TabFocusReason);
}

static const bool registered = addGalleryPage({"Buttons", makePage, open});
