// Documents, looks and packs of looks.

#include "DamagedKind.h"
#include "document/DocumentPackage.h"
#include "document/KXLyrDocument.h"
#include "falseLists.h"
#include "files/KXFileManager.h"
#include "files/KXFileWrapper.h"
#include "files/KXZipArchiveHelper.h"
#include "files/urls.h"
#include "layers/KXIPEffectsProvider.h"
#include "layers/KXMask.h"
#include "lyr2017Look.h"
#include "merging/KXHDRSettings.h"
#include "processor/KXPresetHelpers.h"
#include "time/KXTestClock.h"

#include <QApplication>
#include <QDir>
#include <QTemporaryDir>

using Document = std::shared_ptr<KXLyrDocument>;

namespace {

// Nobody looks at what the document tells its user.
class SilentDialogs : public KXDialogs {
public:
    void alert(const KXAlert&, QWidget*, std::function<void(KXAlertAnswer)> completion) override
    {
        callLater(0, [=] { completion({.button = 0}); });
    }
    void filePanel(
        std::shared_ptr<KXFilePanel>, QWidget*, std::function<void(bool)> completion) override
    {
        callLater(0, [=] { completion(false); });
    }
    std::shared_ptr<void> colorPanel(QColor, QWidget*, std::function<void(QColor)>) override
    {
        return nullptr;
    }
    void beep() override { }
};

}

static void serveUntil(const std::function<bool()>& isDone)
{
    KXTestClock clock; // nobody waits for delayed calls
    while (!isDone()) {
        clock.advance(0.05);
        QCoreApplication::processEvents(QEventLoop::AllEvents, 5);
    }
}

// ---- samples

static QString photograph(const QString& folder, const QString& name, int light)
{
    QImage picture(96, 64, QImage::Format_RGB32);
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            picture.setPixel(x, y, qRgb(std::min(x * light, 255), std::min(y * light, 255), x ^ y));
    picture.save(folder + '/' + name);
    return folder + '/' + name;
}

static bool load(const Document& document)
{
    KXDialogs::setShared(std::make_unique<SilentDialogs>());
    std::optional<LoadEnd> end;
    document->load([&](LoadEnd how, const KXAlert&) { end = how; });
    serveUntil([&] { return end.has_value(); });
    return end == LoadEnd::Loaded;
}

static Document opened(const QStringList& photographs)
{
    const auto document = std::make_shared<KXLyrDocument>();
    document->setPhotographs(URLsArray(photographs), KXHDRSettings::defaultSettings());
    if (!load(document))
        qFatal("a sound picture can't be opened");
    return document;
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

static void setValues(KXLayer& layer, const QString& texture)
{
    layer.setEnabled(true);
    for (const auto& effect : layer.effects())
        for (const auto& parameter : effect->parameters()) {
            parameter->setValue(0.3 * parameter->minValue() + 0.7 * parameter->maxValue());
            if (parameter->dataType() == DataType::ToneCurve)
                parameter->setOptionalData(
                    QVariantList{0.5, 0, 0, 0.4, 0.6, 1, 1}, DataType::ToneCurve);
            else if (parameter->dataType() == DataType::Texture)
                parameter->setOptionalData(texture, DataType::Texture);
        }
    for (const KXLayer::Ref& step : layer.subLayers())
        setValues(*step, texture);
}

// Every fifth kind, each with a painted mask.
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
        filter->createMask();
        filter->mask()->beginStrokeUpdatePreview(false);
        filter->mask()->updateAtRelativePoint({0.4, 0.5}, 0.3, 80, 50);
        filter->mask()->endStroke();
    }
    layer->historyManager()->applyTemporaryHistory();
}

static void editLayers(KXImageProcessor& processor)
{
    processor.createLayer()->setAmount(0.6);
    processor.duplicateLayer(processor.activeLayer());
    auto crop = HWNCropDescription::descriptionForImageSize(processor.canvasSize());
    crop.setCropRect({10, 8, 40, 30});
    crop.setRotation(0.2);
    processor.setCropDescription(crop);
    processor.rotateFlip(Turn::Left);
}

