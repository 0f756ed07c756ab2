// Qt's own controls in the look of the kit, in all their states.

#include "pages.h"

#include "resources/pictures.h"
#include "theme/theme.h"

#include <QAction>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QContextMenuEvent>
#include <QGroupBox>
#include <QHBoxLayout>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMenu>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QRadioButton>
#include <QSlider>
#include <QSpinBox>
#include <QSplitter>
#include <QTabWidget>
#include <QTableWidget>
#include <QToolButton>
#include <QToolTip>
#include <QTreeWidget>

static QWidget* row(const QList<QWidget*>& views)
{
    auto* container = new QWidget;
    auto* columns = new QHBoxLayout(container);
    columns->setContentsMargins({});
    for (QWidget* view : views)
        columns->addWidget(view);
    return container;
}

static QWidget* column(const QList<QWidget*>& views)
{
    auto* container = new QWidget;
    auto* rows = new QVBoxLayout(container);
    rows->setContentsMargins({});
    rows->setSpacing(20);
    for (QWidget* view : views)
        rows->addWidget(view);
    rows->addStretch();
    return container;
}

template <class View> static View* disabled(View* view)
{
    view->setEnabled(false);
    return view;
}

static QMenu* makeMenu(QWidget* parent)
{
    auto* menu = new QMenu("&Picture", parent);
    menu->addAction(properImageNamed("tb_undo_icon"), "Undo Crop")->setShortcut(QKeySequence::Undo);
    menu->addAction("Redo")->setEnabled(false);
    menu->addSeparator();
    for (const char* title : {"Show Clipped Lights", "Show Grid"}) {
        QAction* action = menu->addAction(title);
        action->setCheckable(true);
        action->setChecked(true);
    }
    menu->addMenu("Rotate")->addAction("By 90°");
    menu->addSeparator();
    menu->addAction("Export…")->setShortcut(QKeySequence("Ctrl+Shift+E"));
    return menu;
}

static QPushButton* button(const QString& title, const std::function<void(QPushButton*)>& configure)
{
    auto* made = new QPushButton(title);
    made->setAutoDefault(false);
    configure(made);
    return made;
}

static QWidget* makePushButtons()
{
    const auto plain = [](QPushButton*) {};
    const auto isDefault = [](QPushButton* made) { made->setDefault(true); };
    const auto isFlat = [](QPushButton* made) { made->setFlat(true); };
    const auto isOn = [](QPushButton* made) {
        made->setCheckable(true);
        made->setChecked(true);
    };
    const auto isPressed = [](QPushButton* made) { made->setDown(true); };
    const auto isHovered = [](QPushButton* made) { made->setAttribute(Qt::WA_UnderMouse); };
    const auto hasMenu = [](QPushButton* made) { made->setMenu(makeMenu(made)); };
    return galleryGroup("Push buttons",
        {row({button("Cancel", plain), button("Apply", isDefault), button("Reset", isFlat)}),
            row({button("Hovered", isHovered), button("Pressed", isPressed), button("On", isOn)}),
            row({disabled(button("Disabled", plain)), disabled(button("Default", isDefault)),
                button("Export", hasMenu)})});
}

static QToolButton* toolButton(const QString& picture, const QString& title, bool isRaised = false)
{
    auto* made = new QToolButton;
    made->setIcon(properImageNamed(picture));
    made->setText(title);
    made->setToolTip(title);
    made->setAutoRaise(!isRaised);
    made->setCheckable(true);
    return made;
}

static QWidget* makeToolButtons()
{
    auto* chosen = toolButton("btn_brush", "Brush");
    chosen->setChecked(true);
    auto* withText = toolButton("tb_crop_icon", "Crop", true);
    withText->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    auto* withMenu = toolButton("tb_undo_icon", "Undo", true);
    withMenu->setPopupMode(QToolButton::MenuButtonPopup);
    withMenu->setMenu(makeMenu(withMenu));
    return galleryGroup("Tool buttons",
        {row({chosen, toolButton("btn_erase", "Erase"), toolButton("hand", "Hand"),
            disabled(toolButton("clone_icon", "Clone")), withText, withMenu})});
}

