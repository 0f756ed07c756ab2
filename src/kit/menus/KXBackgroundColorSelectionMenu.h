#pragma once

#include "basics/KXWeak.h"
#include "menus/KXBackgroundColors.h"
#include "menus/KXSuperMenu.h"

class KXColorSelectionMenu;

class KXColorSelectionMenuDelegate {
public:
    virtual ~KXColorSelectionMenuDelegate() = default;
    // Before the choice is saved.
    virtual void colorSelectionMenu(
        KXColorSelectionMenu*, const KXColorSelectionMenuItem& didSelectItem, int ofIndex)
        = 0;
};

// Offers the background colors, each with its swatch.
class KXColorSelectionMenu : public KXSuperMenu {
public:
    static constexpr qint64 kSavedIndex = std::numeric_limits<qint64>::max();

    using KXSuperMenu::KXSuperMenu;
    KXWeak<KXColorSelectionMenuDelegate> selectionDelegate;
    void selectItemWithIndex(qint64 index); // marks it; outside of the colors: none

protected:
    void addColor(KXSuperMenuItem* item, const QColor& color); // in the order of the colors

private:
    void selectBackground(int index);

    QList<KXSuperMenuItem*> m_colors;
};

class KXBackgroundColorSelectionMenu {
public:
    // Type 0 has a heading, as context menu and submenu; type 1 the application's style. Null for
    // any other.
    static std::shared_ptr<KXColorSelectionMenu> menuWithType(
        int type, const std::shared_ptr<KXColorSelectionMenuDelegate>& delegate = {});
};
