#pragma once

#include "document/KXViewController.h"

#include <QPushButton>

// Base for the options of a tool that works until Apply or Cancel: its own controls at the left,
// the ways out at the right.
class ToolStrip : public KXViewController {
public:
    QPushButton *resetButton = nullptr, *cancelButton = nullptr, *applyButton = nullptr;

protected:
    QWidget* makeView() final;
    virtual void addControls(QHBoxLayout* row) = 0;
};
