#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"
#include "text/KXEditableTextField.h"
#include "tools/AngleView.h"
#include "views/KXAutohideView.h"

#include <QLabel>
#include <QPushButton>

// Base for the options of a tool: its own controls at the left, the ways out at the right. Nothing
// in it is squeezed; what can be missed in a narrow window stands in groups of addAutohideGroup().
class ToolStrip : public KXViewController {
public:
    QPushButton* applyButton = nullptr;
    QPushButton* resetButton = nullptr; // none where there is only one place to set
    QPushButton* cancelButton = nullptr; // none where what was done is always kept
    KXEditableTextField *widthTextField = nullptr, *heightTextField = nullptr; // if there is a size

protected:
    QWidget* makeView() final;
    virtual void addControls(QHBoxLayout* row) = 0;
    virtual bool hasReset() const { return true; }
    virtual bool hasCancel() const { return true; }
    virtual bool endsByEscape() const { return true; } // as by Return

    void addTitle(QHBoxLayout* row, QLabel*& label, const char* name, const QString& title);
    static QHBoxLayout* addGroup(QHBoxLayout* row); // of controls that belong together
    KXButton* addButton(QHBoxLayout* group, KXButton*& button, const char* name,
        const QString& toolTip, std::function<void()> action);
    // One that does something at once.
    KXButton* addAction(QHBoxLayout* group, KXButton*& button, const char* name,
        const char* picture, const QString& toolTip, std::function<void()> action);
    // Both sides of something, typed in whole pixels.
    void addSizeFields(
        QHBoxLayout* row, const std::function<void(Qt::Orientation side, double pixels)>& change);
    void showSize(QSizeF size, double least, QSizeF most);
    AngleView* addAngleView(QHBoxLayout* row, double largestAngle,
        const std::function<void(double degrees, bool isDrag)>& change,
        const std::function<void()>& endChange);

private:
    void addWaysOut(QHBoxLayout* row);

    QSizeF m_shownSize; // rounded: only another one is a change
};
