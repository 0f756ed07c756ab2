#include "controls/plainTitle.h"

#include <QAbstractButton>

// Without a name, Qt tells screen readers the title less its "&". A picture has only its tool tip.
static QString spokenTitle(const QAbstractButton* button, const QString& title)
{
    if (title.isEmpty())
        return button->toolTip();
    return title.contains('&') ? title : QString();
}

void setPlainTitle(QAbstractButton* button, const QString& title)
{
    const bool hasOwnName = button->accessibleName() != spokenTitle(button, button->text());
    button->setText(title);
    button->setShortcut({});
    if (!hasOwnName)
        button->setAccessibleName(spokenTitle(button, title));
}
