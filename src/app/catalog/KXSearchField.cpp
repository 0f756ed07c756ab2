#include "catalog/KXSearchField.h"

#include "resources/KXSLocalization.h"
#include "resources/pictures.h"

#include <QAction>
#include <QKeyEvent>

KXSearchField::KXSearchField(QWidget* parent)
    : QLineEdit(parent)
{
    setPlaceholderText(localized("Search"));
    addAction(properImageNamed("search_icon"), LeadingPosition);
    auto* clear = addAction(properImageNamed("clear_icon"), TrailingPosition);
    clear->setToolTip(localized("Clear"));
    clear->setVisible(false);
    connect(clear, &QAction::triggered, this, &QLineEdit::clear);
    connect(this, &QLineEdit::textChanged, clear,
        [clear](const QString& text) { clear->setVisible(!text.isEmpty()); });
}

void KXSearchField::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Escape && cancelled)
        return cancelled();
    QLineEdit::keyPressEvent(event);
}
