/*
 * Turns a stored property list back into a picture's state, and lists the files that such a list
 * names. stateFromDictionary runs one StateReader over it: the orientation first, then the layers
 * from the bottom up with their masks, effects and sublayers, then the active layer and the crop.
 * Each step takes its keys out of the dictionary, and what is left over goes into the unknown
 * maps, from which the writer puts it back. The first refusal is kept and makes the whole read
 * fail. filesOfState goes its own way: it looks for names alone, without checking whether the
 * state can be used.
 */
#include "history/StateFile.h"

#include "crop/PSRect.h"
#include "crop/turning.h"
#include "effects/LensWarp.h"
#include "files/KXFileManager.h"
#include "history/normalizing.h"
#include "layers/KXLayer.h"
#include "picturefiles/Source.h"
#include "resources/KXSLocalization.h"

#include <set>

// A filter that has effects of another version gets its own ones in their place, at their defaults:
// its editor counts on them, the first ones above all.
static void addMissingEffects(LayerState& filter, const PictureInfo& picture)
{
    const FilterKind* kind = filterKind(filter.identifier);
    const auto isOwn = [](const QString& own, const auto& effect) {
        return effect->kind->idForPreset == effectKind(own)->idForPreset;
    };
    // Enough if the first effects are the filter's own, in its order; further ones may follow
    // them.
    if (!kind
        || (qsizetype(filter.effects.size()) >= kind->effects.size()
            && std::equal(
                kind->effects.begin(), kind->effects.end(), filter.effects.begin(), isOwn)))
        return;
    // A fresh layer of this kind gives the defaults. With own effects A, B and stored ones B, C
    // the result is A at its defaults, the stored B, then C.
    const auto stored
        = std::exchange(filter.effects, KXLayer(*kind, {}, picture).snapshot()->effects);
    for (const auto& effect : stored) {
        const auto own = std::ranges::find(filter.effects, effect->kind->idForPreset,
            [](const auto& one) { return one->kind->idForPreset; });
        // An effect that is no own one goes to the end, so the own ones keep the first places.
        if (own == filter.effects.end())
            filter.effects.push_back(effect);
        else
            *own = effect;
    }
}

static void turnLens(std::vector<EffectValues::Value>& values, int before, int after)
{
    // The result is worked out from a copy of all values before the first one is replaced, because
    // a turn can exchange values between parameters.
    const auto turned = turnedLens(EffectValues(values), before, after);
    for (EffectValues::Value& value : values)
        value.value = turned.value(QString::fromStdString(value.identifier), value.value);
}

static bool isDevelopment(const LayerState::Ref& filter)
{
    return filter->identifier == developmentFilter().identifier;
}

// The development of a picture stands in front of its filters. Renders know only one.
static void keepOneDevelopment(std::vector<LayerState::Ref>& filters)
{
    // Stable, so that the other filters keep their order: a, D1, b, D2 becomes D1, D2, a, b, and
    // then D1, a, b.
    const auto others = std::ranges::stable_partition(filters, isDevelopment);
    // Without a development the first group is empty, and begin() + 1 would lie behind the end of
    // the range to erase.
    if (others.begin() != filters.begin())
        filters.erase(filters.begin() + 1, others.begin());
}

static double number(
    QVariantMap& stored, const QString& key, double missing, double min, double max)
{
    // The key is taken out even if its value is of no use, so a bad one doesn't live on among the
    // unknown. Text like "nan" may count as a number, hence the test for finite ones. For an
    // amount from 0 to 1 that is 1 when missing, 1.7 gives 1, -3 gives 0 and "abc" gives 1.
    bool isNumber = false;
    const double value = stored.take(key).toDouble(&isNumber);
    return isNumber && std::isfinite(value) ? std::clamp(value, min, max) : missing;
}

// Clamped before it becomes an int, so a huge number can't overflow: 12 gives 8, and a missing one
// gives 1, which is upright.
static int takeOrientation(QVariantMap& state) { return number(state, "Orientation", 1, 1, 8); }

namespace {

// Reads to the end in any case and keeps the first reason why the state can't be used. What is read
// is taken out of its dictionary, and what stays there is unknown.
class StateReader {
public:
    explicit StateReader(const StateParts& parts)
        : m_parts(parts)
    {
    }

