#include "effects/EffectFile.h"

#include "document/KXLyrValidateURLs.h"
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

// What is wrong with the file; nothing when it can be used and is kept. Any thread.
static std::optional<KXAlert> problemWith(
    const QString& path, DataType type, const std::shared_ptr<KXHistoryManager>& history)
{
    const QUrl url = QUrl::fromLocalFile(path);
    if (type == DataType::NamedFile && !holdsLookupTable(path))
        return KXLyrValidateURLs::alertFileCouldNotBeOpened(url);
    if (type == DataType::Texture)
        if (const auto problem = KXLyrValidateURLs::problemWithURLsToEdit({url}))
            return problem;
    if (history && history->updateCacheTextureWithPath(path).isEmpty())
        return KXLyrValidateURLs::alertFileCouldNotBeOpened(url);
    return {};
}

void EffectFile::use(const QString& path, const Parameter& parameter, const QString& stepName,
    QWidget* window, std::function<void()> whenUsed)
{
    const auto effect = parameter ? parameter->parent() : nullptr;
    if (!effect)
        return;
    const DataType type = parameter->dataType();
    const auto history = effect->historyManager();
    performBackgroundBlock([=] { return problemWith(path, type, history); },
        m_guard([=, this, wish = ++m_wish, window = QPointer(window)](
                    const std::optional<KXAlert>& problem) {
            if (wish != m_wish)
                return;
            if (problem) {
                if (window)
                    KXDialogs::shared().alert(*problem, window, [](const KXAlertAnswer&) {});
                return;
            }
            if (history)
                history->registerHistoryWithActionName(stepName);
            parameter->setOptionalData(dataFor(path, type), type);
            if (whenUsed)
                whenUsed();
        }));
}

void EffectFile::remove(const Parameter& parameter)
{
    if (parameter)
        parameter->setOptionalData({}, DataType::None);
}
