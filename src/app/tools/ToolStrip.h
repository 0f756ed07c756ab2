#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"

#include <QPushButton>

// Base for the options of a tool: its own controls at the left, the ways out at the right.
class ToolStrip : public KXViewController {
public:
    QPushButton *resetButton = nullptr, *applyButton = nullptr;
    QPushButton* cancelButton = nullptr; // none where what was done is always kept

protected:
    QWidget* makeView() final;
    virtual void addControls(QHBoxLayout* row) = 0;
    virtual bool hasCancel() const { return true; }
    virtual const char* applyTitle() const { return "Apply"; }

    static QHBoxLayout* addGroup(QHBoxLayout* row); // of controls that belong together
    KXButton* addButton(QHBoxLayout* group, KXButton*& button, const char* name,
        const QString& toolTip, std::function<void()> action);
};