    Result<PictureState::Ref> read(QVariantMap stored)
    {
        const auto state = std::make_shared<PictureState>();
        // Both orientation and the mark have to be known before the layers are read, as the values
        // of lens effects are turned by them.
        state->orientation = takeOrientation(stored);
        m_orientation = state->orientation;
        // Being there is what counts, not the value that it has.
        m_isTransformedAsSeen = stored.take(isTransformedAsSeenKey).isValid();
        // The list starts with the bottom layer. Only that one may stand for the opened
        // photograph.
        for (const QVariant& layer : stored.take("Layers").toList())
            state->layers.push_back(state->layers.empty() ? readFirstLayer(layer.toMap())
                                                          : readTopLayer(layer.toMap()));
        if (state->layers.empty())
            refuse(localized("It has no picture."));
        // From here on there is at least one layer, which the upper bound below needs: std::clamp
        // is undefined if its maximum is less than its minimum. Among three layers, an index of 7
        // becomes 2.
        if (m_failure)
            return *m_failure;
        state->activeLayer = number(stored, "ActiveLayer", 0, 0, state->layers.size() - 1.0);
        // The canvas is that of the open picture and isn't read from the dictionary.
        state->canvasSize = m_parts.present->canvasSize;
        if (stored.contains("CropDescription"))
            state->crop = readCrop(stored.take("CropDescription").toMap());
        // The writer sets this mark itself, so it doesn't belong to the unknown.
        stored.remove(isNormalizedKey);
        state->unknown = stored;
        return PictureState::Ref(state);
    }

private:
    void refuse(const QString& reason)
    {
        // Later reasons are often only consequences of the first one.
        if (!m_failure)
            m_failure = Failure{reason};
    }

    static QVariant taken(QVariantMap& stored, const QString& key, const QVariant& missing)
    {
        // Tells a missing key from a stored false or zero: without "Enabled" a layer is on,
        // whereas a plain take would give an invalid value and thus false.
        return stored.contains(key) ? stored.take(key) : missing;
    }

    // The photograph, whose layer is open already, unless it was merged with others.
    LayerState::Ref readFirstLayer(QVariantMap stored)
    {
        // Only a merged picture has a texture of its own at the bottom.
        const bool isMerged = !stored["Texture"].toString().isEmpty();
        // The empty texture is put in on purpose: its key alone tells readTopLayer that this is an
        // image, which then gets the source of the opened photograph. The ID is that of the open
        // layer, whatever was stored.
        if (!isMerged)
            stored.insert({{"ID", m_parts.present->openedPhotograph().id}, {"Texture", QString()}});
        // Earlier versions didn't keep it. They opened single photographs without fringes.
        if (!stored.contains("OpenedLens")
            && !m_parts.present->openedPhotograph().source->info().isMerged)
            stored["OpenedLens"] = QVariantMap{{"ChromaticAberrationOn", 10}};
        const auto layer = readTopLayer(stored);
        // Other layers may lack their picture and still be read, but without the lowest one there
        // is nothing to show.
        if (isMerged && !layer->source)
            refuse(localized("Its merged picture can't be read."));
        return layer;
    }

    std::shared_ptr<LayerState> readTopLayer(QVariantMap stored)
    {
        // Asked before the key is taken, since an image may have an empty name.
        const bool isImage = stored.contains("Texture");
        const QString texture = stored.take("Texture").toString();
        std::shared_ptr<const Source> source;
        // A name that isn't plain is refused in isFileName. The photograph that the second branch
        // then gives is dropped with the failed state. A null source for a plain name is no
        // failure here; the layer keeps the name.
        if (!texture.isEmpty() && isFileName(texture))
            source = m_parts.source(texture);
        else if (isImage)
            source = m_parts.present->openedPhotograph().source;
        // Has to be set before readLayer, whose effects and sublayers are turned by it.
        m_lensOrientation = orientationOfLens(
            texture, stored["TextureUpright"].toBool(), source ? source->info().orientation : 1);
        const auto layer = readLayer(stored, source ? source->info() : PictureInfo());
        layer->textureName = texture;
        layer->source = source;
        // readLayer has emptied a copy, so the key can still be found here.
        if (!isImage && !stored.contains("SavedLookAmount")) {
            // Looks of earlier versions left a development here that did nothing.
            std::erase_if(layer->subLayers, isDevelopment);
            layer->developedByLook.clear();
        }
        return layer;
    }