template <class Mark> static QWidget* makeMarks(const QString& title)
{
    auto* on = new Mark("Preserve luminosity");
    auto* off = new Mark("Show clipped lights");
    auto* disabledOn = disabled(new Mark("Disabled"));
    on->setAutoExclusive(false);
    on->setChecked(true);
    disabledOn->setAutoExclusive(false);
    disabledOn->setChecked(true);
    QList<QWidget*> marks{on, off, row({disabledOn, disabled(new Mark("Disabled"))})};
    if constexpr (std::is_same_v<Mark, QCheckBox>) {
        auto* partly = new QCheckBox("Some of the layers");
        partly->setCheckState(Qt::PartiallyChecked);
        marks.insert(2, partly);
    }
    return galleryGroup(title, marks);
}

static QComboBox* comboBox(const QStringList& titles, bool isEditable = false)
{
    auto* box = new QComboBox;
    box->addItems(titles);
    box->setEditable(isEditable);
    return box;
}

static QWidget* makeFields()
{
    auto* name = new QLineEdit("Evening at the lake");
    auto* search = new QLineEdit;
    search->setPlaceholderText("Search presets");
    search->addAction(properImageNamed("search_icon"), QLineEdit::LeadingPosition);
    search->setClearButtonEnabled(true);
    auto* width = new QSpinBox;
    width->setRange(0, 9999);
    width->setValue(1920);
    width->setSuffix(" px");
    auto* angle = new QDoubleSpinBox;
    angle->setValue(0);
    auto* notes = new QPlainTextEdit(
        "Merged from three exposures.\nSky masked by luminosity.\n\n\n\n\nEnd.");
    notes->setFixedHeight(70);
    auto* chooser
        = comboBox({"Natural", "Deep", "Soft light", "A long name that has no room at all"});
    chooser->setObjectName("chooser");
    return galleryGroup("Fields",
        {name, search, disabled(new QLineEdit("Disabled")),
            row({width, angle, disabled(new QSpinBox)}), chooser,
            row({comboBox({"100 %", "50 %"}, true), disabled(comboBox({"Disabled"}))}), notes});
}

static QSlider* slider(int value)
{
    auto* made = new QSlider(Qt::Horizontal);
    made->setRange(0, 100);
    made->setValue(value);
    return made;
}

static QProgressBar* progress(int value, int maximum = 100)
{
    auto* bar = new QProgressBar;
    bar->setRange(0, maximum);
    bar->setValue(value);
    return bar;
}

static QWidget* makeBars()
{
    auto* withTicks = slider(50);
    withTicks->setTickPosition(QSlider::TicksBelow);
    withTicks->setTickInterval(10);
    return galleryGroup("Sliders and progress",
        {slider(35), slider(0), withTicks, disabled(slider(60)), progress(40), progress(0, 0),
            disabled(progress(70))});
}

static QWidget* makeTree()
{
    auto* tree = new QTreeWidget;
    tree->setHeaderLabels({"Layer", "Blending"});
    tree->setSortingEnabled(true);
    auto* group = new QTreeWidgetItem(tree, {"Lights", "Normal"});
    new QTreeWidgetItem(group, {"Sun", "Screen"});
    auto* chosen = new QTreeWidgetItem(group, {"Sky", "Multiply"});
    new QTreeWidgetItem(new QTreeWidgetItem(tree, {"Shadows", "Normal"}), {"Trees"});
    tree->addTopLevelItem(new QTreeWidgetItem(QStringList{"Background", "Normal"}));
    tree->topLevelItem(1)->setCheckState(0, Qt::Checked);
    group->setExpanded(true);
    tree->setCurrentItem(chosen);
    tree->setFixedHeight(190);
    return tree;
}

