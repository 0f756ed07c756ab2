#include "merge/Exposure.h"

#include "resources/KXSLocalization.h"

#include <QFileInfo>

#include <cmath>

QString Exposure::evText() const
{
    const double shown = std::round(ev.value_or(0) * 10) / 10 + 0.0; // never "-0.0"
    return localized("EV %1").arg((shown > 0 ? "+" : "") + QString::number(shown, 'f', 1));
}

QString Exposure::title() const
{
    return QFileInfo(url.fileName()).completeBaseName() + " (" + evText() + ')';
}
