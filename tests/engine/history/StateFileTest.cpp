#include "history/StateFile.h"

#include "layers/KXLayer.h"
#include "photograph.h"
#include "propertylists/KXPropertyList.h"

#include <cmath>

static const EffectKind* testEffect()
{
    EffectKind kind;
    kind.identifier = "StateFileTestEffect";
    kind.parameters = {slider("Amount", 30), balance("Balance"), data("Curve", DataType::ToneCurve),
        data("Texture", DataType::Texture)};
    registerEffect(kind);
    return effectKind(kind.identifier);
}

static std::shared_ptr<LayerState> newLayer(quint64 id)
{
    const auto layer = std::make_shared<LayerState>();
    layer->id = id;
    layer->mask = std::make_shared<MaskState>();
    return layer;
}

static PictureState::Ref presentPicture()
{
    const auto layer = newLayer(77);
    layer->source = photograph();
    const auto state = std::make_shared<PictureState>();
    state->layers = {layer};
    state->canvasSize = {400, 300};
    return state;
}

static const StateParts parts{presentPicture(),
    [](const QString& file) -> Result<MaskPixels> { return Failure{"no mask " + file}; },
    [](const QString& texture) { return texture == "gone.tiff" ? nullptr : photograph(); },
    [](const QString& path) { return "copy of " + path; }};

static QVariantMap written(const PictureState& state)
{
    return dictionaryFromState(state, [](const MaskPixels&) { return QString("mask.tiff"); });
}

static PictureState richState()
{
    MaskState mask;
    mask.isEnabled = false;
    mask.density = 25;
    mask.feather = 12.5;

    EffectValues::Value amount, balance, curve, texture;
    amount.identifier = "Amount";
    amount.value = 70;
    amount.defaultValue = 30;
    balance.identifier = "Balance";
    balance.value = -0.1;
    curve.identifier = "Curve";
    curve.dataType = DataType::ToneCurve;
    curve.data = QVariantList{0.5, 0.0, 0.1, 1.0, 0.9};

    texture.identifier = "Texture";
    texture.dataType = DataType::Texture;
    texture.data = "/clouds.jpg";
    texture.file = "copy of /clouds.jpg";

    const auto filter = newLayer(12345678901234567890u);
    filter->identifier = "SomeAdjustmentLayer";
    filter->isHidden = true;
    filter->worksAtOutputSize = true;
    filter->isAdjustmentLayer = true;
    filter->amount = 0.3;
    filter->blendMode = "Overlay";
    filter->blendModeModified = true;
    filter->mask = std::make_shared<MaskState>(mask);
    filter->effects = {std::make_shared<EffectState>(
        EffectState{testEffect(), EffectValues({amount, balance, curve, texture}), "Custom"})};
    filter->subLayers = {newLayer(4)};

    const auto picture = newLayer(77);
    picture->name = "Lighthouse";
    picture->source = photograph();
    picture->subLayers = {filter};
    picture->presetUUID = "uuid";
    picture->effectsAmount = 0.8;
    picture->developedByLook = {{"SomeEffect", balance, curve, curve}};
    picture->developedByLook.front().whole.value = 7;
    picture->savedLookAmount = 0.9;
    picture->openedLens = {{"DefringeOn", 10}};

    const auto clouds = newLayer(2);
    clouds->isEnabled = false;
    clouds->source = photograph();
    clouds->textureName = "clouds.tiff";
    clouds->isTextureUpright = true;
    clouds->textureScaleMode = 3;
    clouds->isTextureUpright = true;
    clouds->affineTransform = QTransform(2, 0.1, -0.1, 2, 30, 40);

    PictureState state;
    state.layers = {picture, clouds, newLayer(3)}; // the last one without a picture
    state.activeLayer = 1;
    state.orientation = 6;
    state.canvasSize = {400, 300};
    state.crop = HWNCropDescription::descriptionForImageSize({400, 300});
    state.crop->setCropRect({100, 100, 200, 100});
    state.crop->setRotation(0.2);
    return state;
}

TEST(StateFile, KeepsEverything)
{
    const QVariantMap stored = written(richState());
    const Result<QVariant> list = KXPropertyList::fromData(KXPropertyList::toData(stored));
    ASSERT_TRUE(list);
    const Result<PictureState::Ref> read = stateFromDictionary(list->toMap(), parts);
    ASSERT_TRUE(read) << read.error().text.toStdString();
    EXPECT_EQ(written(**read), stored);
    EXPECT_EQ((*read)->crop, richState().crop);
    EXPECT_EQ((*read)->canvasSize, QSize(400, 300));
    EXPECT_EQ((*read)->layers[0]->savedLookAmount, 0.9);
    EXPECT_EQ((*read)->layers[0]->developedByLook[0].whole.value, 7);
    const EffectValues& values = (*read)->layers[0]->subLayers[0]->effects[0]->values;
    EXPECT_EQ(values.key(), richState().layers[0]->subLayers[0]->effects[0]->values.key());
}

