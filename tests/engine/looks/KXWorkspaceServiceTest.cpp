#include "looks/KXWorkspaceService.h"
#include "files/KXFileManager.h"
#include "layers/KXIPEffectsProvider.h"
#include "layers/filters.h"
#include "processor/KXImageProcessor.h"
#include "propertylists/KXPropertyList.h"

#include <gtest/gtest.h>

using Service = KXWorkspaceService;

static QStringList identifiersIn(const QList<QVariantMap>& infos)
{
    QStringList identifiers;
    for (const QVariantMap& info : infos)
        identifiers.append(info[KXWorkspaceInfoIdKey].toString());
    return identifiers;
}

static KXLayer::Refs layersNamed(const QStringList& identifiers)
{
    KXLayer::Refs layers;
    for (const QString& identifier : identifiers)
        layers.push_back(
            KXIPEffectsProvider::sharedEffectsProvider()->makeAdjustmentLayerWithIdentifier(
                identifier, nullptr));
    return layers;
}

TEST(KXWorkspaceService, BringsSetsOfFiltersThatExist)
{
    const QList<QVariantMap> infos = Service::bundleWorkspaceInfos();
    EXPECT_EQ(identifiersIn(infos),
        QStringList(
            {"empty", "default", "essentials", "landscape", "portrait", "black_and_white"}));
    for (const QVariantMap& info : infos)
        for (const QString& filter : info[KXWorkspaceInfoLayersKey].toStringList())
            EXPECT_TRUE(filterKind(filter)) << filter.toStdString();
    EXPECT_EQ(Service::loadBundleWorkspaceWithIdentifier("default")->filters().size(), 24);
    EXPECT_TRUE(Service::loadEmptyWorkspace()->filters().isEmpty());
}

TEST(KXWorkspaceService, KeepsThoseOfTheUser)
{
    KXLayer::Refs layers
        = layersNamed({"CurvesAdjustmentLayer", "GlowAdjustmentLayer", "ColorAdjustmentLayer"});
    layers[1]->setHidden(true);
    const auto mine = Service::createWithName("Mine", layers);
    const auto another = Service::createWithName("Another", {});
    EXPECT_TRUE(Service::save(mine) && Service::save(another));
    Service::reloadLocalWorkspaceInfos();
    EXPECT_EQ(identifiersIn(Service::localWorkspaceInfos()),
        QStringList({another->identifier(), mine->identifier()}));
    const auto loaded = Service::loadWorkspaceWithIdentifier(mine->identifier());
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->name(), "Mine");
    EXPECT_EQ(loaded->filters(), QStringList({"CurvesAdjustmentLayer", "ColorAdjustmentLayer"}));

    Service::saveDefaultWorkspaceByIdentifier(mine->identifier());
    EXPECT_EQ(Service::loadDefaultWorkspace()->name(), "Mine");
    EXPECT_TRUE(Service::deleteById(mine->identifier()));
    EXPECT_FALSE(Service::loadWorkspaceWithIdentifier(mine->identifier()));
    EXPECT_EQ(Service::loadDefaultWorkspace()->identifier(), "default");
    Service::saveDefaultWorkspaceByIdentifier({});
    EXPECT_TRUE(Service::deleteById(another->identifier()));
}

// Its identifier would lead out of the folder when it is deleted.
TEST(KXWorkspaceService, LeavesStrangeFilesAlone)
{
    const QString container = KXFileManager::containerDirectory();
    const QString precious = container + "/precious.plist";
    const QVariantMap info{{KXWorkspaceInfoIdKey, "../precious"}, {KXWorkspaceInfoNameKey, "X"}};
    ASSERT_TRUE(KXFileManager::createDirectoryAtPath(container + "/Workspaces"));
    ASSERT_TRUE(KXPropertyList::write(info, precious));
    ASSERT_TRUE(KXPropertyList::write(info, container + "/Workspaces/strange.plist"));
    Service::reloadLocalWorkspaceInfos();
    EXPECT_TRUE(Service::localWorkspaceInfos().isEmpty());
    EXPECT_TRUE(Service::deleteById("../precious")) << "there is no such workspace";
    EXPECT_TRUE(QFile::exists(precious));
}

TEST(KXWorkspaceService, IsKnownToLayersThatAreOpenedAgain)
{
    const auto layer = std::make_shared<KXLayer>();
    layer->setWorkspace(Service::loadWorkspaceWithIdentifier("portrait"));
    const KXLayer reopened(layer->snapshot(), {});
    ASSERT_TRUE(Service::workspaceOfLayer(reopened));
    EXPECT_EQ(Service::workspaceOfLayer(reopened)->name(), "Portrait");
}

TEST(KXWorkspaceService, ShowsAWorkspaceWithoutChangingThePicture)
{
    const auto layer = std::make_shared<KXLayer>();
    const auto shown = [&] {
        const auto workspace = Service::workspaceOfLayer(*layer);
        return QString("%1 %2").arg(workspace ? workspace->identifier() : "none",
            QString::number(layer->subLayers().size()));
    };
    const auto show = [&](const char* workspace) {
        layer->showWorkspace(Service::loadWorkspaceWithIdentifier(workspace));
        return shown();
    };
    EXPECT_EQ(show("default"), "default 24");
    const auto glow = layer->subLayers()[20], sharpen = layer->subLayers()[23];
    ASSERT_EQ(glow->identifier(), "GlowAdjustmentLayer");
    glow->effects().front()->parameterWithIdentifier("Amount")->setValue(30);
    EXPECT_EQ(show("essentials"), "essentials 9") << "and the one that does something";
    EXPECT_TRUE(glow->belongsTo(layer) && sharpen->belongsTo(layer));

    layer->removeLayer(layer->subLayers().front());
    EXPECT_EQ(shown(), "none 8");
    EXPECT_EQ(show("default"), "default 24");
    EXPECT_EQ(layer->subLayers()[20], glow) << "in its place among the others";
    EXPECT_EQ(show("empty"), "empty 1");
    layer->setWorkspace(nullptr);
    EXPECT_EQ(shown(), "none 1") << "a filter that is listed";
    EXPECT_EQ(show("essentials"), "essentials 9");
    EXPECT_EQ(show("portrait"), "portrait 12") << "the one that stood last is among its own again";
}
