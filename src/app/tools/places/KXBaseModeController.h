#pragma once

#include "tools/ToolStrip.h"

// The options of a mode in which one thing is placed: what it is, and the way out.
class KXBaseModeController : public ToolStrip {
public:
    explicit KXBaseModeController(const char* title)
        : m_title(title)
    {
    }

    QLabel* titleTextField = nullptr;

protected:
    bool hasReset() const override { return false; }
    bool hasCancel() const override { return false; }
    void addControls(QHBoxLayout* row) override;

private:
    const char* const m_title;
};
