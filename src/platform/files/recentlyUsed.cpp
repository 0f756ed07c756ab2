#include "files/recentlyUsed.h"

#include "resources/application.h"
#include "time/threads.h"

#include <QMimeDatabase>
#include <QStandardPaths>
#include <QUrl>

#include <mutex>

#include <glib.h>

namespace {

struct Freeing {
    void operator()(GBookmarkFile* list) const { g_bookmark_file_free(list); }
};

}

// Makes a missing list. One that can't be read stays as it is: other programs use it, too.
static void changeList(const std::function<void(GBookmarkFile*)>& change)
{
    static std::mutex lock;
    const std::lock_guard guard(lock);
    const QString path = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation)
        + "/recently-used.xbel";
    const QByteArray name = QFile::encodeName(path);
    const std::unique_ptr<GBookmarkFile, Freeing> list(g_bookmark_file_new());
    if (QFile::exists(path) && !g_bookmark_file_load_from_file(list.get(), name, nullptr))
        return;
    change(list.get());
    g_bookmark_file_to_file(list.get(), name, nullptr);
}

static QByteArray address(const QString& path) { return QUrl::fromLocalFile(path).toEncoded(); }

void addToRecentlyUsed(const QString& path)
{
    const auto add = [=](GBookmarkFile* list) {
        const QByteArray type = QMimeDatabase().mimeTypeForFile(path).name().toUtf8();
        g_bookmark_file_set_mime_type(list, address(path), type);
        g_bookmark_file_add_application(
            list, address(path), applicationName().toUtf8(), "lyrafen %u");
    };
    performBackgroundBlock([=] { changeList(add); }, [] {});
}

void removeFromRecentlyUsed(const QStringList& paths)
{
    const auto remove = [=](GBookmarkFile* list) {
        for (const QString& path : paths) {
            const QByteArray file = address(path);
            g_bookmark_file_remove_application(list, file, applicationName().toUtf8(), nullptr);
            gsize others = 0;
            g_strfreev(g_bookmark_file_get_applications(list, file, &others, nullptr));
            if (others == 0)
                g_bookmark_file_remove_item(list, file, nullptr);
        }
    };
    performBackgroundBlock([=] { changeList(remove); }, [] {});
}