    // Used for top layers and, through itself, for their sublayers, which get the picture of the
    // top layer for their defaults.
    std::shared_ptr<LayerState> readLayer(QVariantMap stored, const PictureInfo& picture)
    {
        const auto layer = std::make_shared<LayerState>();
        layer->id = stored.take("ID").toULongLong();
        // The IDs of layers and sublayers share one set. A missing ID counts as 0, so a second
        // layer without one is refused.
        if (!m_ids.insert(layer->id).second)
            refuse(localized("Two of its layers are the same."));
        layer->identifier = stored.take("Identifier").toString();
        layer->name = stored.take("Name").toString();
        layer->isEnabled = taken(stored, "Enabled", true).toBool();
        layer->isHidden = stored.take("Hidden").toBool();
        layer->isAdjustmentLayer = stored.take("IsAdjustmentLayer").toBool();
        layer->amount = number(stored, "Amount", 1, 0, 1);
        layer->effectsAmount = number(stored, "EffectsAmount", 1, 0, 1);
        layer->blendMode = taken(stored, "BlendModeIdentifier", layer->blendMode).toString();
        layer->blendModeModified = stored.take("BlendModeModified").toBool();
        layer->worksAtOutputSize = stored.take("WorksAtOutputSize").toBool();
        layer->presetUUID = stored.take("PresetUUID").toString();
        layer->workspaceIdentifier = stored.take("WorkspaceIdentifier").toString();
        layer->developedByLook = readValuesOfLook(stored.take("DevelopedByLook").toList());
        // Earlier versions developed the whole way at any strength.
        const double present = layer->effectsAmount > 0 ? layer->effectsAmount : 1;
        // Without a stored amount, effects at 0.6 give 0.6, and effects at 0 give 1.
        layer->savedLookAmount = number(stored, "SavedLookAmount", present, 0, 1);
        QVariantMap openedLens = stored.take("OpenedLens").toMap();
        // keys() gives a list of its own, so number may take entries out of the map during the
        // loop.
        for (const QString& parameter : openedLens.keys())
            layer->openedLens[parameter] = number(openedLens, parameter, 0, -1000, 1000);
        // Without a stored mask this still gives one, enabled and without pixels. The writer
        // counts on it and follows the pointer unasked.
        layer->mask = readMask(stored.take("Mask").toMap());
        layer->textureScaleMode = number(stored, "TextureScaleMode", 1, 1, 3);
        layer->isTextureUpright = stored.take("TextureUpright").toBool();
        layer->affineTransform = readTransform(stored.take("AffineTransform").toList());
        QVariantMap subLayers = stored.take("Sublayers").toMap();
        for (const QVariant& subLayer : subLayers.take("AdjustmentLayers").toList())
            layer->subLayers.push_back(readLayer(subLayer.toMap(), picture));
        // Has to wait until the list is complete, as a development may stand anywhere in it.
        keepOneDevelopment(layer->subLayers);
        const QVariantList effects = stored.take("Effects").toList();
        // Set before readEffects, which adds its own entry to the unknown. The other way round,
        // this line would wipe that entry out.
        layer->unknown = stored;
        if (!subLayers.isEmpty())
            layer->unknown["Sublayers"] = subLayers;
        readEffects(effects, *layer);
        // Comes last, because readEffects compares the number of effects read with the number
        // stored, and added ones would spoil the count.
        addMissingEffects(*layer, picture);
        return layer;
    }

    // Earlier versions took the directions of Transform from the layer's own picture, however the
    // canvas was turned later. What a tool had made lay as the canvas did then.
    int orientationOfLens(const QString& texture, bool isUpright, int ofFile) const
    {
        // The values lie as the canvas does, so readEffect finds nothing to turn.
        if (m_isTransformedAsSeen || isUpright)
            return m_orientation;
        // A texture that is upright by its own EXIF counts as a tool's work. If the history
        // doesn't know it, the orientation of the canvas is taken, and nothing is turned. A
        // photograph with EXIF 6 on a canvas that now has 3 gives 6, so its lens is turned from 6
        // to 3.
        const bool isMadeByTool = !texture.isEmpty() && ofFile == 1;
        return isMadeByTool ? m_parts.orientations.value(texture, m_orientation) : ofFile;
    }

    void readEffects(const QVariantList& stored, LayerState& layer) const
    {
        // Keeps places: for the known A, the unknown X and the known B it holds an empty map, X
        // and an empty map, so the writer can put X back at index 1.
        QVariantList unknown;
        for (const QVariant& effect : stored) {
            const auto read = readEffect(effect.toMap());
            if (read)
                layer.effects.push_back(read);
            unknown << (read ? QVariantMap() : effect.toMap());
        }
        // More entries than effects read means that at least one is unknown. Otherwise the list
        // holds nothing but empty maps and is left out.
        if (size_t(unknown.size()) > layer.effects.size())
            layer.unknown["Effects"] = unknown;
    }

