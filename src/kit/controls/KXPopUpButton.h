#pragma once

#include "controls/KXButton.h"
#include "menus/KXSuperMenu.h"

// Shows the chosen item of its menu; a press opens the menu over the button. `clicked` comes when
// the user has chosen.
class KXPopUpButton : public KXButton {
public:
    explicit KXPopUpButton(QWidget* parent = nullptr);
    ~KXPopUpButton() override;

    KXSuperMenu* popUpMenu() const { return m_popUpMenu.get(); }
    // Takes over the action of every item. Keeps the selected tag where the menu has it, else the
    // first item is selected.
    void setPopUpMenu(std::shared_ptr<KXSuperMenu> menu);

    KXSuperMenuItem* selectedItem() const { return m_selectedItem; }
    void setSelectedItem(KXSuperMenuItem* item);
    int selectedTag() const { return m_selectedTag; } // 0 before any selection
    void selectItemWithTag(int itemTag); // does nothing without such an item

    void openMenu(); // as a press does
    void setAdditionalSize(QSize size); // on top of the longest title
    QSize sizeHint() const override; // the same for every item

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent*) override { } // a release is no choice
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent*) override { }

private:
    void onPopUpMenuItem(KXSuperMenuItem* item);

    std::shared_ptr<KXSuperMenu> m_popUpMenu;
    QPointer<KXSuperMenuItem> m_selectedItem;
    int m_selectedTag = 0;
    QSize m_additionalSize{10, 0};
};
