// Documents, and packs of looks.

#include "KXScriptedDialogs.h"
#include "Trial.h"
#include "document/DocumentPackage.h"
#include "document/KXLyrDocument.h"
#include "files/KXFileWrapper.h"
#include "files/KXZipArchiveHelper.h"
#include "files/urls.h"
#include "layers/KXIPEffectsProvider.h"
#include "layers/KXMask.h"
#include "lyr2017Look.h"
#include "processor/KXPresetHelpers.h"
#include "time/KXTestClock.h"

#include <QApplication>
#include <QDir>
#include <QTemporaryDir>

using Document = std::shared_ptr<KXLyrDocument>;

static void serveUntil(const std::function<bool()>& isDone)
{
    KXTestClock clock; // nobody waits for delayed calls
    while (!isDone()) {
        clock.advance(0.05);
        QCoreApplication::processEvents(QEventLoop::AllEvents, 5);
    }
}

static bool load(const Document& document)
{
    KXScriptedDialogs::install().alertAnswers.resize(100); // whatever it tells its user
    std::optional<LoadEnd> end;
    document->load([&](LoadEnd how, const KXAlert&) { end = how; });
    serveUntil([&] { return end.has_value(); });
    return end == LoadEnd::Loaded;
}

static void save(KXDocument& document, const QString& path)
{
    document.needSaveFullHistory = true;
    std::optional<Result<>> saved;
    document.saveToURL(urlOfPath(path), true, [&](const Result<>& written) { saved = written; });
    serveUntil([&] { return saved.has_value(); });
    if (!*saved)
        qFatal("it can't be saved: %s", qUtf8Printable(saved->error().text));
}

// ---- samples

static QString photograph(const QDir& folder, int light)
{
    QImage picture(96, 64, QImage::Format_RGB32);
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            picture.setPixel(x, y, qRgb(std::min(x * light, 255), std::min(y * light, 255), x ^ y));
    const QString path = folder.filePath(QString("%1.png").arg(light));
    picture.save(path);
    return path;
}

static Document opened(const QStringList& photographs)
{
    const auto document = std::make_shared<KXLyrDocument>();
    document->setPhotographs(URLsArray(photographs), KXHDRSettings::defaultSettings());
    if (!load(document))
        qFatal("a sound picture can't be opened");
    return document;
}

static void setValues(KXLayer& layer, const QString& texture)
{
    for (const auto& effect : layer.effects())
        for (const auto& parameter : effect->parameters()) {
            parameter->setValue(0.3 * parameter->minValue() + 0.7 * parameter->maxValue());
            if (parameter->dataType() == DataType::Texture)
                parameter->setOptionalData(texture, DataType::Texture);
        }
    for (const KXLayer::Ref& step : layer.subLayers())
        setValues(*step, texture);
}

// Every fifth kind, and a painted mask.
static void addFilters(const KXLayer::Ref& layer, size_t first, const QString& texture)
{
    layer->historyManager()->startTemporaryHistoryMode(); // all in one step
    for (size_t i = first; i < filterKinds().size(); i += 5) {
        const FilterKind& kind = filterKinds()[i];
        if (kind.categories.isEmpty() || kind.isDevelopment)
            continue;
        const auto filter
            = KXIPEffectsProvider::sharedEffectsProvider()->makeAdjustmentLayerWithIdentifier(
                kind.identifier, layer);
        layer->addLayer(filter);
        setValues(*filter, texture);
    }
    layer->createMask();
    layer->mask()->beginStrokeUpdatePreview(false);
    layer->mask()->updateAtRelativePoint({0.4, 0.5}, 0.3, 80, 50);
    layer->mask()->endStroke();
    layer->historyManager()->applyTemporaryHistory();
}

