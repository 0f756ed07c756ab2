#include "opening/importLooks.h"

#include "document/KXLyrValidateURLs.h"
#include "looks/KXPresetConstants.h"
#include "looks/KXPresetService.h"
#include "presets/presetPacks.h"
#include "time/threads.h"

#include <QPointer>
#include <QWidget>

static bool hasExtension(const QUrl& url, const QString& extension)
{
    return url.fileName().endsWith('.' + extension, Qt::CaseInsensitive);
}

static bool isPack(const QUrl& url)
{
    return hasExtension(url, KXPresetConstants::presetPackFileExtension());
}

static bool isLook(const QUrl& url)
{
    return hasExtension(url, KXPresetConstants::presetFileExtension());
}

bool isLookFile(const QUrl& url) { return isPack(url) || isLook(url); }

// Answers with one that can't be read, or with none.
static QUrl importAll(const QList<QUrl>& urls)
{
    QUrl damaged;
    for (const QUrl& url : urls) {
        if (isLook(url) && !KXPresetService::importPresetWithPath(url.toLocalFile()))
            damaged = url;
    }
    return damaged;
}

void importLooks(const QList<QUrl>& urls, QWidget* window)
{
    if (isPack(urls.front()))
        return processPresetPackWithURL(urls.front(), window);
    performBackgroundBlock([=] { return importAll(urls); },
        [window = QPointer(window)](const QUrl& damaged) {
            if (!damaged.isEmpty())
                KXDialogs::shared().alert(KXLyrValidateURLs::alertFileCouldNotBeOpened(damaged),
                    window, [](KXAlertAnswer) {});
        });
}
