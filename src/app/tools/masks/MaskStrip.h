#pragma once

#include "tables/KXUIMark.h"
#include "tools/ToolStrip.h"

class KXSuperPopoverController;

// The options of a tool that draws masks. At the left the tool itself, which can be changed for
// another one, and its own controls, then what can be seen and done of the mask.
class MaskStrip : public ToolStrip {
public:
    MaskStrip(KXMode mode, const char* toolName);
    ~MaskStrip() override;

    KXButton* toolButton = nullptr; // opens the menu of tools
    KXButton* showMaskButton = nullptr;
    KXButton* maskFunctionsButton = nullptr; // opens density and feather
    KXButton* maskButton = nullptr; // opens the menu of masks

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    bool hasCancel() const override { return false; }
    virtual void addToolControls(QHBoxLayout* row) = 0;
    virtual void showSettings(); // at first, and when a command may have become possible

    // Disabled while the command is. Its menu comes with the button as its object.
    void addCommandButton(QHBoxLayout* group, KXButton*& button, const char* name,
        const QString& toolTip, KXUIMark mark);
    void openPopover(KXButton* button, const std::shared_ptr<KXViewController>& content);

private:
    void addControls(QHBoxLayout* row) final;
    void openToolMenu();

    const KXMode m_mode;
    const char* const m_toolName;
    std::vector<std::pair<KXButton*, KXUIMark>> m_commandButtons;
    std::unique_ptr<KXSuperPopoverController> m_popover;
};
