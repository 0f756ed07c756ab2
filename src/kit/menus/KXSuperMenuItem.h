#pragma once

#include "keys/KXUnicodeService.h"
#include "menus/KXSuperMenuSettings.h"

#include <QWidgetAction>

#include <functional>
#include <memory>
#include <optional>

class KXSuperMenu;

// A row of a menu. Belongs to the menu it is added to. Title, image, state, visibility and the
// represented object are Qt's text, icon, isChecked, isVisible and data.
class KXSuperMenuItem : public QWidgetAction {
public:
    using Action = std::function<void(KXSuperMenuItem*)>;

    explicit KXSuperMenuItem(const QString& title = {}, Action whenChosen = {});
    ~KXSuperMenuItem() override;
    // Without an action it is a heading, unless it gets a submenu or a view.
    static KXSuperMenuItem* itemWithTitle(const QString& title, Action action = {});
    static KXSuperMenuItem* separatorItem();

    void setSubmenu(std::shared_ptr<KXSuperMenu> menu); // holds it
    KXSuperMenu* parentMenu() const; // null while it is in none

    Action action; // when chosen
    Action highlightAction; // its preview
    bool implicitMouseOverAction = true; // without a highlightAction, the action is the preview
    std::function<void(bool)> itemEntered; // pointer came or left

    // Before the menu shows: is it enabled? May change everything else.
    std::function<bool(KXSuperMenuItem*)> validate;

    // Makes a view that takes the whole row: a slider, a title with a delete button. A press that
    // no control in it takes is a click on the item.
    std::function<QWidget*()> makeView;
    QWidget* rowView() const { return createdWidgets().value(0); } // null for a plain row

    int tag = 0;
    QString kxIdentifier; // name of a command
    KXUnicodeValues keyEquivalent; // only shown, at the right
    bool multiClickable = false; // a click leaves the menu open
    bool stateless = false; // no room for a check mark
    QString highlightStateImage, onStateImage, arrowImage; // for image, check mark, chevron
    std::optional<KXSuperMenuItemSettings> settings; // none: the menu's

    bool isHeading() const;
    bool canBeChosen() const; // enabled, and has something to do

protected:
    QWidget* createWidget(QWidget* parent) override;

private:
    friend KXSuperMenu;
    void prepare(); // for a menu that is about to show

    bool m_isSeparator = false;
    std::shared_ptr<KXSuperMenu> m_submenu;
};
