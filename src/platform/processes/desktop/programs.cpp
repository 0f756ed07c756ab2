#include "processes/desktopPrograms.h"

#include <QUrl>

#include <fcntl.h>
#include <gio/gdesktopappinfo.h>
#include <unistd.h>

template <class T> static auto held(T* object)
{
    return std::unique_ptr<T, decltype(&g_object_unref)>(object, g_object_unref);
}

static QList<DesktopProgram> programsFor(const QString& type)
{
    QList<DesktopProgram> programs;
    GList* all = g_app_info_get_all_for_type(type.toUtf8().constData());
    for (const GList* entry = all; entry; entry = entry->next) {
        const auto program = held(static_cast<GAppInfo*>(entry->data));
        if (!g_app_info_should_show(program.get()))
            continue;
        GIcon* icon = g_app_info_get_icon(program.get());
        const std::unique_ptr<char, decltype(&g_free)> iconName(
            icon ? g_icon_to_string(icon) : nullptr, g_free);
        programs << DesktopProgram{QString::fromUtf8(g_app_info_get_id(program.get())),
            QString::fromUtf8(g_app_info_get_display_name(program.get())),
            QString::fromUtf8(iconName.get())};
    }
    g_list_free(all);
    return programs;
}

static bool answersMail()
{
    return held(g_app_info_get_default_for_uri_scheme("mailto")) != nullptr;
}

static bool start(const QString& identifier, const QStringList& paths)
{
    const auto program = held(g_desktop_app_info_new(identifier.toUtf8().constData()));
    if (!program)
        return false;

    QList<QByteArray> links;
    for (const QString& path : paths)
        links << QUrl::fromLocalFile(path).toEncoded();
    GList* files = nullptr;
    for (QByteArray& link : links)
        files = g_list_append(files, link.data());

    const int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC); // our output may be a host's
    const bool hasStarted = g_desktop_app_info_launch_uris_as_manager_with_fds(program.get(), files,
        nullptr, G_SPAWN_SEARCH_PATH, nullptr, nullptr, nullptr, nullptr, -1, nowhere, -1, nullptr);
    close(nowhere);
    g_list_free(files);
    return hasStarted;
}

extern "C" Q_DECL_EXPORT const DesktopModule content;
const DesktopModule content{programsFor, answersMail, start};
