#include "document/Exposure.h"

#include "resources/KXSLocalization.h"

#include <QFileInfo>

#include <cmath>

QString Exposure::evText() const
{
    if (!ev)
        return {};
    const double shown = std::round(*ev * 10) / 10 + 0.0; // never "-0.0"
    return localized("EV %1").arg((shown > 0 ? "+" : "") + QString::number(shown, 'f', 1));
}

QString Exposure::title() const
{
    const QString name = QFileInfo(url.fileName()).completeBaseName();
    return ev ? name + " (" + evText() + ')' : name;
}
