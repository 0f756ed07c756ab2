#include "editors/EffectFile.h"

#include "document/KXLyrValidateURLs.h"
#include "effects/CameraProfile.h"
#include "effects/KXLUTMappingEffect.h"
#include "history/KXHistoryManager.h"
#include "time/threads.h"

#include <QFileInfo>
#include <QPointer>

static QVariant dataFor(const QString& path, DataType type)
{
    if (type != DataType::NamedFile)
        return path;
    return QVariantMap{{KXParameterOptionalDataPathKey, path},
        {KXParameterOptionalDataOrigFileNameKey, QFileInfo(path).completeBaseName()}};
}

namespace {

// A file that was looked at and copied.
struct KeptFile {
    std::optional<KXAlert> problem{}; // why it can't be used
    LookupTable table{};
};

}

// Any thread.
static KeptFile keep(
    const QString& path, DataType type, const std::shared_ptr<KXHistoryManager>& history)
{
    const QUrl url = QUrl::fromLocalFile(path);
    const KeptFile unreadable{KXLyrValidateURLs::alertFileCouldNotBeOpened(url)};
    KeptFile file;
    const bool isCameraProfile = path.endsWith(".dcp", Qt::CaseInsensitive);
    if (isCameraProfile && !CameraProfile::read(path))
        return unreadable;
    if (type == DataType::NamedFile && !isCameraProfile && !(file.table = readLookupTable(path)))
        return unreadable;
    if (type == DataType::Texture)
        file.problem = KXLyrValidateURLs::problemWithURLsToEdit({url});
    if (file.problem || !history)
        return file;
    const QString copy = history->updateCacheTextureWithPath(path);
    if (copy.isEmpty())
        return unreadable;
    if (file.table)
        shareWithCopy(file.table, copy);
    return file;
}

void EffectFile::use(const QString& path, const Parameter& parameter, const QString& stepName,
    QWidget* window, std::function<void()> whenUsed)
{
    const auto effect = parameter ? parameter->parent() : nullptr;
    if (!effect)
        return;
    const DataType type = parameter->dataType();
    const auto history = effect->historyManager();
    const auto give = [=](const QVariant& data) {
        if (history && parameter->path() != path)
            history->registerHistoryWithActionName(stepName);
        parameter->setOptionalData(data, data.isValid() ? type : DataType::None);
        if (whenUsed)
            whenUsed();
    };
    if (path.isEmpty()) {
        cancel();
        return give({});
    }
    performBackgroundBlock([=] { return keep(path, type, history); },
        m_guard([=, this, wish = ++m_wish, window = QPointer(window)](const KeptFile& file) {
            if (wish != m_wish)
                return;
            if (file.problem) {
                if (window)
                    KXDialogs::shared().alert(*file.problem, window, [](const KXAlertAnswer&) {});
                return;
            }
            m_table = file.table;
            give(dataFor(path, type));
        }));
}

void EffectFile::remove(const Parameter& parameter)
{
    cancel();
    if (parameter)
        parameter->setOptionalData({}, DataType::None);
}
