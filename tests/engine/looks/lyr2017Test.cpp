#include "../../platform/files/trees.h"
#include "files/KXFileManager.h"
#include "files/KXZipArchiveHelper.h"
#include "layers/KXImageEffect.h"
#include "layers/filters.h"
#include "looks/KXLayerManager.h"
#include "looks/KXLyr2017EffectsMap.h"
#include "looks/KXPresetService.h"
#include "lyr2017Look.h"
#include "notifications/KXObservers.h"
#include "resources/KXBundle.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

struct Lyr2017Test : testing::Test {
    const QTemporaryDir temporary;
    const QString folder = temporary.path();

    Lyr2017Test() { QDir(QFileInfo(KXPresetGroup::userFolder()).path()).removeRecursively(); }

    QString file(const QString& name, const QByteArray& contents) const
    {
        makeTree(folder, {{name.toStdString(), contents.toStdString()}});
        return folder + '/' + name;
    }

    QUrl pack(const QString& name, const QString& groupName, const Tree& looks) const
    {
        const QString path = folder + '/' + name;
        QFile::remove(path);
        makeTree(path, looks);
        const QVariantMap info{{"GroupName", groupName}};
        EXPECT_TRUE(KXPropertyList::write(info, path + "/PresetsInfo.plist"));
        EXPECT_TRUE(KXZipArchiveHelper::zipDocumentAtURL(QUrl::fromLocalFile(path)));
        return QUrl::fromLocalFile(path);
    }

    static QStringList looksOf(const QString& group)
    {
        QStringList names;
        for (const auto& look : KXPresetService::loadPresetsFromGroupIdentifier(group))
            names << look->name();
        return names;
    }

    // What a look changes, as "Filter.Parameter", and the filters that it switches on or off.
    static QVariantMap changesOf(const std::shared_ptr<KXPreset>& look)
    {
        QVariantMap changes;
        for (const auto& filter : KXLayerManager::createLayersWithPreset(look, nullptr)) {
            const QString name = QString(filter->identifier()).remove("AdjustmentLayer");
            if (filter->isEnabled() != filter->kind().isNeutral)
                changes[name] = filter->isEnabled();
            for (const auto& effect : filter->effects())
                for (const auto& parameter : effect->parameters())
                    if (parameter->hasChanges())
                        changes[name + '.' + parameter->identifier()]
                            = parameter->optionalData().isValid()
                            ? parameter->optionalData()
                            : QVariant(std::round(parameter->value() * 1000) / 1000);
        }
        return changes;
    }
};

const QByteArray dusk
    = lyr2017Look({{"VQRLToneEffect", QVariantMap{{"Contrast", lyr2017Parameter(25)}}}});

}

TEST_F(Lyr2017Test, KnowsOnlyFiltersOfToday)
{
    const QVariantMap table = appBundle().dictionaryFromPlistNamed("Lyr2017EffectsMap");
    QStringList effects;
    for (const FilterKind& filter : filterKinds())
        effects << filter.effects;
    EXPECT_GT(table.size(), 20);
    for (const QString& effect : table.keys()) {
        ASSERT_TRUE(effects.contains(effect)) << effect.toStdString();
        QStringList parameters;
        for (const ParameterKind& parameter : effectKind(effect)->parameters)
            parameters << parameter.identifier;
        for (const QString& parameter : table[effect].toMap()["parameters"].toMap().keys())
            EXPECT_TRUE(parameters.contains(parameter)) << (effect + ' ' + parameter).toStdString();
    }
}

TEST_F(Lyr2017Test, LooksDoWhatTheyDid)
{
    const QList<QPointF> straight{{0, 0}, {1, 1}}, bent{{0, 0.1}, {0.5, 0.5}, {1, 1}};
    const QVariantMap effects{
        {"VQRLToneEffect",
            QVariantMap{{"Contrast", lyr2017Parameter(25)}, {"Exposure", lyr2017Parameter(0)},
                {"Unknown", lyr2017Parameter(70)}}},
        {"VQRLColorEffect",
            QVariantMap{{"Vibrance", lyr2017Parameter(0.75, 0, 1)},
                {"Saturation", lyr2017Parameter(3, 3, 3)}}}, // an empty range
        {"VQRLBWChannelsEffect", QVariantMap{{"Red", lyr2017Parameter(10)}}},
        {"VQRLCurveEffect",
            QVariantMap{{"KXToneCurveCell_ToneCurve",
                lyr2017Curves({straight, {}, bent, straight, bent})}}},
        {"VQRLForgottenEffect", QVariantMap{{"Amount", lyr2017Parameter(50)}}},
    };
    const QString path = file("Dusk.at sea.klp", lyr2017Look(effects));
    ASSERT_EQ(KXPresetService::importPresetsWithPaths({path}), FailedLooks());
    ASSERT_EQ(looksOf("Custom"), QStringList("Dusk.at sea"));
    const QVariantMap changes{{"HDRBasic.Contrast", 25.}, {"Color.Vibrance", 50.},
        {"BlackWhite", true}, {"BlackWhite.Red", 10.},
        {"Curves.G", QVariantList{0.5, 0., 0.1, 0.5, 0.5, 1., 1.}}};
    EXPECT_EQ(changesOf(KXPresetService::loadPresetsFromGroupIdentifier("Custom")[0]), changes);
}

