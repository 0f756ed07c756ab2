#pragma once

#include "controls/KXPopUpButton.h"

class QLabel;

// A title, and at its right a choice of texts.
class PopUpRow : public QWidget {
public:
    explicit PopUpRow(QWidget* parent = nullptr);

    void setTitle(const QString& title); // shown as it is
    void setChoices(const QStringList& choices); // localized here
    int selectedIndex() const { return m_button->selectedTag(); }
    void setSelectedIndex(int index); // nothing for an index without a text
    KXPopUpButton* button() const { return m_button; }

    std::function<void(int index)> didChoose; // by the user

private:
    QLabel* m_title;
    KXPopUpButton* m_button;
    QStringList m_choices;
};
