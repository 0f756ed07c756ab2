#include "processor/KXHDRImageProcessor.h"

#include "merging/ColorNoise.h"
#include "merging/mergedBracket.h"
#include "rendering/KXVqrlService.h"
#include "rendering/Run.h"
#include "resources/KXSLocalization.h"
#include "time/threads.h"

#include <QFile>

using Report = std::function<void(MergePhase)>;

std::function<void(MergePhase)> KXHDRImageProcessor::makeReporter()
{
    m_newestLoad = std::make_shared<int>();
    return [this, load = std::weak_ptr<int>(m_newestLoad)](MergePhase phase) {
        performMainThreadBlock([this, load, phase] {
            if (load.expired())
                return;
            if (phase == MergePhase::Comparing)
                setLoadedImageState(2);
            if (const auto report = m_phaseCallback)
                report(unsigned(phase));
        });
    };
}

// What the first look at a tone-mapped picture needs, so that the main thread needn't wait for it.
static void prepareRendering(const Source::Ref& source, const Report& report, std::stop_token stop)
{
    report(MergePhase::Structure);
    const PictureState::Ref picture = untouchedPicture(source);
    const Program program(picture, Program::Photograph);
    Run(program, sharedRenderCache(), stop).prepare();

    report(MergePhase::Colors);
    (void)render({.picture = picture, // only the cached results matter
                     .longestSide = 1024,
                     .content = Program::Photograph,
                     .stop = stop},
        sharedRenderCache());
    report(MergePhase::Finishing);
}

static Result<LoadedPicture> openPhotograph(const QString& path, const KXHDRSettings& settings,
    int firstSide, const Report& report, std::stop_token stop)
{
    report(MergePhase::Reading);
    const auto source = Source::open(path, settings.fullOpen ? 0 : firstSide, stop,
        settings.singleImageToneMapping,
        settings.colorDenoise ? removeColorNoise : Source::Refinement());
    if (!source)
        return source.error();
    if (settings.singleImageToneMapping) {
        report(MergePhase::Merging);
        prepareRendering(*source, report, stop);
    }
    return LoadedPicture{*source, {}, {}};
}

static Result<LoadedPicture> openBracket(const QStringList& paths, const KXHDRSettings& settings,
    const Report& report, std::stop_token stop)
{
    auto merged = mergedBracket(paths, settings, report, stop);
    if (!merged)
        return merged.error();
    const Source::Ref source = Source::fromFile(std::move(merged->picture));
    prepareRendering(source, report, stop);
    if (stop.stop_requested())
        return Failure{renderWasCancelled};
    return LoadedPicture{source, Source::fromFile(std::move(merged->middle)), merged->stops};
}

KXImageProcessor::Loader KXHDRImageProcessor::makeLoader()
{
    return
        [settings = m_hdrSettings ? *m_hdrSettings : KXHDRSettings(), report = makeReporter()](
            const QStringList& paths, bool isFast, std::stop_token stop) -> Result<LoadedPicture> {
            if (paths.isEmpty())
                return Failure{localized("There is no picture to open.")};
            report(MergePhase::Preparing);
            return paths.size() == 1
                ? openPhotograph(paths.front(), settings, firstSide(isFast), report, stop)
                : openBracket(paths, settings, report, stop);
        };
}