// The stored state with one entry changed; the path leads through lists by numbers.
static QVariant changed(const QVariant& stored, QStringList path, const QVariant& value)
{
    if (path.isEmpty())
        return value;
    const QString step = path.takeFirst();
    if (stored.typeId() == QMetaType::QVariantList) {
        QVariantList list = stored.toList();
        list[step.toInt()] = changed(list[step.toInt()], path, value);
        return list;
    }
    QVariantMap map = stored.toMap();
    map[step] = changed(map[step], path, value);
    return map;
}

static QVariant valueAt(const QVariant& stored, QStringList path)
{
    if (path.isEmpty())
        return stored;
    const QString step = path.takeFirst();
    return valueAt(stored.typeId() == QMetaType::QVariantList ? stored.toList().value(step.toInt())
                                                              : stored.toMap().value(step),
        path);
}

TEST(StateFile, RefusesDamagedStates)
{
    const struct {
        const char* path;
        QVariant value;
    } cases[] = {
        {"Layers", {}},
        {"Layers", "text"},
        {"Layers/1/ID", 77}, // the ID of the photograph
        {"Layers/0/Texture", "../photograph.tiff"},
        {"Layers/0/Texture", "gone.tiff"}, // the photograph can't stand in for a merged picture
        {"Layers/1/Texture", "/etc/passwd"},
        {"Layers/1/Mask/File", ".."},
        {"Layers/1/Mask/File", "missing.tiff"},
        {"Layers/0/Sublayers/AdjustmentLayers/0/Mask/File", "a/b.tiff"},
    };
    const QVariantMap stored = written(richState());
    for (const auto& [path, value] : cases) {
        const QVariant damaged = changed(stored, QString(path).split('/'), value);
        EXPECT_FALSE(stateFromDictionary(damaged.toMap(), parts)) << path;
    }
}

TEST(StateFile, GivesOnlyValuesThatCanBeRendered)
{
    QVariant stored = written(richState());
    const std::pair<QString, QVariant> wrong[] = {
        {"ActiveLayer", 7},
        {"Orientation", -3},
        {"CropDescription/cropRect", "{{-5000, 0}, {1e9, 1e9}}"},
        {"Layers/1/AffineTransform", QVariantList{1, 2, 2, 4, 0, 0}},
        {"Layers/1/Texture", "gone.tiff"},
        {"Layers/1/Amount", std::nan("")},
        {"Layers/0/EffectsAmount", 12},
    };
    for (const auto& [path, value] : wrong)
        stored = changed(stored, path.split('/'), value);

    const Result<PictureState::Ref> read = stateFromDictionary(stored.toMap(), parts);
    ASSERT_TRUE(read);
    const PictureState& state = **read;
    EXPECT_EQ(state.activeLayer, 2);
    EXPECT_EQ(state.orientation, 1);
    EXPECT_TRUE(QRectF(0, 0, 400, 300).contains(state.crop->cropRect()));
    EXPECT_FALSE(state.layers[1]->affineTransform);
    EXPECT_EQ(state.layers[1]->source, nullptr);
    EXPECT_EQ(state.layers[1]->textureName, "gone.tiff");
    EXPECT_EQ(state.layers[1]->amount, 1);
    EXPECT_EQ(state.layers[0]->effectsAmount, 1);
}

TEST(StateFile, ShowsThePhotographThatIsOpenUnlessItWasMerged)
{
    const auto merged = std::make_shared<PictureState>(*presentPicture());
    merged->photograph = std::exchange(merged->layers.front(), newLayer(8));
    StateParts afterMerge = parts;
    afterMerge.present = merged;
    const struct {
        const char* texture;
        quint64 id;
    } cases[] = {{"", 77}, {"merged.tif", 5}};
    for (const StateParts& present : {parts, afterMerge})
        for (const auto& [texture, id] : cases) {
            QVariant stored = changed(written(richState()), {"Layers", "0", "ID"}, 5);
            stored = changed(stored, {"Layers", "0", "Texture"}, texture);
            const Result<PictureState::Ref> read = stateFromDictionary(stored.toMap(), present);
            ASSERT_TRUE(read);
            EXPECT_EQ((*read)->layers[0]->id, id) << texture;
            EXPECT_EQ((*read)->layers[0]->textureName, texture);
            EXPECT_EQ((*read)->layers[0]->source, photograph()) << texture;
        }
}

