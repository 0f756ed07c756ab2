#include "controls/plainTitle.h"

#include <QAbstractButton>

// Without a name, Qt tells screen readers the title less its "&".
static QString spokenTitle(const QString& title) { return title.contains('&') ? title : QString(); }

void setPlainTitle(QAbstractButton* button, const QString& title)
{
    const bool hasOwnName = button->accessibleName() != spokenTitle(button->text());
    button->setText(title);
    button->setShortcut({});
    if (!hasOwnName)
        button->setAccessibleName(spokenTitle(title));
}