    bool isFileName(const QString& name)
    {
        if (KXFileManager::isPlainName(name))
            return true;
        // Not only an answer: a wrong name makes the whole state fail.
        refuse(localized("It names a file outside its own folder: %1").arg(name));
        return false;
    }

    std::shared_ptr<const MaskState> readMask(QVariantMap stored)
    {
        const auto mask = std::make_shared<MaskState>();
        mask->isEnabled = taken(stored, "Enabled", true).toBool();
        mask->paintingStarted = stored.take("PaintingStarted").toBool();
        mask->density = number(stored, "Density", 0, 0, 100);
        mask->feather = number(stored, "Feather", 0, 0, 1000);
        const bool hasPixels = stored.contains("File");
        const QString file = stored.take("File").toString();
        // Stored before the pixels are read, so each way out below has it.
        mask->unknown = stored;
        // After a failure no more pixel files are read, as the state is lost anyway.
        if (m_failure || !hasPixels || !isFileName(file))
            return mask;
        if (Result<MaskPixels> pixels = m_parts.mask(file))
            mask->pixels = std::move(*pixels);
        else
            refuse(pixels.error().text);
        return mask;
    }

    // None stretches the picture to the canvas. A transform that would make it vanish counts as
    // none.
    static std::optional<QTransform> readTransform(const QVariantList& stored)
    {
        std::vector<double> m;
        for (const QVariant& value : stored)
            m.push_back(value.toDouble());
        const auto isFinite = [](double value) { return std::isfinite(value); };
        // A list of the wrong length, such as the empty one of a missing key, gives none as well.
        if (m.size() != 6 || !std::ranges::all_of(m, isFinite))
            return {};
        // In the order in which listFromTransform writes them: 2, 0, 0, 2, 10, 0 doubles the size
        // and moves by 10 to the right.
        const QTransform transform(m[0], m[1], m[2], m[3], m[4], m[5]);
        return transform.isInvertible() ? std::optional(transform) : std::nullopt;
    }

    // Null for one that this version of the program doesn't know.
    std::shared_ptr<const EffectState> readEffect(QVariantMap stored) const
    {
        // The map is a copy, so for an unknown kind the caller still has the effect untouched.
        const EffectKind* kind = effectKind(stored.take("Identifier").toString());
        if (!kind)
            return nullptr;
        QVariantMap parameters = stored.take("Parameters").toMap();
        std::vector<EffectValues::Value> values;
        // Goes by the parameters of the kind, not by the stored ones: each gets a value, by
        // default if none is stored. Whatever readValue leaves of an entry goes back under its
        // name and is kept as unknown.
        for (const ParameterKind& parameter : kind->parameters) {
            QVariantMap value = parameters.take(parameter.identifier).toMap();
            values.push_back(
                readValue(parameter.identifier, value, parameter.defaultValue, parameter.dataType));
            if (!value.isEmpty())
                parameters[parameter.identifier] = value;
        }
        // Only after the loop, since turning needs the complete set of values.
        if (kind->warp && m_lensOrientation != m_orientation)
            turnLens(values, m_lensOrientation, m_orientation);
        const QString selectedPreset = stored.take("SelectedPreset").toString();
        if (!parameters.isEmpty())
            stored["Parameters"] = parameters;
        return std::make_shared<EffectState>(
            EffectState{kind, EffectValues(std::move(values)), selectedPreset, stored});
    }

    // The live parameter knows its range and refuses what it can't use.
    EffectValues::Value readValue(const QString& identifier, QVariantMap& stored,
        double defaultValue = 0, std::optional<DataType> onlyWithData = {}) const
    {
        EffectValues::Value value;
        value.identifier = identifier.toStdString();
        value.value = taken(stored, "Value", defaultValue).toDouble();
        value.defaultValue = defaultValue;
        // Only looked at, not taken yet: if the data is of another type than the parameter has,
        // type and data stay in the map as unknown, and just the number is used. Without a wanted
        // type any data is taken.
        const auto dataType = DataType(stored.value("OptionalDataType").toInt());
        if (onlyWithData.value_or(dataType) != dataType)
            return value;
        value.dataType = dataType;
        value.data = stored.take("OptionalData");
        stored.remove("OptionalDataType");
        // Data that names a file by its path gets the document's copy beside it; the path itself
        // stays in the data.
        if (const QString path = pathInData(value.dataType, value.data); !path.isEmpty())
            value.file = m_parts.copyOfFile(path);
        return value;
    }

