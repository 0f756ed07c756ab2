/*
 * Keeps at most one progress sign in the whole program. Showing one deletes the one before,
 * wherever it was, and lays an overlay as large as the view over it with the sign in its middle;
 * hiding deletes the overlay with all that is in it.
 */
#include "views/KXProgressInfoIndicator.h"

#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"
#include "views/KXSSpinner.h"
#include "views/subviews.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPointer>

// Becomes null by itself when the view is deleted together with its overlay, so a later delete
// does nothing.
static QPointer<QWidget> shownSign;

static QWidget* makeSign(const QString& title)
{
    auto* sign = new KXAbstractBackgroundView;
    QColor color = theme().window;
    color.setAlphaF(0.85f);
    sign->setBackgroundColor(color);
    sign->setCornerRadius(8);

    auto* columns = new QHBoxLayout(sign);
    columns->setContentsMargins(14, 10, 16, 10);
    columns->setSpacing(10);
    auto* spinner = new KXSSpinner;
    // Not visible yet, so no frames follow until the spinner's showEvent.
    spinner->startAnimation();
    columns->addWidget(spinner);
    columns->addWidget(new QLabel(title));
    return sign;
}

void KXProgressInfoIndicator::showProgressForView(QWidget* view, const QString& title)
{
    delete shownSign;
    auto* overlay = new QWidget(view);
    overlay->setAttribute(Qt::WA_TransparentForMouseEvents);
    auto* middle = new QVBoxLayout(overlay);
    middle->addWidget(makeSign(title), 0, Qt::AlignCenter);
    followSizeOfParent(overlay);
    overlay->show();
    shownSign = overlay;
}

void KXProgressInfoIndicator::hideProgress() { delete shownSign; }
