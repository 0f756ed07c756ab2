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

void KXSearchField::beginAnew()
{
    setText(text()); // forgets how it was typed
    selectAll();
    setFocus();
}

// Without a step of its own to take back or to repeat, the field leaves these keys to the picture.
bool KXSearchField::event(QEvent* event)
{
    if (event->type() == QEvent::ShortcutOverride) {
        const auto* key = static_cast<QKeyEvent*>(event);
        if ((key->matches(QKeySequence::Undo) && !isUndoAvailable())
            || (key->matches(QKeySequence::Redo) && !isRedoAvailable())) {
            event->ignore();
            return true;
        }
    }
    return QLineEdit::event(event);
}

void KXSearchField::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Escape && cancelled)
        return cancelled();
    QLineEdit::keyPressEvent(event);
}
