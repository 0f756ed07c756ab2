/*
 * Makes Qt's accessibility report chosen widgets as dialogs. speakAsDialog marks a widget with a
 * property, the factory looks for that mark when an interface is wanted, and the interface takes
 * its name from spokenName.
 */
#include "views/spokenDialog.h"

#include <QAccessibleWidget>
#include <QLabel>

static constexpr char kIsDialog[] = "isSpokenDialog";

namespace {

class SpokenDialog : public QAccessibleWidget {
public:
    explicit SpokenDialog(QWidget* view)
        : QAccessibleWidget(view, QAccessible::Dialog)
    {
    }

    QString text(QAccessible::Text kind) const override
    {
        return kind == QAccessible::Name ? spokenName(widget()) : QAccessibleWidget::text(kind);
    }
};

} // namespace

static QAccessibleInterface* makeDialog(const QString&, QObject* object)
{
    const bool isDialog = object && object->property(kIsDialog).toBool();
    // Null tells Qt that this factory isn't responsible, and it goes on to others.
    return isDialog ? new SpokenDialog(static_cast<QWidget*>(object)) : nullptr;
}

QString spokenName(const QWidget* view)
{
    QList<QWidget*> candidates = view->findChildren<QWidget*>();
    // The view's own name comes before anything within it.
    candidates.prepend(const_cast<QWidget*>(view));
    for (const QWidget* candidate : candidates) {
        if (!candidate->accessibleName().isEmpty())
            return candidate->accessibleName();
        const auto* label = qobject_cast<const QLabel*>(candidate);
        if (label && !label->text().isEmpty())
            return label->text();
    }
    return {};
}

void speakAsDialog(QWidget* view)
{
    // Installs the factory once, at the first call. Qt keeps an interface it has made, so a view
    // should be marked before a screen reader first asks for it.
    [[maybe_unused]] static const bool installed = (QAccessible::installFactory(makeDialog), true);
    view->setProperty(kIsDialog, true);
}
