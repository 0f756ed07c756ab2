#include "looks/LookFile.h"

#include "files/KXFileManager.h"
#include "files/KXFileWrapper.h"
#include "lists/KXPropertyList.h"
#include "resources/KXSLocalization.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <QUuid>

static constexpr char layersKey[] = "AdjustmentLayers";
static constexpr char copiesKey[] = "CachedResources";
static constexpr char filesKey[] = "Resources";
static constexpr char uuidKey[] = "UUID";
static constexpr char amountKey[] = "PresetAmount";

static constexpr qint64 largestLook = 512 << 20; // bytes: it is read as a whole

static QString nameByContents(const QByteArray& contents, const QString& likeFile)
{
    const QByteArray sum = QCryptographicHash::hash(contents, QCryptographicHash::Sha256);
    const QString extension = QFileInfo(likeFile).suffix().toLower();
    return sum.left(16).toHex() + (extension.isEmpty() ? "" : '.' + extension);
}

static Result<QString> placedFile(
    const QByteArray& contents, const QString& name, const QString& folder)
{
    const QString path = folder + '/' + nameByContents(contents, name);
    if (QFileInfo(path).size() == contents.size())
        return path;
    if (const Result<> made = KXFileManager::createDirectoryAtPath(folder); !made)
        return made.error();
    if (const Result<> kept = KXFileWrapper::regularFile(contents).writeToPath(path); !kept)
        return kept.error();
    return path;
}

static Failure damaged(const QString& path)
{
    return {localized("“%1” is damaged or holds no look.").arg(path)};
}

Result<Look> readLook(const QString& path, const QString& filesFolder)
{
    const QFileInfo file(path);
    if (!file.isFile() || file.size() > largestLook)
        return damaged(path);
    const Result<QVariant> list = KXPropertyList::read(path);
    if (!list)
        return list.error();
    const QVariantMap stored = list->toMap();
    if (stored[layersKey].typeId() != QMetaType::QVariantList)
        return damaged(path);

    const QVariantMap files = stored[filesKey].toMap(), copies = stored[copiesKey].toMap();
    QVariantMap placed;
    for (const QString& named : copies.keys()) {
        const QString name = copies[named].toString();
        if (!files.contains(name))
            continue; // of the computer where the look was made
        if (!KXFileManager::isPlainName(name))
            return damaged(path);
        const Result<QString> copy = placedFile(files[name].toByteArray(), name, filesFolder);
        if (!copy)
            return copy.error();
        placed[named] = *copy;
    }
    Look look;
    if (const QUuid uuid(stored[uuidKey].toString()); !uuid.isNull())
        look.uuid = uuid.toString(QUuid::WithoutBraces);
    look.amount = std::clamp(stored.value(amountKey, 1).toDouble(), 0., 1.);
    look.layersInfo = {{layersKey, stored[layersKey]}, {copiesKey, placed}};
    return look;
}

Result<> writeLook(const Look& look, const QString& path)
{
    const QVariantMap copies = look.layersInfo[copiesKey].toMap();
    QVariantMap files, names;
    for (const QString& named : copies.keys()) {
        QFile copy(copies[named].toString());
        if (!copy.open(QIODevice::ReadOnly))
            continue; // the filter does without it, as it does now
        const QByteArray contents = copy.readAll();
        const QString name = nameByContents(contents, copy.fileName());
        files[name] = contents;
        names[named] = name;
    }
    return KXPropertyList::write(
        QVariantMap{{layersKey, look.layersInfo[layersKey].toList()}, {copiesKey, names},
            {filesKey, files}, {uuidKey, look.uuid}, {amountKey, look.amount}},
        path);
}
