#include "menus/KXBackgroundColorSelectionMenu.h"

#include "menus/KXAppStyleMenuItem.h"
#include "menus/swatch.h"
#include "resources/KXSLocalization.h"

void KXColorSelectionMenu::addColor(KXSuperMenuItem* item, const QColor& color)
{
    item->setIcon(swatchIcon(color));
    item->action = [this, index = int(m_colors.size())](auto*) { selectBackground(index); };
    m_colors << item;
    addItem(item);
}

void KXColorSelectionMenu::selectItemWithIndex(qint64 index)
{
    const qint64 chosen
        = index == kSavedIndex ? KXBackgroundColors::savedSelectedColorIndex() : index;
    for (int i = 0; i < m_colors.size(); ++i)
        m_colors[i]->setChecked(i == chosen);
}

void KXColorSelectionMenu::selectBackground(int index)
{
    selectItemWithIndex(index);
    if (const auto delegate = selectionDelegate.lock())
        delegate->colorSelectionMenu(this, KXBackgroundColors::itemAtIndex(index), index);
    KXBackgroundColors::saveSelectedColorIndex(index);
}

namespace {

class SimpleMenu : public KXColorSelectionMenu {
public:
    SimpleMenu()
    {
        addItem(KXSuperMenuItem::itemWithTitle(localized("BACKGROUND")));
        for (const auto& [name, color] : KXBackgroundColors::colorItems())
            addColor(KXSuperMenuItem::itemWithTitle(name), color);
    }
};

class CustomMenu : public KXColorSelectionMenu {
public:
    CustomMenu()
        : KXColorSelectionMenu(applicationStyle())
    {
        for (const auto& [name, color] : KXBackgroundColors::colorItems())
            addColor(KXAppStyleMenuItem::itemWithTitle(localized(name)), color);
    }
};

}

std::shared_ptr<KXColorSelectionMenu> KXBackgroundColorSelectionMenu::menuWithType(
    int type, const std::shared_ptr<KXColorSelectionMenuDelegate>& delegate)
{
    std::shared_ptr<KXColorSelectionMenu> menu;
    if (type == 0)
        menu = std::make_shared<SimpleMenu>();
    else if (type == 1)
        menu = std::make_shared<CustomMenu>();
    if (menu)
        menu->selectionDelegate = delegate;
    return menu;
}
