#include "processor/KXHDRImageProcessor.h"

#include "merging/ColorNoise.h"
#include "merging/mergedBracket.h"
#include "rendering/KXVqrlService.h"
#include "rendering/Run.h"
#include "resources/KXSLocalization.h"
#include "time/threads.h"

#include <QFile>

using Report = std::function<void(MergePhase)>;

namespace {

struct Load {
    KXHDRSettings settings;
    bool isForExport;
    Report report;
    std::stop_token stop{};
};

}

std::function<void(MergePhase)> KXHDRImageProcessor::makeReporter()
{
    m_newestLoad = std::make_shared<int>();
    return [this, load = std::weak_ptr<int>(m_newestLoad)](MergePhase phase) {
        performMainThreadBlock([this, load, phase] {
            if (load.expired())
                return;
            if (phase == MergePhase::Comparing)
                setLoadedImageState(LoadState::Developing);
            if (const auto report = m_phaseCallback)
                report(unsigned(phase));
        });
    };
}

// What the first look at a tone-mapped picture needs, so that the main thread needn't wait for it.
static void prepareRendering(const Source::Ref& source, const Load& load)
{
    if (load.isForExport)
        return;
    load.report(MergePhase::Structure);
    const PictureState::Ref picture = untouchedPicture(source);
    const Program program(picture, Program::Photograph);
    Run(program, sharedRenderCache(), load.stop).prepare();

    load.report(MergePhase::Colors);
    (void)render({.picture = picture, // only the cached results matter
                     .longestSide = 1024,
                     .content = Program::Photograph,
                     .stop = load.stop},
        sharedRenderCache());
    load.report(MergePhase::Finishing);
}

static Result<LoadedPicture> openPhotograph(const QString& path, int firstSide, const Load& load)
{
    const KXHDRSettings& settings = load.settings;
    load.report(MergePhase::Reading);
    const auto source = Source::open(path, settings.fullOpen ? 0 : firstSide, load.stop,
        settings.singleImageToneMapping,
        settings.colorDenoise ? removeColorNoise : Source::Refinement());
    if (!source)
        return source.error();
    if (settings.singleImageToneMapping) {
        load.report(MergePhase::Merging);
        prepareRendering(*source, load);
    }
    return LoadedPicture{*source, {}};
}

static Result<LoadedPicture> openBracket(const QStringList& paths, const Load& load)
{
    auto merged = mergedBracket(paths, load.settings, load.report, load.stop);
    if (!merged)
        return merged.error();
    const Source::Ref source = Source::fromFile(std::move(merged->picture));
    prepareRendering(source, load);
    if (load.stop.stop_requested())
        return Failure{renderWasCancelled};
    return LoadedPicture{source, merged->stops};
}

KXImageProcessor::Loader KXHDRImageProcessor::makeLoader()
{
    return [load = Load{m_hdrSettings ? *m_hdrSettings : KXHDRSettings(), isForExport(),
                makeReporter()}](const QStringList& paths, bool isFast,
               std::stop_token stop) -> Result<LoadedPicture> {
        if (paths.isEmpty())
            return Failure{localized("There is no picture to open.")};
        Load running = load;
        running.stop = stop;
        running.report(MergePhase::Preparing);
        const QString& path = paths.front();
        return paths.size() == 1 ? openPhotograph(path, firstSide(path, isFast), running)
                                 : openBracket(paths, running);
    };
}