TEST_F(Lyr2017Test, MovesValuesFromTheirOldRange)
{
    const KXLyr2017Parameter half{50, 0, 100, {}}, beyond{150, 0, 100, {}};
    const struct {
        QVariantMap entry;
        std::optional<KXLyr2017Parameter> old;
        QVariant expected; // none: the default
    } cases[] = {
        {{{"newMin", -1}, {"newMax", 1}}, half, {}},
        {{{"newMin", 0}, {"newMax", 40}}, half, 20.},
        {{{"newMin", 0}, {"newMax", 40}}, beyond, 60.},
        {{{"zq4Def", 3}, {"zq4Min", 0}, {"zq4Max", 4}}, {}, 50.},
        {{{"zq4Def", 3}, {"zq4Min", 0}, {"zq4Max", 4}}, half, {}},
        {{}, {}, {}},
    };
    for (auto [entry, old, expected] : cases) {
        entry["lyr2017ParamID"] = "Kontrast";
        const KXLyr2017EffectsMap map({{"VQRLToneEffect",
            QVariantMap{
                {"lyr2017EffectID", "Tone"}, {"parameters", QVariantMap{{"Contrast", entry}}}}}});
        KXLyr2017Preset preset{{{"Tone", {}}}};
        if (old)
            preset.effects["Tone"]["Kontrast"] = *old;
        const QVariantMap filter
            = map.layersInfoOf(preset).value()["AdjustmentLayers"].toList()[0].toMap();
        const QVariantMap effect = filter["Effects"].toList().value(0).toMap();
        EXPECT_EQ(effect["Parameters"].toMap()["Contrast"].toMap()["Value"], expected);
    }
}

TEST_F(Lyr2017Test, NamesFilesThatHoldNoLookAndTakesTheOthers)
{
    const QStringList bad{
        file("a.klp", "bplist00 damaged"),
        file("b.klp", Archiver::archive(QVariantMap{{"Settings", QVariantMap()}})),
        file("c.klp", lyr2017Look({{"VQRLForgottenEffect", QVariantMap()}})),
        folder + "/missing.klp",
    };
    const QStringList good{file("Dusk.klp", dusk), file("2/Dusk.KLP", dusk)};
    QStringList notices;
    KXObservers observers;
    observers.add(kKXAddPresetNotification, {},
        [&](const std::shared_ptr<KXPreset>& preset) { notices << preset->name(); });
    EXPECT_EQ(
        KXPresetService::importPresetsWithPaths(good.first(1) + bad + good.last(1)).keys(), bad);
    EXPECT_EQ(looksOf("Custom"), (QStringList{"Dusk", "Dusk 2"}));
    EXPECT_EQ(notices, QStringList("Dusk")) << "panels list them once";
}

TEST_F(Lyr2017Test, TakesPacks)
{
    const std::string look = dusk.toStdString();
    const auto add
        = [](const QUrl& url) { return KXPresetService::addPresetPackWithContentOfURL(url); };
    ASSERT_EQ(KXPresetService::importPresetsWithPaths({file("Dusk.klp", dusk)}), FailedLooks());
    const QUrl summer = pack("Summer.Set.KXLYRPACK", "",
        {{"Dusk.klp", look}, {"Dawn.klp", look}, {"Noon.klp", "?"}, {"icon@2x.png", "icon"}});
    const auto added = add(summer);
    ASSERT_TRUE(added) << added.error().text.toStdString();
    EXPECT_EQ(added->size(), 1);
    EXPECT_TRUE(added->firstKey().endsWith("/Noon.klp"));
    EXPECT_EQ(looksOf("Summer"), (QStringList{"Dawn", "Dusk"})) << "the user's Dusk doesn't count";
    const auto first = KXPresetService::loadPresetsFromGroupIdentifier("Summer")[0];
    const QString uuid = first->uuid();

    ASSERT_TRUE(add(summer));
    ASSERT_TRUE(add(pack("b.kxlyrpack", "Summer", {{"Noon.klp", look}})));
    EXPECT_EQ(looksOf("Summer"), (QStringList{"Dawn", "Dusk", "Noon"}));
    EXPECT_EQ(first->uuid(), uuid) << "favorites stay";

    const Tree before = treeAt(KXFileManager::containerDirectory());
    const Tree beside = treeAt(KXFileManager::temporaryDirectory());
    EXPECT_FALSE(add(pack("c.kxlyrpack", "../../evil", {{"Dusk.klp", look}})));
    EXPECT_FALSE(add(pack("d.kxlyrpack", "Damaged", {{"Dusk.klp", "?"}})));
    EXPECT_FALSE(add(pack(".kxlyrpack", "", {{"Dusk.klp", look}})));
    EXPECT_FALSE(add(QUrl::fromLocalFile(file("e.kxlyrpack", "no archive"))));
    EXPECT_EQ(treeAt(KXFileManager::containerDirectory()), before);
    EXPECT_EQ(treeAt(KXFileManager::temporaryDirectory()), beside);
}
