#pragma once

#include "text/KXEditableTextField.h"

class RemoveButton;

// A preset in the list of the options screen. Those of the user can be renamed and deleted.
class KXVeltrixBatchOptionsPresetCellView : public QWidget {
public:
    explicit KXVeltrixBatchOptionsPresetCellView(const QString& title, const QString& iconName);

    bool isSelected() const { return m_isSelected; }
    void setSelected(bool isSelected);
    void setEditable(std::function<bool(const QString& title)> shouldEndEditing,
        std::function<void(const QString& title)> didEndEditing, std::function<void()> didDelete);

    std::function<void()> didSelect;
    KXEditableTextField* titleEditField;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void select();

    RemoveButton* m_deleteButton;
    bool m_isSelected = false;
};