    std::vector<ValueOfLook> readValuesOfLook(const QVariantList& stored) const
    {
        std::vector<ValueOfLook> values;
        for (const QVariant& entry : stored) {
            const QVariantMap value = entry.toMap();
            const QString parameter = value["Parameter"].toString();
            // Without "Whole" the given value stands for it. It is a map of its own, so it stays
            // complete when readValue takes entries out of the given one.
            QVariantMap before = value["Before"].toMap(), given = value["Given"].toMap(),
                        whole = value.value("Whole", given).toMap();
            values.push_back({value["Effect"].toString(), readValue(parameter, before),
                readValue(parameter, given), readValue(parameter, whole)});
        }
        return values;
    }

    HWNCropDescription readCrop(const QVariantMap& stored) const
    {
        const QRectF canvas({}, QSizeF(m_parts.present->canvasSize));
        HWNCropDescription crop;
        crop.initWithDictionary(stored);
        // The size of the open canvas replaces whatever the dictionary has brought.
        crop.setImageSize(canvas.size());
        // The upright box around the turned crop, about the same centre. It tells whether a corner
        // sticks out of the canvas.
        const QSizeF box = sizeWhenTurned(crop.cropRect().size(), crop.rotation());
        const QRectF covered(
            crop.cropRect().center() - QPointF(box.width(), box.height()) / 2, box);
        // Two pixels of tolerance leave crops alone that are off by rounding: on a canvas 4000
        // wide, an unturned one that ends at 4001 stays as it is, while one that ends at 4010 is
        // moved or shrunk below.
        if (covered.isEmpty() || canvas.adjusted(-2, -2, 2, 2).contains(covered))
            return crop;
        PSRect rect = PSRect::rectWithCGRect(crop.cropRect(), PSAspectRatioFreeform);
        rect.setRotation(crop.rotation());
        rect.constrainByRect(canvas, {1, 1});
        QRectF inside;
        double rotation = 0;
        // Only the rectangle is taken over; the crop keeps the rotation that it has.
        rect.getCGRect(inside, rotation);
        crop.setCropRect(inside);
        return crop;
    }

    // A reference, so the parts have to outlive the reader. stateFromDictionary uses it up within
    // one expression.
    const StateParts& m_parts;
    // Of the one state that this reader reads: a second read would find its IDs taken.
    std::set<quint64> m_ids;
    int m_orientation = 1, m_lensOrientation = 1; // EXIF: of the canvas, and of Transform's values
    bool m_isTransformedAsSeen = false;
    std::optional<Failure> m_failure;
};

} // namespace

Result<PictureState::Ref> stateFromDictionary(
    const QVariantMap& dictionary, const StateParts& parts)
{
    return StateReader(parts).read(dictionary);
}

static void addFilesOfLayers(const QVariant& layers, FilesOfState& files)
{
    // Anything that isn't a list gives an empty one, which also ends the descent through the
    // sublayers.
    for (const QVariant& entry : layers.toList()) {
        const QVariantMap layer = entry.toMap();
        files.masks.insert(layer["Mask"].toMap()["File"].toString());
        files.textures.insert(layer["Texture"].toString());
        addFilesOfLayers(layer["Sublayers"].toMap()["AdjustmentLayers"], files);
    }
}

static void addNamesIn(const QVariant& value, QSet<QString>& names)
{
    // A dot is the sign of a possible file name. That lets in texts like "1.5" too, but rather one
    // name too many than a needed file missed.
    if (value.typeId() == QMetaType::QString) {
        if (value.toString().contains('.'))
            names << value.toString();
        return;
    }
    // Goes down through lists and maps to any depth. The keys of maps aren't looked at, only their
    // values.
    for (const QVariant& entry : value.toList())
        addNamesIn(entry, names);
    for (const QVariant& entry : value.toMap())
        addNamesIn(entry, names);
}

FilesOfState filesOfState(const QVariantMap& dictionary)
{
    FilesOfState files;
    QVariantMap state = dictionary;
    // Takes its key out, hence the copy.
    files.orientation = takeOrientation(state);
    addFilesOfLayers(dictionary["Layers"], files);
    // Known names are added as they are, since they count even without a dot.
    files.perhaps = files.masks + files.textures;
    addNamesIn(dictionary, files.perhaps);
    const auto leadsAway = [](const QString& name) { return !KXFileManager::isPlainName(name); };
    // Names that lead out of the folder are dropped without a failure, unlike in StateReader,
    // which refuses the state.
    for (QSet<QString>* names : {&files.masks, &files.textures, &files.perhaps})
        names->removeIf(leadsAway);
    return files;
}
