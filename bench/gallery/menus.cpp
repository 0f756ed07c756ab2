/*
 * Builds sample menus and puts each behind a button, either a plain one that shows the menu on a
 * click or a pop-up button that also shows the chosen item. The menu functions combine checked,
 * disabled and captioned items, submenus, sliders and rows with a view of their own. For pictures,
 * open() finds a button by object name, opens its menu and highlights an item by position. Adding
 * or moving items can therefore change what a picture shows.
 */
#include "pages.h"

#include "controls/KXPopUpButton.h"
#include "menus/KXAppStyleMenuItem.h"
#include "menus/KXBackgroundColorSelectionMenu.h"
#include "resources/pictures.h"
#include "sliders/KXMenuItemSlider.h"
#include "theme/theme.h"

#include <QApplication>
#include <QHBoxLayout>
#include <QLabel>

// Gives the item an action that does nothing. Captions such as "LAYER" have theirs cleared
// afterwards by the caller, which is why the item is returned.
static KXSuperMenuItem* add(KXSuperMenu& menu, const QString& title, KXUnicodeValues key = {})
{
    auto* item = KXSuperMenuItem::itemWithTitle(title, [](auto*) {});
    item->keyEquivalent = key;
    menu.addItem(item);
    return item;
}

// The tag is the item's position, read after it was added: in an empty menu the first gets 0. As
// no tag is negative, a chosen value of -1 leaves all unchecked.
static std::shared_ptr<KXSuperMenu> menuOf(const QStringList& titles, int chosen)
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    for (const QString& title : titles) {
        KXSuperMenuItem* item = add(*menu, title);
        item->tag = int(menu->actions().size()) - 1;
        item->setChecked(item->tag == chosen);
    }
    return menu;
}

static std::shared_ptr<KXSuperMenu> blendModes()
{
    return menuOf({"Normal", "Darken", "Multiply", "Lighten", "Screen", "Overlay", "Soft Light",
                      "Hard Light", "Difference", "Luminosity"},
        2);
}

static std::shared_ptr<KXSuperMenu> layerMenu()
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    add(*menu, "LAYER")->action = {};
    add(*menu, "Duplicate Layer", {'j', KXUnicodeValues::Control});
    add(*menu, "Merge Visible", {'e', KXUnicodeValues::Control | KXUnicodeValues::Shift});
    add(*menu, "Show Mask", {9, 0})->setChecked(true);
    // The only submenu in this menu, and so the one open() unfolds.
    add(*menu, "Blend Mode")->setSubmenu(blendModes());
    menu->addItem(KXSuperMenuItem::separatorItem());
    add(*menu, "Move Up", {30, KXUnicodeValues::Alt});
    add(*menu, "Move Down", {31, KXUnicodeValues::Alt})->setEnabled(false);
    menu->addItem(KXSuperMenuItem::separatorItem());
    add(*menu, "Delete Layer", {127, 0});
    return menu;
}

static std::shared_ptr<KXSuperMenu> openMenu()
{
    auto menu = KXSuperMenu::menu(applicationToolBarStyle());
    const std::pair<const char*, const char*> rows[]{{"Open Images…", "openIcon"},
        {"Batch Processing…", "batchIcon"}, {"Recent", ""}, {"Share by Mail", "emailIcon"}};
    for (const auto& [title, icon] : rows) {
        KXSuperMenuItem* item = add(*menu, title);
        item->setIcon(properImageNamed(icon));
        item->stateless = true;
    }
    // Index 2 is "Recent" in the table above, so the two must change together.
    menu->itemArray()[2]->setSubmenu(menuOf({"harbour.jpg", "forest path.tif"}, -1));
    return menu;
}

static std::shared_ptr<KXSuperMenu> brushMenu()
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    add(*menu, "BRUSH SETTINGS")->action = {};
    for (const char* title : {"Size", "Softness", "Opacity"}) {
        auto* item = new KXMenuItemSlider(title);
        item->sliderValue = 40;
        menu->addItem(item);
    }
    add(*menu, "PEN PRESSURE")->action = {};
    for (const char* title : {"Adjust Radius", "Adjust Opacity"}) {
        KXSuperMenuItem* item = add(*menu, title);
        item->multiClickable = true;
        // Each click flips the check mark of the clicked item alone. The last one starts checked
        // below, so both states are seen.
        item->action = [](KXSuperMenuItem* clicked) { clicked->setChecked(!clicked->isChecked()); };
    }
    menu->itemArray().last()->setChecked(true);
    return menu;
}

// Builds the view for a menu item: its title and a delete button that appears only while the item
// is entered.
static QWidget* rowWithDeleteButton(KXSuperMenuItem* item)
{
    auto* row = new QWidget;
    auto* columns = new QHBoxLayout(row);
    columns->setContentsMargins(20, 1, 4, 1);
    auto* title = new QLabel(item->text());
    title->setFont(kitFont(13));
    columns->addWidget(title);
    columns->addStretch();
    auto* button = new KXButton;
    button->setPictogram("delete_preset");
    button->setToolTip("Delete");
    // An explicit hide() is remembered, so the button does not appear together with its row when
    // that is shown.
    button->hide();
    columns->addWidget(button);
    item->itemEntered
        = [button = QPointer(button)](bool isEntered) { button->setVisible(isEntered); };
    // With the item as context, the connection ends when the item is destroyed. The parent menu is
    // looked up at the click, not when the row is built.
    QObject::connect(
        button, &KXButton::clicked, item, [item] { item->parentMenu()->removeItem(item); });
    return row;
}

