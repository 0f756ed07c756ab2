#include "looks/KXWorkspaceService.h"
#include "files/KXFileManager.h"
#include "layers/KXIPEffectsProvider.h"
#include "layers/filters.h"
#include "lists/KXPropertyList.h"
#include "processor/KXImageProcessor.h"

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
    EXPECT_EQ(Service::loadDefaultWorkspaceForProcessor({})->name(), "Mine");
    Service::deleteById(mine->identifier());
    EXPECT_FALSE(Service::loadWorkspaceWithIdentifier(mine->identifier()));
    EXPECT_EQ(Service::loadDefaultWorkspaceForProcessor({})->identifier(), "default");
    Service::saveDefaultWorkspaceByIdentifier({});
    Service::deleteById(another->identifier());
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
    Service::deleteById("../precious");
    EXPECT_TRUE(QFile::exists(precious));
}

TEST(KXWorkspaceService, IsKnownToLayersThatAreOpenedAgain)
{
    const auto layer = std::make_shared<KXLayer>();
    layer->setWorkspace(Service::loadWorkspaceWithIdentifier("portrait"));
    const KXLayer reopened(layer->snapshot(), {});
    ASSERT_TRUE(reopened.workspace());
    EXPECT_EQ(reopened.workspace()->name(), "Portrait");
}
