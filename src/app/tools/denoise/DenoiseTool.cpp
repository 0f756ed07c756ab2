#include "tools/denoise/DenoiseTool.h"

#include "commands/toolCommands.h"
#include "retouch/resultLayer.h"
#include "tables/ToolKind.h"
#include "tools/denoise/KXDenoiseModeViewController.h"
#include "tools/denoise/KXDenoiseSettings.h"
#include "tools/touchControls.h"

DenoiseTool::DenoiseTool(const Canvas& canvas)
    : m_canvas(canvas)
    , m_settings(*canvas.document->appState()->settings<KXDenoiseSettings>())
    , m_work(canvas.document)
{
    m_observers.add(kKXForceShowSubbar, canvas.document->appState(), [this] {
        if (!m_steps) // the result had been kept already
            begin();
    });
    begin();
}

DenoiseTool::~DenoiseTool()
{
    m_steps.reset();
    const auto state = m_canvas.document->appState();
    state->setCompareEnabled(false);
    state->setWorkingProcessor(m_canvas.document->imageProcessor());
}

void DenoiseTool::begin()
{
    m_work.beginWithCopy([this](const auto& copy) { usePicture(copy); });
}

void DenoiseTool::usePicture(const KXImageProcessor::Processor& picture)
{
    m_picture = picture;
    m_settings.begin(*picture);
    const auto& exif = *m_canvas.document->imageProcessor()->exifInfo();
    if (const auto* preset
        = strengthPresetForISO(m_settings.presets, exif.isoSpeed, exif.isAppleCamera))
        m_settings.applyStrengthPreset(*preset);
    m_steps.emplace(m_canvas.document, picture, "Denoise mode entered");

    const auto state = m_canvas.document->appState();
    state->setWorkingProcessor(picture);
    state->setCompareEnabled(false); // the hand may have left it on, unseen
    state->setCompareEnabled(true);
    state->zoomWithType(ZoomType::DoubleSize);
}

void DenoiseTool::finish(bool apply)
{
    if (!apply || !m_steps || !m_settings.changesPicture())
        return;
    const auto clean = [picture = m_picture->snapshot(),
                           path = m_picture->historyManager()->newTexturePathWithExtension("tif")](
                           std::stop_token stop) -> Result<KXLayer::Ref> {
        Result<PictureFile> file = finishedPicture(picture, stop);
        return file ? layerWithPicture(std::move(*file), path) : file.error();
    };
    m_work.beginLayer("Denoising...", clean, [this](const KXLayer::Ref& layer) {
        m_work.endWithResult(layer, m_steps, "Denoise: Apply", "Denoise Layer");
    });
}

static std::vector<TouchItem> touchItems()
{
    const auto settingsOf = [](KXDocument& document) -> KXDenoiseSettings& {
        return *document.appState()->settings<KXDenoiseSettings>();
    };
    std::vector<TouchItem> items;
    for (const KXDenoisePreset& preset : strengthPresets()) {
        const size_t index = items.size();
        items.push_back(touch::button(
            preset.name, "",
            [=](KXDocument& document) {
                KXDenoiseSettings& settings = settingsOf(document);
                settings.applyStrengthPreset(settings.presets[index]);
            },
            [=](KXDocument& document) {
                const KXDenoiseSettings& settings = settingsOf(document);
                return settings.strength() == &settings.presets[index];
            }));
    }
    items.insert(items.end(), {touch::gap(), touch::done()});
    return items;
}

static const bool registered = registerTool({
    .mode = KXModeDenoise,
    .command = {COMMAND(KXUIIdSelectDenoise), .title = "Denoise", .keys = {control('d')},
        .isPossible = canKeepResult},
    .picture = "denoise_icon",
    .canvasTool = [](const Canvas& canvas) { return std::make_unique<DenoiseTool>(canvas); },
    .strip = [] { return std::make_shared<KXDenoiseModeViewController>(); },
    .touchItems = touchItems,
    .onEscape = [](KXDocument&) {}, // rendering the result takes too long for a slip
    .onReset = takeAllStepsBack,
});