static std::shared_ptr<KXSuperMenu> workspaceMenu()
{
    auto menu = menuOf({"Essentials", "Portrait"}, 0);
    add(*menu, "MY WORKSPACES")->action = {};
    for (const char* title : {"Black & White", "Night Sky over the Sea"}) {
        KXSuperMenuItem* item = add(*menu, title);
        // Only a function is stored here; the row is built when it is called.
        item->makeView = [item] { return rowWithDeleteButton(item); };
    }
    menu->addItem(KXSuperMenuItem::separatorItem());
    add(*menu, "Save as New Workspace…");
    return menu;
}

static std::shared_ptr<KXSuperMenu> longMenu()
{
    QStringList titles;
    for (int i = 1; i <= 60; ++i)
        titles << QString("Look %1").arg(i);
    // Tags count from 0 and titles from 1, so 41 checks "Look 42", well down the list.
    return menuOf(titles, 41);
}

static QWidget* row(const QList<QWidget*>& views)
{
    auto* row = new QWidget;
    auto* columns = new QHBoxLayout(row);
    columns->setContentsMargins({});
    for (QWidget* view : views)
        columns->addWidget(view);
    columns->addStretch();
    return row;
}

// The click handler holds a copy of the shared pointer, which keeps the menu alive as long as the
// connection exists. The name is what --open looks for.
static QWidget* opener(const char* name, const QString& title, std::shared_ptr<KXSuperMenu> menu)
{
    auto* button = new KXButton;
    button->setObjectName(name);
    button->setText(title);
    QObject::connect(button, &KXButton::clicked, button, [=] { menu->show(button); });
    return button;
}

// The menu has to be set before the selection, since the tag is looked up among its items. In
// blendModes() tag 6 is "Soft Light", although the menu was built with "Multiply" checked.
static KXPopUpButton* popUp(const char* name, std::shared_ptr<KXSuperMenu> menu, int tag)
{
    auto* button = new KXPopUpButton;
    button->setObjectName(name);
    button->setPopUpMenu(std::move(menu));
    button->selectItemWithTag(tag);
    return button;
}

static QWidget* makePage()
{
    auto* page = new QWidget;
    auto* rows = new QVBoxLayout(page);
    rows->addWidget(galleryGroup("Menus",
        {row({opener("menu", "Layer", layerMenu()), opener("open", "Open", openMenu()),
            opener("brush", "Brush", brushMenu()),
            opener("workspace", "Workspace", workspaceMenu()), opener("long", "Looks", longMenu()),
            opener("background", "Background", KXBackgroundColorSelectionMenu::menuWithType(0)),
            opener("custom", "Colors", KXBackgroundColorSelectionMenu::menuWithType(1))})}));

    KXPopUpButton* disabled = popUp("disabled", blendModes(), 0);
    disabled->setEnabled(false);
    KXPopUpButton* narrow = popUp("narrow", menuOf({"A title that is much too long"}, 0), 0);
    // Narrower than the long title needs, to show how the button copes with too little room.
    narrow->setFixedWidth(110);
    rows->addWidget(galleryGroup("Pop-up buttons",
        {row({popUp("popup", blendModes(), 6), popUp("short", menuOf({"8 Bit", "16 Bit"}, 0), 1),
            disabled, narrow})}));
    rows->addStretch();
    return page;
}

static void open(QWidget* page, const QString& name)
{
    auto* button = page->findChild<QAbstractButton*>(name);
    // Pop-up buttons are tested first because they open through openMenu() and need no highlighted
    // item. A name that is not found gives null in both casts and ends at the check below.
    if (auto* popUpButton = dynamic_cast<KXPopUpButton*>(button))
        return popUpButton->openMenu();
    if (!button)
        return;
    button->click();
    // Relies on the click having shown the menu already, so that it is the active popup here.
    auto* menu = static_cast<QMenu*>(QApplication::activePopupWidget());
    // The first item with a submenu wins, and the second entry inside it is highlighted: "Darken"
    // for "menu", "forest path.tif" for "open".
    for (QAction* action : menu->actions()) {
        if (action->menu()) {
            menu->setActiveAction(action);
            action->menu()->setActiveAction(action->menu()->actions().value(1));
            return;
        }
    }
    // In the workspace menu, position 4 is "Night Sky over the Sea", counting the caption at 2, so
    // its delete button can be seen. Elsewhere it is the second item. A menu that is too short
    // yields null, which highlights nothing.
    menu->setActiveAction(menu->actions().value(name == "workspace" ? 4 : 1));
}

static const bool registered = addGalleryPage({"Menus", makePage, open});