TEST(StateFile, KnowsHowEarlierVersionsOpenedAPhotograph)
{
    const QVariantMap stored = written(richState());
    QVariantMap layer = stored["Layers"].toList().front().toMap();
    layer.remove("OpenedLens");
    const auto read = stateFromDictionary(changed(stored, {"Layers", "0"}, layer).toMap(), parts);
    ASSERT_TRUE(read);
    const QMap<QString, double> expected{{"ChromaticAberrationOn", 10}};
    EXPECT_EQ((*read)->layers[0]->openedLens, expected);
}

// The strength of a look left its development alone.
TEST(StateFile, KeepsTheDevelopmentOfEarlierVersions)
{
    const QVariantMap stored = written(richState());
    for (const auto& [strength, whole] : {std::pair{0.3, 0.3}, {0., 1.}}) {
        QVariantMap layer = stored["Layers"].toList().front().toMap();
        layer.remove("SavedLookAmount");
        layer["EffectsAmount"] = strength;
        QVariantMap value = layer["DevelopedByLook"].toList().front().toMap();
        value.remove("Whole");
        layer["DevelopedByLook"] = QVariantList{value};
        const auto read
            = stateFromDictionary(changed(stored, {"Layers", "0"}, layer).toMap(), parts);
        ASSERT_TRUE(read);
        EXPECT_EQ((*read)->layers[0]->savedLookAmount, whole) << strength;
        const ValueOfLook& ofLook = (*read)->layers[0]->developedByLook.front();
        EXPECT_EQ(ofLook.whole, ofLook.given);
    }
}

TEST(StateFile, DevelopsBelowAnAdjustmentLayerOnlyWhatLooksDevelopedThere)
{
    const std::shared_ptr<LayerState> layer = newLayer(78), development = newLayer(79);
    development->identifier = developmentFilter().identifier;
    layer->subLayers = {development};
    layer->developedByLook.resize(1);
    PictureState state = *presentPicture();
    state.layers.push_back(layer);
    const QVariantMap today = written(state);
    QVariantMap before = today["Layers"].toList().back().toMap();
    before.remove("SavedLookAmount");
    for (const auto& [stored, count] : {std::pair{QVariant(today), 1u},
             {changed(today, {"Layers", QString::number(state.layers.size() - 1)}, before), 0u}}) {
        const auto read = stateFromDictionary(stored.toMap(), parts);
        ASSERT_TRUE(read);
        EXPECT_EQ((*read)->layers.back()->subLayers.size(), count);
        EXPECT_EQ((*read)->layers.back()->developedByLook.size(), count);
    }
}

// Directions were those of the file then, and are those of the picture as it is seen now.
TEST(StateFile, KeepsThePerspectiveOfEarlierVersions)
{
    const std::shared_ptr<LayerState> layer = newLayer(77), development = newLayer(78);
    development->identifier = developmentFilter().identifier;
    development->effects = KXLayer(developmentFilter(), {}, {}).snapshot()->effects;
    layer->subLayers = {development};
    layer->source = photograph();
    PictureState state = *presentPicture();
    state.layers = {layer};
    state.orientation = 6;
    const QStringList lens{
        "Layers", "0", "Sublayers", "AdjustmentLayers", "0", "Effects", "0", "Parameters"};
    const QVariantMap today
        = changed(written(state), lens + QStringList{"Vertical", "Value"}, 50).toMap();
    QVariantMap before = today;
    before.remove("TransformedAsSeen");
    const struct {
        const char* what;
        QVariant stored;
        double vertical, horizontal;
    } cases[] = {
        {"today", today, 50, 0},
        {"the photograph", before, 0, -50},
        {"what a tool made", changed(before, {"Layers", "0", "Texture"}, "merged.tif"), 50, 0},
    };
    for (const auto& [what, stored, vertical, horizontal] : cases) {
        const Result<PictureState::Ref> read = stateFromDictionary(stored.toMap(), parts);
        ASSERT_TRUE(read) << what;
        const EffectValues& values = (*read)->layers[0]->subLayers[0]->effects[0]->values;
        EXPECT_EQ(values["Vertical"], vertical) << what;
        EXPECT_EQ(values["Horizontal"], horizontal) << what;
    }
}

