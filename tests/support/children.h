#pragma once

#include <QObject>

// Widgets without a meta-object of their own, which Qt's search can't tell from others.
template <class Widget>
QList<Widget*> childrenOf(const QObject* parent, const QString& name = QString())
{
    QList<Widget*> found;
    for (QObject* child : parent->findChildren<QObject*>(name))
        if (auto* widget = dynamic_cast<Widget*>(child))
            found.append(widget);
    return found;
}

template <class Widget> Widget* childOf(const QObject* parent, const QString& name = QString())
{
    return childrenOf<Widget>(parent, name).value(0);
}