static void writeDocuments(const QString& folder)
{
    const QTemporaryDir photographs;
    const QString one = photograph(photographs.path(), "one.png", 4);
    for (size_t first = 0; first < 5; ++first) {
        const Document document = opened({one});
        KXImageProcessor& processor = *document->imageProcessor();
        addFilters(processor.initialLayer(), first, one);
        if (first % 2)
            editLayers(processor);
        save(*document, folder + QString("/filters-%1.lyh").arg(first));
        document->close();
    }
    const Document merged = opened({photograph(photographs.path(), "dark.png", 2), one,
        photograph(photographs.path(), "bright.png", 9)});
    save(*merged, folder + "/merged.lyh");
    merged->close();
}

static void writeLooks(const QString& folder)
{
    const QString one = photograph(folder, "one.png", 4);
    const Document document = opened({one});
    QFile::remove(one);
    for (size_t first = 0; first < 5; ++first) {
        const auto layer = document->imageProcessor()->createLayer();
        addFilters(layer, first, {});
        const Look look{{}, 0.8, layer->serialize()};
        if (!writeLook(look, folder + QString("/filters-%1.lyrpreset").arg(first)))
            qFatal("a look can't be written");
    }
    document->close();
    QFile old(folder + "/old.klp");
    if (old.open(QFile::WriteOnly))
        old.write(lyr2017Look({{"VQRLToneEffect", QVariantMap{{"Exposure", lyr2017Parameter(20)}}},
            {"VQRLCurveEffect",
                QVariantMap{{"KXToneCurveCell_ToneCurve",
                    lyr2017Curves({{{0, 0}, {0.4, 0.6}, {1, 1}}})}}}}));
}

static void writePacks(const QString& folder)
{
    const QString pack = folder + "/pack.lyrpack";
    QDir().mkdir(pack);
    writeLooks(pack);
    const bool isWritten
        = KXPropertyList::write(QVariantMap{{"GroupName", "Mine"}}, pack + "/PresetsInfo.plist")
        && KXZipArchiveHelper::zipDocumentAtURL(urlOfPath(pack));
    if (!isWritten)
        qFatal("a pack can't be written");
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
    document->setFileURL(urlOfPath(path));
    return *read && load(document) ? document : nullptr;
}

static bool openDocument(const QString& damaged, const QString&)
{
    const Document document = openedDocument(damaged);
    if (!document)
        return false;
    edit(document);
    const QString again = damaged + "-again.lyh";
    save(*document, again);
    document->close();
    const Document second = openedDocument(again);
    if (!second)
        qFatal("what was saved can't be opened");
    render(*second->imageProcessor());
    second->close();
    QFile::remove(again);
    return true;
}

static const Document& pictureForLooks()
{
    static const Document document = [] {
        const QTemporaryDir folder;
        return opened({photograph(folder.path(), "one.png", 4)});
    }();
    return document;
}

static void useLooks(const KXPresets& looks)
{
    for (const auto& look : looks) {
        KXPresetHelpers::installLayersCreatedWithPreset(look, pictureForLooks()->imageProcessor());
        edit(pictureForLooks());
    }
}

static bool openLook(const QString& damaged, const QString&)
{
    const bool isAdded = KXPresetService::importPresetsWithPaths({damaged}).isEmpty();
    useLooks(KXPresetService::loadPresetsFromGroupIdentifier(userGroupIdentifier));
    (void)KXFileManager::removeIfExistsAtPath(KXPresetGroup::userFolder());
    return isAdded;
}

static bool openPack(const QString& damaged, const QString&)
{
    const auto added = KXPresetService::addPresetPackWithContentOfURL(urlOfPath(damaged));
    const auto group = KXPresetService::loadGroups().front(); // the newest
    if (!added || group->path().isEmpty())
        return false;
    useLooks(group->loadPresets());
    (void)KXPresetService::deleteGroup(group);
    return true;
}

static constexpr auto nothing = [](QByteArray&) {};

const DamagedKind damagedDocuments{
    "documents", writeDocuments, openDocument, nothing, falsifyArchive};
const DamagedKind damagedLooks{"looks", writeLooks, openLook, nothing, falsifyList};
const DamagedKind damagedPacks{"packs", writePacks, openPack, nothing, falsifyArchive};