static QWidget* makeList()
{
    auto* list = new QListWidget;
    for (int number = 1; number <= 30; ++number)
        list->addItem("Preset " + QString::number(number));
    list->setCurrentRow(1);
    return list;
}

static QWidget* makeTable()
{
    auto* table = new QTableWidget(6, 3);
    for (int cell = 0; cell < 18; ++cell)
        table->setItem(cell / 3, cell % 3, new QTableWidgetItem(QString::number(cell * 0.25)));
    table->setHorizontalHeaderLabels({"Red", "Green", "Blue"});
    table->setAlternatingRowColors(true);
    table->selectRow(2);
    return table;
}

static QWidget* makeTabs()
{
    auto* tabs = new QTabWidget;
    tabs->addTab(makeList(), "Presets");
    tabs->addTab(makeTable(), "Values");
    tabs->addTab(new QLabel("…"), "History");
    tabs->setTabEnabled(2, false);
    tabs->setFixedHeight(190);
    return tabs;
}

static QWidget* makeGroupBox()
{
    auto* box = new QGroupBox("Resize on export");
    box->setCheckable(true);
    auto* rows = new QVBoxLayout(box);
    rows->addWidget(new QRadioButton("Longest side"));
    rows->addWidget(new QRadioButton("Megapixels"));
    static_cast<QRadioButton*>(rows->itemAt(0)->widget())->setChecked(true);
    return box;
}

static QWidget* makeSplitter()
{
    auto* splitter = new QSplitter;
    splitter->addWidget(makeList());
    splitter->addWidget(makeTable());
    splitter->setFixedHeight(120);
    splitter->setSizes({100, 200});
    return splitter;
}

static QWidget* makePage()
{
    auto* page = new QWidget;
    auto* rows = new QVBoxLayout(page);
    auto* bar = new QMenuBar;
    bar->addMenu(makeMenu(bar));
    bar->addMenu("&Layer")->addAction("New");
    bar->addMenu("&View")->setEnabled(false);
    rows->addWidget(bar);

    auto* columns = new QHBoxLayout;
    columns->setSpacing(28);
    rows->addLayout(columns);
    columns->addWidget(
        column({makePushButtons(), makeToolButtons(), makeMarks<QCheckBox>("Check boxes"),
            makeMarks<QRadioButton>("Radio buttons"), makeGroupBox()}));
    columns->addWidget(column({makeFields(), makeBars()}));
    columns->addWidget(column({galleryGroup("Rows", {makeTree()}),
        galleryGroup("Tabs", {makeTabs()}), galleryGroup("Splitter", {makeSplitter()})}));
    for (int index = 0; index < columns->count(); ++index)
        columns->setStretch(index, 1);
    return page;
}

// On the first enabled view of a class, as if the keyboard had led there.
static void showFocusOn(QWidget* page, const QString& className)
{
    for (QWidget* view : page->findChildren<QWidget*>()) {
        if (view->inherits(className.toLatin1()) && view->isEnabled() && view->isVisible()) {
            page->window()->activateWindow();
            view->setFocus();
            page->window()->setAttribute(Qt::WA_KeyboardFocusChange);
            return;
        }
    }
}

static void openOnPage(QWidget* page, const QString& name)
{
    if (name == "menu") {
        auto* bar = page->findChild<QMenuBar*>();
        bar->setActiveAction(bar->actions().first());
    } else if (name == "combo") {
        page->findChild<QComboBox*>("chooser")->showPopup();
    } else if (name == "context") {
        QContextMenuEvent event(
            QContextMenuEvent::Keyboard, {40, 10}, page->mapToGlobal(QPoint(400, 300)));
        QApplication::sendEvent(page->findChild<QLineEdit*>(), &event);
    } else if (name == "tip") {
        QToolTip::showText(
            page->mapToGlobal(QPoint(300, 100)), "Keeps the brightness of the picture");
    } else {
        showFocusOn(page, name);
    }
}

static const bool isAdded = addGalleryPage({"Standard controls", makePage, openOnPage});