static void writeDocuments(const QString& folder)
{
    const QTemporaryDir photographs;
    const QDir place = photographs.path();
    const QString one = photograph(place, 4);
    const QStringList exposures{photograph(place, 2), one, photograph(place, 9)};
    for (size_t first = 0; first < 5; ++first) {
        const Document document = opened(first == 0 ? exposures : QStringList{one});
        KXImageProcessor& processor = *document->imageProcessor();
        addFilters(processor.createLayer(), first, one);
        auto crop = HWNCropDescription::descriptionForImageSize(processor.canvasSize());
        crop.setCropRect({10, 8, 40, 30});
        crop.setRotation(0.2);
        processor.setCropDescription(crop);
        processor.rotateFlip(Turn::Left);
        save(*document, folder + QString("/%1.lyh").arg(first));
        document->close();
    }
}

static void writePacks(const QString& folder)
{
    const QTemporaryDir photographs;
    const Document document = opened({photograph(photographs.path(), 4)});
    const QByteArray old
        = lyr2017Look({{"VQRLToneEffect", QVariantMap{{"Exposure", lyr2017Parameter(20)}}},
            {"VQRLCurveEffect",
                QVariantMap{{"KXToneCurveCell_ToneCurve",
                    lyr2017Curves({{{0, 0}, {0.4, 0.6}, {1, 1}}})}}}});
    for (size_t first = 0; first < 5; ++first) {
        const QString pack = folder + QString("/%1.lyrpack").arg(first);
        QDir().mkdir(pack);
        const auto layer = document->imageProcessor()->createLayer();
        addFilters(layer, first, document->sourcePaths().first());
        const bool isWritten = writeLook({{}, 0.8, layer->serialize()}, pack + "/look.lyrpreset")
            && KXFileWrapper::regularFile(old).writeToPath(pack + "/old.klp")
            && KXPropertyList::write(
                QVariantMap{{"GroupName", "Mine"}}, pack + "/PresetsInfo.plist")
            && KXZipArchiveHelper::zipDocumentAtURL(urlOfPath(pack));
        if (!isWritten)
            qFatal("a pack can't be written");
    }
    document->close();
}

// ---- opening

static void render(KXImageProcessor& processor)
{
    bool isDone = false;
    processor.render({.longestSide = 32}, [&](const RenderAnswer&) { isDone = true; });
    serveUntil([&] { return isDone; });
}

// One value more, one step back, and to the first step.
static void edit(const Document& document)
{
    KXImageProcessor& processor = *document->imageProcessor();
    render(processor);
    for (const KXLayer::Ref& filter : processor.activeLayer()->subLayers())
        for (const auto& effect : filter->effects())
            if (!effect->parameters().empty())
                effect->parameters().front()->setValue(20);
    render(processor);
    document->historyManager()->undo();
    document->historyManager()->setCurrentLevelOfHistory(0);
    render(processor);
    document->historyManager()->redo();
}

static Document openedDocument(const QString& path)
{
    const Result<DocumentPackage> package = DocumentPackage::read(path);
    if (!package)
        return {};
    const auto document = std::make_shared<KXLyrDocument>();
    std::optional<Result<>> read;
    document->readFromPackage(*package, {}, [&](const Result<>& result) { read = result; });
    serveUntil([&] { return read.has_value(); });
    document->setFileURL(urlOfPath(path), package->version);
    return *read && load(document) ? document : nullptr;
}

static bool openDocument(const QString& damaged, const QString&)
{
    const Document document = openedDocument(damaged);
    if (!document)
        return false;
    edit(document);
    save(*document, damaged);
    document->close();
    const Document again = openedDocument(damaged);
    if (!again)
        qFatal("what was saved can't be opened");
    render(*again->imageProcessor());
    again->close();
    return true;
}

static bool openPack(const QString& damaged, const QString&)
{
    static const QTemporaryDir photographs;
    static const Document document = opened({photograph(photographs.path(), 4)});
    if (!KXPresetService::addPresetPackWithContentOfURL(urlOfPath(damaged)))
        return false;
    const auto group = KXPresetService::loadGroups().front(); // the newest
    for (const auto& look : group->loadPresets()) {
        KXPresetHelpers::installLayersCreatedWithPreset(look, document->imageProcessor());
        edit(document);
    }
    (void)KXPresetService::deleteGroup(group);
    return true;
}

const Trial documents{"documents", writeDocuments, openDocument};
const Trial packs{"packs", writePacks, openPack};
