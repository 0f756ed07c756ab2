#include "batch/BatchItem.h"

#include <QFileInfo>

// The first name and the last one, however the exposures are sorted.
QString BatchItem::title() const
{
    QStringList names;
    for (const QUrl& url : urls)
        names << QFileInfo(url.fileName()).completeBaseName();
    const auto [first, last] = std::ranges::minmax(names);
    return first == last ? urls.front().fileName() : first + " – " + last;
}
