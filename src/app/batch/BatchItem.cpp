#include "batch/BatchItem.h"

#include <QCollator>
#include <QFileInfo>

// The first name and the last one, however the exposures are sorted.
QString BatchItem::title() const
{
    QStringList names;
    for (const QUrl& url : urls)
        names << QFileInfo(url.fileName()).completeBaseName();
    QCollator order;
    order.setNumericMode(true); // "9" before "10"
    const auto [first, last] = std::minmax_element(names.begin(), names.end(), order);
    return *first == *last ? urls.front().fileName() : *first + " – " + *last;
}
