#include "looks/LookFile.h"

#include "basics/isSmallFile.h"
#include "files/KXFileManager.h"
#include "files/KXFileWrapper.h"
#include "layers/KXEffectParameter.h"
#include "looks/KXLyr2017EffectsMap.h"
#include "looks/KXPresetConstants.h"
#include "propertylists/KXPropertyList.h"
#include "resources/KXSLocalization.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <QUuid>

#include <tbb/parallel_for.h>

#include <cmath>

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

static Failure damaged() { return {localized("The file is damaged or of another kind.")}; }

static QVariantList mapped(
    const QVariant& entries, const std::function<QVariantMap(QVariantMap)>& change)
{
    QVariantList changed;
    for (const QVariant& entry : entries.toList())
        changed << change(entry.toMap());
    return changed;
}

static QString fileNamedIn(const QVariantMap& parameter)
{
    return pathInData(DataType(parameter["OptionalDataType"].toInt()), parameter["OptionalData"]);
}

// Otherwise a look could name a private file, which documents would then take along.
static QVariantMap withoutOtherFiles(QVariantMap parameters, const QVariantMap& placed)
{
    for (QVariant& parameter : parameters) {
        const QVariantMap entry = parameter.toMap();
        const QString file = fileNamedIn(entry);
        if (!file.isEmpty() && !placed.contains(file))
            parameter = QVariantMap{{"Value", entry["Value"].toDouble()}};
    }
    return parameters;
}

static QVariantList filtersWithoutOtherFiles(const QVariant& filters, const QVariantMap& placed)
{
    return mapped(filters, [&](QVariantMap filter) {
        filter["Effects"] = mapped(filter["Effects"], [&](QVariantMap effect) {
            effect["Parameters"] = withoutOtherFiles(effect["Parameters"].toMap(), placed);
            return effect;
        });
        if (filter.contains("Sublayers")) {
            QVariantMap steps = filter["Sublayers"].toMap();
            steps[layersKey] = filtersWithoutOtherFiles(steps[layersKey], placed);
            filter["Sublayers"] = steps;
        }
        return filter;
    });
}

static Result<Look> readLyr2017Look(const QString& path)
{
    const auto preset = KXLyr2017Preset::read(path);
    const auto layersInfo = preset ? KXLyr2017EffectsMap::map().layersInfoOf(*preset)
                                   : Result<QVariantMap>(preset.error());
    return layersInfo ? Result<Look>({{}, 1, *layersInfo}) : layersInfo.error();
}

Result<Look> readLook(const QString& path, const QString& filesFolder)
{
    if (!isSmallFile(path, largestLook))
        return damaged();
    if (KXPresetConstants::isOfLyr2017(path))
        return readLyr2017Look(path);
    const Result<QVariant> list = KXPropertyList::read(path);
    if (!list)
        return list.error();
    QVariantMap stored = list->toMap();
    if (stored[layersKey].typeId() != QMetaType::QVariantList)
        return damaged();

    const QVariantMap files = stored[filesKey].toMap(), copies = stored[copiesKey].toMap();
    QVariantMap placed;
    for (const QString& named : copies.keys()) {
        const QString name = copies[named].toString();
        if (!files.contains(name))
            continue; // a path of the computer where the look was made
        if (!KXFileManager::isPlainName(name))
            return damaged();
        const Result<QString> copy = placedFile(files[name].toByteArray(), name, filesFolder);
        if (!copy)
            return copy.error();
        placed[named] = *copy;
    }
    Look look;
    if (const QUuid uuid(stored[uuidKey].toString()); !uuid.isNull())
        look.uuid = uuid.toString(QUuid::WithoutBraces);
    if (const double amount = stored.value(amountKey, 1).toDouble(); std::isfinite(amount))
        look.amount = std::clamp(amount, 0., 1.);
    look.layersInfo
        = {{layersKey, filtersWithoutOtherFiles(stored[layersKey], placed)}, {copiesKey, placed}};
    for (const char* key : {layersKey, copiesKey, filesKey, uuidKey, amountKey})
        stored.remove(key);
    look.unknown = stored;
    return look;
}

std::vector<Result<Look>> readLooks(const QStringList& paths, const QString& filesFolder)
{
    std::vector<Result<Look>> looks(paths.size());
    tbb::parallel_for(size_t(0), looks.size(),
        [&](size_t i) { looks[i] = readLook(paths[qsizetype(i)], filesFolder); });
    return looks;
}

Result<> writeLook(const Look& look, const QString& path)
{
    const QVariantMap copies = look.layersInfo[copiesKey].toMap();
    QVariantMap files, names;
    for (const QString& named : copies.keys()) {
        QFile copy(copies[named].toString());
        if (!isSmallFile(copy.fileName(), largestLook) || !copy.open(QIODevice::ReadOnly))
            continue; // the file is missing here, too
        const QByteArray contents = copy.readAll();
        const QString name = nameByContents(contents, copy.fileName());
        files[name] = contents;
        names[named] = name;
    }
    QVariantMap stored = look.unknown;
    stored.insert({{layersKey, look.layersInfo[layersKey].toList()}, {copiesKey, names},
        {filesKey, files}, {uuidKey, look.uuid}, {amountKey, look.amount}});
    return KXPropertyList::write(stored, path);
}