TEST(StateFile, LeavesUnknownFiltersOut)
{
    const QVariant stored = changed(written(richState()),
        {"Layers", "0", "Sublayers", "AdjustmentLayers", "0", "Effects", "0", "Identifier"},
        "OfALaterVersion");
    const Result<PictureState::Ref> read = stateFromDictionary(stored.toMap(), parts);
    ASSERT_TRUE(read);
    EXPECT_TRUE((*read)->layers[0]->subLayers[0]->effects.empty());
}

TEST(StateFile, KeepsWhatOnlyALaterVersionKnows)
{
    const QStringList filter{"Layers", "0", "Sublayers", "AdjustmentLayers", "0"};
    const QVariantMap other{{"Identifier", "Newer"}, {"Parameters", QVariantMap{{"Size", 3}}}};
    const QVariant known = written(richState());
    const QVariantList effects = valueAt(known, filter + QStringList{"Effects"}).toList();
    QVariant stored = changed(
        known, filter + QStringList{"Effects"}, QVariantList{other, effects.front(), other});
    for (const char* place :
        {"", "Layers/2", "Layers/0/Sublayers", "Layers/0/Sublayers/AdjustmentLayers/0/Mask",
            "Layers/0/Sublayers/AdjustmentLayers/0/Effects/1",
            "Layers/0/Sublayers/AdjustmentLayers/0/Effects/1/Parameters",
            "Layers/0/Sublayers/AdjustmentLayers/0/Effects/1/Parameters/Amount"})
        stored = changed(
            stored, QString(place).split('/', Qt::SkipEmptyParts) + QStringList{"Newer"}, other);
    const QStringList balance = filter + QString("Effects/1/Parameters/Balance").split('/');
    stored = changed(stored, balance + QStringList{"OptionalDataType"}, 99);
    stored = changed(stored, balance + QStringList{"OptionalData"}, "of another kind");

    const Result<PictureState::Ref> read = stateFromDictionary(stored.toMap(), parts);
    ASSERT_TRUE(read);
    EXPECT_EQ((*read)->layers[0]->subLayers[0]->effects.size(), 1);
    EXPECT_EQ(written(**read), stored.toMap());
}

TEST(StateFile, DevelopsAPictureOnce)
{
    const std::shared_ptr<LayerState> layer = newLayer(77), first = newLayer(79);
    first->identifier = developmentFilter().identifier;
    first->amount = 0.5;
    const auto second = std::make_shared<LayerState>(*first);
    second->id = 80;
    second->amount = 1;
    layer->subLayers = {newLayer(78), first, second};
    PictureState state = *presentPicture();
    state.layers = {layer};
    const Result<PictureState::Ref> read = stateFromDictionary(written(state), parts);
    ASSERT_TRUE(read);
    const auto& filters = (*read)->layers[0]->subLayers;
    ASSERT_EQ(filters.size(), 2);
    EXPECT_EQ(filters[0]->amount, 0.5) << "the one that renders use";
}

TEST(StateFile, CompletesFiltersThatHaveEffectsOfALaterVersion)
{
    const std::shared_ptr<LayerState> layer = newLayer(77), tone = newLayer(78);
    tone->identifier = "HDRBasicAdjustmentLayer";
    tone->effects = KXLayer(*filterKind(tone->identifier), {}, {}).snapshot()->effects;
    layer->subLayers = {tone};
    layer->source = photograph();
    PictureState state = *presentPicture();
    state.layers = {layer};
    const QStringList effects{"Layers", "0", "Sublayers", "AdjustmentLayers", "0", "Effects"};
    QVariant stored = changed(written(state), effects + QStringList{"0", "Identifier"}, "Newer");
    stored = changed(stored, effects + QStringList{"2", "Parameters", "Whites", "Value"}, 30);

    const Result<PictureState::Ref> read = stateFromDictionary(stored.toMap(), parts);
    ASSERT_TRUE(read);
    const auto& completed = (*read)->layers[0]->subLayers[0]->effects;
    ASSERT_EQ(completed.size(), 3);
    EXPECT_EQ(completed[0]->kind->identifier, "VQRLToneEffect");
    EXPECT_EQ(completed[0]->values["Exposure"], 0);
    EXPECT_EQ(completed[2]->values["Whites"], 30);

    stored = changed(written(state), effects + QStringList{"0", "Identifier"}, "VQRLGlowEffect");
    const Result<PictureState::Ref> strange = stateFromDictionary(stored.toMap(), parts);
    ASSERT_TRUE(strange);
    EXPECT_EQ((*strange)->layers[0]->subLayers[0]->effects[0]->kind->identifier, "VQRLToneEffect")
        << "its editor shows the first one";
}
