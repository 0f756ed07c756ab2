#include "propertylists/KXPropertyList.h"

#include "basics/isSmallFile.h"
#include "propertylists/BinaryList.h"
#include "resources/KXSLocalization.h"
#include "resources/XmlList.h"

#include <QFile>
#include <QSaveFile>

static constexpr qint64 largestList = 512 << 20; // bytes; looks bring pictures along

static Failure damaged() { return {localized("The file is damaged or of another kind.")}; }

Result<QVariant> KXPropertyList::read(const QString& path)
{
    if (QFileInfo::exists(path) && !isSmallFile(path, largestList))
        return damaged();
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return Failure{localized("“%1” can't be opened: %2").arg(path, file.errorString())};
    return fromData(file.readAll());
}

Result<QVariant> KXPropertyList::fromData(const QByteArray& data)
{
    const bool isBinary = data.startsWith("bplist");
    const QVariant list = listFromXml(isBinary ? xmlFromBinaryList(data) : data);
    if (!list.isValid())
        return damaged();
    return list;
}

Result<> KXPropertyList::write(const QVariant& list, const QString& path)
{
    const QByteArray data = toData(list);
    if (data.isEmpty())
        return Failure{localized("“%1” can't be saved: it would be incomplete.").arg(path)};
    QSaveFile file(path); // commit() doesn't tell when the last bytes found no room
    if (file.open(QIODevice::WriteOnly) && file.write(data) == data.size() && file.flush()
        && file.commit())
        return {};
    const QString reason = qt_error_string(); // the file calls a full disk an unknown error
    return Failure{localized("“%1” can't be saved: %2").arg(path, reason)};
}

QByteArray KXPropertyList::toData(const QVariant& list) { return xmlFromList(list); }
