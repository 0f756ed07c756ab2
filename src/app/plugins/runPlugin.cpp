#include "plugins/runPlugin.h"

#include "document/KXDocument.h"
#include "document/addLayerAboveAll.h"
#include "files/KXFileManager.h"
#include "processes/runProcess.h"
#include "resources/KXSLocalization.h"
#include "retouch/exchangedPicture.h"
#include "sheets/KXProgress.h"
#include "time/threads.h"

#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <QTemporaryDir>

namespace {

// One plug-in at work. It ends with the last copy of what it waits for.
class PluginRun : public std::enable_shared_from_this<PluginRun> {
public:
    PluginRun(std::shared_ptr<KXDocument> document, const Plugin& plugin);
    void start();

private:
    enum Status { Done, Cancelled }; // with which a plug-in ends; all others are failures

    Result<> writeFiles() const;
    void launch();
    void pluginDidEnd(int status);
    void readResult();
    void addLayer(const KXLayer::Ref& layer) const;
    void end(const Result<>& result);
    void cancel();

    const std::shared_ptr<KXDocument> m_document;
    const QString m_program, m_name;
    const PictureState::Ref m_picture; // the sheet keeps it as it is
    const QByteArray m_photograph; // what the plug-in learns of it
    const QTemporaryDir m_folder{KXFileManager::temporaryDirectory() + "/plugin-XXXXXX"};
    const QString m_file = m_folder.filePath("picture.tiff");
    const QString m_description = m_folder.filePath("photograph.json");
    std::stop_source m_stop;
    std::shared_ptr<KXCancelable> m_process;
    std::shared_ptr<void> m_sheet;
};

}

static QByteArray descriptionOf(KXDocument& document)
{
    const QVariantMap exif = document.imageProperties()["{Exif}"].toMap();
    const QJsonObject description{
        {"name", document.originalImageName()}, {"exif", QJsonObject::fromVariantMap(exif)}};
    return QJsonDocument(description).toJson();
}

PluginRun::PluginRun(std::shared_ptr<KXDocument> document, const Plugin& plugin)
    : m_document(std::move(document))
    , m_program(plugin.program)
    , m_name(QString(plugin.name).remove("...")) // of those that ask for more
    , m_picture(m_document->imageProcessor()->snapshot())
    , m_photograph(descriptionOf(*m_document))
{
}

void PluginRun::start()
{
    m_sheet = KXProgress::progressHold(m_document->appState()->currentWindow,
        localized("“%1” is at work...").arg(m_name), [weak = weak_from_this()] {
            if (const auto run = weak.lock())
                run->cancel();
        });
    performBackgroundBlock([run = shared_from_this()] { return run->writeFiles(); },
        [run = shared_from_this()](
            const Result<>& written) { written ? run->launch() : run->end(written); });
}

void PluginRun::cancel()
{
    m_stop.request_stop();
    if (m_process)
        m_process->cancel();
}

Result<> PluginRun::writeFiles() const
{
    if (const auto written = writeFinishedPicture(m_picture, m_file, m_stop.get_token()); !written)
        return written;
    QFile file(m_description);
    if (!file.open(QFile::WriteOnly) || file.write(m_photograph) != m_photograph.size())
        return Failure{file.errorString()};
    return {};
}

void PluginRun::launch()
{
    if (m_stop.stop_requested())
        return end({});
    m_process = runProcess(m_program, {m_file, m_description},
        [run = shared_from_this()](int status) { run->pluginDidEnd(status); });
}

void PluginRun::pluginDidEnd(int status)
{
    if (status == Done)
        readResult();
    else if (status == Cancelled)
        end({});
    else if (status < 0)
        end(Failure{localized("The plugin could not be started, or it has crashed.")});
    else
        end(Failure{localized("The plugin has ended with the error %1.").arg(status)});
}

void PluginRun::readResult()
{
    KXProgress::setTitle("Adding New Image Layer...", m_document->appState()->currentWindow);
    const QString texture = m_document->pictureHistory()->newTexturePathWithExtension("tif");
    performBackgroundBlock(
        [run = shared_from_this(), texture] {
            return layerWithChangedPicture(
                run->m_file, *run->m_picture, texture, run->m_stop.get_token());
        },
        [run = shared_from_this(), texture](const Result<KXLayer::Ref>& layer) {
            if (run->m_stop.stop_requested())
                QFile::remove(texture);
            else if (layer)
                run->addLayer(*layer);
            run->end(layer ? Result<>() : layer.error());
        });
}

// Equal but for what becomes of whole pixels.
static bool hasShape(QSizeF size, QSizeF other)
{
    return std::abs(size.width() * other.height() / size.height() - other.width()) <= 1;
}

// Also where the picture is cropped: the plug-in had all of it.
static QTransform coveringTransform(QSizeF size, QSizeF canvas)
{
    const double scale = std::max(canvas.width() / size.width(), canvas.height() / size.height());
    return QTransform::fromTranslate(-size.width() / 2, -size.height() / 2)
        * QTransform::fromScale(scale, scale)
        * QTransform::fromTranslate(canvas.width() / 2, canvas.height() / 2);
}

void PluginRun::addLayer(const KXLayer::Ref& layer) const
{
    const QSizeF size = layer->imageSize(), canvas = m_picture->canvasSize;
    if (!hasShape(size, canvas))
        layer->setAffineTransform(coveringTransform(size, canvas));
    const QString name = localized("%1 layer").arg(m_name);
    addLayerAboveAll(*m_document, layer, "New Image Layer: " + name, name);
}

void PluginRun::end(const Result<>& result)
{
    m_sheet = nullptr;
    if (result || m_stop.stop_requested())
        return;
    const QString title = localized("“%1” could not change the picture.").arg(m_name);
    KXDialogs::shared().alert(
        {title, result.error().text}, m_document->appState()->currentWindow, [](KXAlertAnswer) {});
}

void runPlugin(const std::shared_ptr<KXDocument>& document, const Plugin& plugin)
{
    document->applyChangesBeforeAction([=](bool isInHandMode) {
        if (!isInHandMode || !document->documentLoaded())
            return;
        document->imageProcessor()->finishDrawing();
        std::make_shared<PluginRun>(document, plugin)->start();
    });
}
