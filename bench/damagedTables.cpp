// Lookup tables, and the lists that the program keeps for its user.

#include "DamagedKind.h"
#include "batch/KXBatchOptions.h"
#include "catalog/filterLists.h"
#include "defaults/KXUserDefaults.h"
#include "document/RecentFiles.h"
#include "editors/KXLUTModelCollection.h"
#include "effects/KXLUTMappingEffect.h"
#include "falseLists.h"
#include "files/KXFileManager.h"
#include "looks/KXWorkspaceService.h"
#include "merging/KXHDRSettings.h"
#include "propertylists/KXPropertyList.h"
#include "tools/crop/cropRatios.h"

#include <QDir>

static void write(const QString& path, const QByteArray& data)
{
    QFile file(path);
    if (!file.open(QFile::WriteOnly) || file.write(data) != data.size())
        qFatal("%s can't be written", qUtf8Printable(path));
}

// ---- tables

// All colors of a grid with this many on a side.
static QByteArray grid(int side, int largest)
{
    const auto number = [&](int step) { return QByteArray::number(largest * step / (side - 1)); };
    QByteArray lines;
    for (int i = 0; i < side * side * side; ++i)
        lines += number(i % side) + ' ' + number(i / side % side) + ' ' + number(i / side / side)
            + '\n';
    return lines;
}

static void writeTables(const QString& folder)
{
    const QByteArray ranges = "2\n0 1\n0 1\n2\n0 1\n0 1\n2\n0 1\n0 1\n\n";
    const QByteArray hex = QByteArray("000000000000803F").repeated(12);
    const std::pair<const char*, QByteArray> tables[]{
        {"grid.cube", "TITLE \"a\"\nLUT_3D_SIZE 2\nDOMAIN_MIN 0 0 0\n" + grid(2, 1)},
        {"line.cube", "LUT_1D_SIZE 3\n0 0 0\n0.4 0.5 0.6\n1 1 1\n"},
        {"both.cube",
            "LUT_1D_SIZE 2\nLUT_1D_INPUT_RANGE 0 1\nLUT_3D_SIZE 2\nLUT_3D_INPUT_RANGE 0 1\n"
            "0 0 0\n1 1 1\n"
                + grid(2, 1)},
        {"grid.3dl", "0 341 682 1023\n" + grid(4, 4095)},
        {"mesh.3dl", "3DMESH\nMesh 2 12\n0 256 512 768 1023\n" + grid(5, 4095) + "LUT8\ngamma 1\n"},
        {"grid.csp", "CSPLUTV100\n3D\n\n" + ranges + "2 2 2\n" + grid(2, 1)},
        {"line.csp", "CSPLUTV100\n1D\n\n" + ranges + "2\n0 0 0\n1 1 1\n"},
        {"grid.look",
            "<?xml version=\"1.0\"?>\n<look><LUT><size>\"2\"</size><data>\"" + hex
                + "\"</data></LUT></look>\n"},
    };
    for (const auto& [name, data] : tables) {
        write(folder + '/' + name, data);
        if (!readLookupTable(folder + '/' + name))
            qFatal("a sound table can't be read: %s", name);
    }
}

static bool openTable(const QString& damaged, const QString&)
{
    const EffectKind& kind = *effectKind("VQRLLUTMappingEffect");
    std::vector<EffectValues::Value> values;
    for (const ParameterKind& parameter : kind.parameters) {
        EffectValues::Value value;
        value.identifier = parameter.identifier.toStdString();
        value.value = parameter.defaultValue;
        value.file = damaged;
        values.push_back(value);
    }
    const PictureInfo picture;
    const TileWork work
        = kind.prepare(EffectValues(std::move(values)), EffectInput{picture, {}, {}, {}});
    Tile tile;
    for (cv::Mat& plane : tile.planes) {
        plane.create(5, 9, CV_32F);
        cv::randu(plane, -0.5, 1.5);
    }
    work({}, tile);
    return readLookupTable(damaged) != nullptr;
}

// ---- lists

static QString pathOfList(const QString& name)
{
    const QString path
        = KXFileManager::containerDirectory() + '/' + QString(name).replace('+', '/');
    QDir().mkpath(QFileInfo(path).path());
    return path;
}

static void writeLists(const QString& folder)
{
    const QStringList paths{"/a.jpg", "/b.jpg"};
    const QVariantMap filter{{"Identifier", "GlowAdjustmentLayer"}, {"Name", "Glow"}};
    const std::pair<const char*, QVariant> lists[]{
        {"Favorites+Favorites.plist", QVariantList{filter, filter}},
        {"Recents+Recents.plist", QVariantList{filter}},
        {"customCropRatios.plist", QStringList{"{7, 3}", "{3, 2}"}},
        {"recentLuts.plist",
            QVariantMap{{"KXLUTMappingRecentLutPathsKey", paths},
                {"KXLUTMappingParamDirURLKey", "/tables"}}},
        {"defaults.plist",
            QVariantMap{{"KXRecentDocuments", QVariantList{paths, "/c.jpg"}},
                {"settings", KXHDRSettings::defaultSettings()->dictionaryRepresentation()}}},
        {"Workspaces+mine.plist",
            QVariantMap{{KXWorkspaceInfoIdKey, "mine"}, {KXWorkspaceInfoNameKey, "Mine"},
                {KXWorkspaceInfoLayersKey, QStringList{"GlowAdjustmentLayer"}}}},
    };
    for (const auto& [name, list] : lists)
        write(folder + '/' + name, KXPropertyList::toData(list));
    if (!writeBatchPreset({}, folder))
        qFatal("a preset can't be written");
}

// All lists are read, whichever is damaged.
static bool openList(const QString& damaged, const QString& sound)
{
    const QString path = pathOfList(QFileInfo(sound).fileName());
    (void)KXFileManager::removeIfExistsAtPath(path);
    QFile::copy(damaged, path);

    setFavoriteFilter("HazeAdjustmentLayer", true);
    addRecentFilter("HazeAdjustmentLayer");
    (void)addCustomRatio({5, 2});
    KXLUTModelCollection::addRecentLutPath(sound);
    KXWorkspaceService::reloadLocalWorkspaceInfos();
    for (const QVariantMap& info : KXWorkspaceService::localWorkspaceInfos())
        KXWorkspaceService::loadWorkspaceWithIdentifier(info[KXWorkspaceInfoIdKey].toString());
    for (const KXBatchOptions& preset : batchPresetsInFolder(KXFileManager::containerDirectory()))
        preset.properFileNameFromName("a", 1);
    KXUserDefaults defaults(path);
    KXHDRSettings::hdrSettingsFromDictionaryRepresentation(
        defaults.objectForKey("settings").toMap());
    defaults.setObject(1, "other");
    defaults.synchronize();
    const bool isRead = KXPropertyList::read(damaged).has_value();
    (void)KXFileManager::removeIfExistsAtPath(path);
    return isRead;
}

static constexpr auto nothing = [](QByteArray&) {};

const DamagedKind damagedTables{"tables", writeTables, openTable};
const DamagedKind damagedLists{"lists", writeLists, openList, nothing, falsifyList};
