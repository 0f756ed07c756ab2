#include "processor/KXImageProcessor.h"

#include "effects/LensProfile.h"
#include "picturefiles/FileFormat.h"
#include "pictures/PictureMemory.h"
#include "resources/KXSLocalization.h"
#include "time/KXDelayedCall.h"

#include <QFileInfo>

#include <thread>

struct KXImageProcessor::Opened {
    Result<LoadedPicture> loaded = Failure{renderWasCancelled};
    std::shared_ptr<KXExifInfo> exifInfo;
    Image original; // rendered here, as the main thread would have to wait
};

// To read a JPEG file takes nearly as long for a reduced picture.
int KXImageProcessor::firstSide(const QString& path, bool isFast)
{
    const FileFormat* format = FileFormat::ofFile(path);
    const bool isJpeg = format && format->decode == decodeJpeg;
    return isFast && !isJpeg ? 1400 : 0;
}

void KXImageProcessor::setLoadedImageState(LoadState state)
{
    if (state == m_loadedImageState)
        return;
    m_loadedImageState = state;
    post(kKXImageProcessorLoadStateDidChangeNotification);
    if (isLoaded())
        postStateChange(kKXImageProcessorLoadStateDidChangeNotification);
}

void KXImageProcessor::loadImageFromURLs(const QList<QUrl>& urls, bool useFastRaw,
    std::function<void(Image original, Image thumbnail)> completion)
{
    m_loadStop.request_stop();
    m_loadStop = std::stop_source();
    m_isInvalid = false;
    const quint64 load = ++m_load;
    setLoadedImageState(LoadState::Reading);

    QStringList paths;
    for (const QUrl& url : urls)
        paths.append(pathToRead(url.toLocalFile()));
    const QString path = paths.value((paths.size() - 1) / 2); // the middle file stands for all
    const auto opened = std::make_shared<Opened>();
    const auto prepareHistory = m_historyManager ? m_historyManager->preparationOfRestore()
                                                 : std::function<void(QSize)>([](QSize) {});
    auto operation = std::make_shared<KXOperation>("load",
        [=, this, isForExport = m_isForExport, loader = makeLoader(),
            stop = m_loadStop.get_token()](KXOperation&) {
            try {
                LensProfile::loadDatabase(); // while the files are read
                opened->loaded = loader(paths, useFastRaw, stop);
                if (!opened->loaded)
                    return;
                const PictureInfo& info = opened->loaded->source->info();
                opened->exifInfo = std::make_shared<KXExifInfo>(info, path);
                opened->exifInfo->lcpAvailable = [info] { return hasLensProfile(info); };
                if (stop.stop_requested())
                    return;
                prepareHistory(info.size);
                if (!isForExport)
                    opened->original
                        = smallOriginal(untouchedPicture(opened->loaded->source), false);
            } catch (const std::exception& error) {
                opened->loaded = failureFrom(error);
            }
        });
    operation->completionBlock
        = m_guard([=, this](KXOperation&) { finishLoad(*opened, path, load, completion); });
    m_loads.addOperation(std::move(operation));
}

QString KXImageProcessor::pathToRead(const QString& path) const
{
    return m_historyManager ? m_historyManager->readablePathForPath(path) : path;
}

KXImageProcessor::Loader KXImageProcessor::makeLoader()
{
    return
        [](const QStringList& paths, bool isFast, std::stop_token stop) -> Result<LoadedPicture> {
            if (paths.isEmpty())
                return Failure{localized("There is no picture to open.")};
            const auto source = Source::open(paths.front(), firstSide(paths.front(), isFast), stop);
            if (!source)
                return source.error();
            return LoadedPicture{*source, {}};
        };
}

void KXImageProcessor::cancelImageReader()
{
    if (m_loadedImageState != LoadState::Reading && m_loadedImageState != LoadState::Developing)
        return;
    m_isInvalid = true;
    m_loadStop.request_stop();
}

void KXImageProcessor::finishLoad(const Opened& opened, const QString& path, quint64 load,
    std::function<void(Image original, Image thumbnail)> completion)
{
    const Result<LoadedPicture>& loaded = opened.loaded;
    if (load != m_load)
        return completion(nullptr, nullptr);
    if (m_isInvalid || !loaded) {
        m_loadFailure = m_isInvalid ? QString(renderWasCancelled) : loaded.error().text;
        setLoadedImageState(LoadState::Nothing);
        return completion(nullptr, nullptr);
    }

    m_loadFailure.clear();
    const Source::Ref source = loaded->source;
    const PictureInfo& info = source->info();
    m_path = path;
    m_exposures = loaded->exposures;
    m_exifInfo = opened.exifInfo;
    m_canvasSize = info.size;
    m_orientation = info.orientation;
    m_crop.reset();
    m_unknown.clear();
    m_originals.forget();
    m_originals.whole = opened.original;
    const Layer layer = makeLayer(QFileInfo(path).completeBaseName(), source);
    layer->setOwner(this);
    m_layers = {layer};
    m_photograph = layer->snapshot();
    m_layerCount = 1;
    m_activeLayer = layer;
    m_editedLayer = nullptr;
    m_state = nullptr;
    setLoadedImageState(source->isComplete() ? LoadState::Final : LoadState::Usable);
    post(kKXImageProcessorIninitialLayerUpdated);
    post(kKXImageProcessorActiveLayerDidChange);
    post(kKXImageProcessorLayersListDidChange);
    post(kKXImageProcessorImageOrientationDidChange);
    if (!m_historyManager || m_historyManager->levelOfHistoryNeededToApply() == KXNotFound)
        post(kKXImageProcessorInitializedByDefaultState);

    post(kKXImageProcessorImageDidLoad);
    post(kKXImageProcessorDidUpdate);
    awaitFullPicture(source, load);
    completion(opened.original, opened.original); // no filter yet: both look the same
}

void KXImageProcessor::awaitFullPicture(const Source::Ref& source, quint64 load)
{
    if (source->isComplete())
        return;
    const auto end = std::make_shared<Result<>>();
    const auto original = std::make_shared<Image>();
    auto operation = std::make_shared<KXOperation>("full picture",
        [=, stop = m_loadStop.get_token(), isForExport = m_isForExport](KXOperation&) {
            *end = source->waitUntilComplete(stop);
            if (!isForExport) // here, else the window would wait for it
                *original = smallOriginal(untouchedPicture(source), false);
        });
    operation->completionBlock = m_guard([=, this](KXOperation&) {
        if (load != m_load)
            return;
        if (!*end)
            m_loadFailure = end->error().text;
        m_originals.forget();
        m_originals.whole = *original;
        setLoadedImageState(LoadState::Final);
        post(KXImageProcessorDidEndProcessingNotification);
    });
    m_loads.addOperation(std::move(operation));
}
