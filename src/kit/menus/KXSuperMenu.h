#pragma once

#include "menus/KXSuperMenuItem.h"
#include "time/KXDelayedCall.h"

#include <QMenu>
#include <QPointer>

// A pop-up menu, a submenu or a menu of the menu bar. Its owner holds it by shared pointer; dropped
// while open, it lives on until its close callback has run.
//
// Order: menuNeedsUpdate, validate of each item, show callback; previews; on a choice, with the
// menu hidden already, the item's action and the apply callback of the menu that holds it; last and
// once the close callback, a submenu's before its parent's.
class KXSuperMenu : public QMenu, public std::enable_shared_from_this<KXSuperMenu> {
public:
    explicit KXSuperMenu(const KXSuperMenuSettings& settings = {});
    static std::shared_ptr<KXSuperMenu> menu(const KXSuperMenuSettings& settings = {});

    KXSuperMenuSettings settings;
    std::function<void()> showCallback, applyCallback, closeCallback;
    std::function<void()> menuNeedsUpdate; // before items are validated

    QList<KXSuperMenuItem*> itemArray() const;
    void addItem(KXSuperMenuItem* item); // takes it over from its old menu
    void insertItem(KXSuperMenuItem* item, int atIndex);
    void removeItem(KXSuperMenuItem* item); // ends it, unless another menu takes it at once
    void removeItems(); // all of them
    KXSuperMenuItem* itemWithTag(int tag) const;

    // Beside the sender as the settings say, or at the pointer of an event.
    void show(QWidget* sender, const QMouseEvent* withEvent = nullptr);
    void showOver(QWidget* sender, KXSuperMenuItem* item); // this item lies over the sender
    void hideAll(); // with its parents
    void choose(KXSuperMenuItem* item); // (tests) what a click does

    void setVisible(bool visible) override;

protected:
    bool event(QEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void initStyleOption(QStyleOptionMenuItem* option, const QAction* action) const override;

private:
    KXSuperMenu* parentMenu() const; // of a submenu
    void openFrom(QWidget* sender, std::function<void()> popUp);
    QPoint placeAt(const QWidget* sender) const;
    void open();
    void useMargins();
    void reportEnd();
    void followHighlight();
    void highlight(KXSuperMenuItem* item);
    void preview(KXSuperMenuItem* item);
    bool keepsOpen(const KXSuperMenuItem* item) const;
    void clickWithoutClosing(KXSuperMenuItem* item);

    bool m_isOpen = false; // until the close callback
    std::shared_ptr<KXSuperMenu> m_self; // while open
    QPointer<KXSuperMenuItem> m_highlighted, m_previewed;
    KXDelayedCall m_preview;
};
