#include "testFilters.h"

#include "propertylists/KXPropertyList.h"

#include <QImage>
#include <QTemporaryDir>

#include <gtest/gtest.h>

// Sets the values of a look's first filter, as who applies a look does.
static void fill(const KXLayer& filter, const QVariantMap& look)
{
    const QVariantMap entry = look["AdjustmentLayers"].toList()[0].toMap();
    const QVariantMap effect = entry["Effects"].toList()[0].toMap();
    ASSERT_EQ(effect["Identifier"], filter.effects()[0]->idForPreset());
    const QVariantMap parameters = effect["Parameters"].toMap();
    for (const QString& identifier : parameters.keys()) {
        const auto parameter = filter.effects()[0]->parameterWithIdentifier(identifier);
        const QVariantMap stored = parameters[identifier].toMap();
        const double value = stored["Value"].toDouble();
        parameter->setValue(
            parameter->valueMapper() ? parameter->valueMapper()(value, false) : value);
        parameter->setOptionalData(
            stored["OptionalData"], DataType(stored["OptionalDataType"].toInt()));
    }
}

static QVariantMap lookOf(const std::shared_ptr<KXLayer>& filter, const QVariantMap& options = {})
{
    const auto layer = std::make_shared<KXLayer>();
    layer->addLayer(filter);
    return layer->serializeWithOptions(options);
}

TEST(lookDictionary, KeepsValuesThroughAFile)
{
    const auto filter = testFilter(), other = testFilter();
    filter->setAmount(0.5);
    filter->effects()[0]->parameterWithIdentifier("Tint")->setValue(-12.5);
    filter->effects()[0]->parameterWithIdentifier("Curve")->setOptionalData(
        QVariantList{0.5, 0., 0.2, 1., 1.}, DataType::ToneCurve);
    const QVariantMap look
        = KXPropertyList::fromData(KXPropertyList::toData(lookOf(filter)))->toMap();
    const QVariantMap entry = look["AdjustmentLayers"].toList()[0].toMap();
    EXPECT_EQ(entry["Amount"], 0.5);
    EXPECT_EQ(entry["BlendModeIdentifier"], "Normal");
    fill(*other, look);
    EXPECT_EQ(
        other->effects()[0]->state()->values.key(), filter->effects()[0]->state()->values.key());
}

TEST(lookDictionary, FitsCameraFilesAndOthers)
{
    static const EffectKind kind{.identifier = "VQRLRawWhiteBalanceEffect",
        .idForPreset = "VQRLWhiteBalanceEffect",
        .parameters = {balance("Temperature"), balance("Tint")}};
    PictureInfo sun, lamps;
    sun.isRaw = lamps.isRaw = true;
    sun.temperature = 5500;
    lamps.temperature = 2850;
    const auto temperature
        = [](const KXLayer& filter) { return filter.effects()[0]->parameters()[0]; };

    const auto inSun = testFilter(kind, sun), byLamps = testFilter(kind, lamps);
    fill(*byLamps, lookOf(inSun));
    EXPECT_EQ(temperature(*byLamps)->value(), 2850) << "as shot stays as shot";

    const auto plain = testFilter(kind);
    temperature(*inSun)->setValue(7500);
    fill(*plain, lookOf(inSun));
    EXPECT_NEAR(temperature(*plain)->value(), 11, 0.01);
    fill(*byLamps, lookOf(plain));
    EXPECT_NEAR(temperature(*byLamps)->value(), 7500, 0.01);
}

TEST(lookDictionary, NamesFilesAndLeavesOutWhatIsNotWanted)
{
    static const EffectKind texture{.identifier = "TestTexture",
        .idForPreset = "TestTexture",
        .parameters = {data("Texture", DataType::Texture)}};
    static const EffectKind develop{.identifier = "VQRLRawDevelopCommonEffect",
        .idForPreset = "VQRLDevelopCommonEffect",
        .parameters = {data("Texture", DataType::NamedFile), slider("Contrast")}};
    const QTemporaryDir folder;
    const QString path = folder.filePath("leak.png");
    QImage image(1000, 500, QImage::Format_RGB32);
    image.fill(Qt::red);
    image.save(path);
    const auto leak = testFilter(texture), profiled = testFilter(develop);
    leak->effects()[0]->parameters()[0]->setOptionalData(path, DataType::Texture);
    profiled->effects()[0]->parameters()[0]->setOptionalData(
        QVariantMap{{KXParameterOptionalDataPathKey, "/profiles/film.dcp"}}, DataType::NamedFile);
    const auto layer = std::make_shared<KXLayer>();
    layer->addLayer(leak);
    layer->addLayer(profiled);

    const struct {
        const char* what;
        QVariantMap options;
        qsizetype filters;
        QStringList files;
    } cases[] = {
        {"without camera profile", {}, 2, {path, path + "_thumb"}},
        {"with it", {{kKXSerializationOptionsSaveDCPKey, true}}, 2,
            {"/profiles/film.dcp", path, path + "_thumb"}},
        {"without the first filter",
            {{"AdjustmentLayers", QVariantList{QVariantMap{{"Serialize", false}}}}}, 1, {}},
    };
    for (const auto& [what, options, filters, files] : cases) {
        const QVariantMap look = layer->serializeWithOptions(options);
        EXPECT_EQ(look["AdjustmentLayers"].toList().size(), filters) << what;
        EXPECT_EQ(look["CachedResources"].toMap().keys(), files) << what;
    }
    const QString reduced
        = layer->serialize()["CachedResources"].toMap()[path + "_thumb"].toString();
    EXPECT_EQ(QImage(reduced).size(), QSize(512, 256));
    profiled->setHidden(true);
    EXPECT_EQ(layer->serialize()["AdjustmentLayers"].toList().size(), 1);
}
