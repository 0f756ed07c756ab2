#include "presets/importLooks.h"

#include "defaults/KXUserDefaults.h"
#include "dialogs/KXDialogs.h"
#include "files/KXFileManager.h"
#include "files/urls.h"
#include "looks/KXPresetConstants.h"
#include "presets/LookList.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "time/threads.h"

#include <QPointer>

static constexpr char folderKey[] = "KXOpenCustomPresetPackPanelRecentDirectoryURLKey";
static constexpr char importedKey[] = "kKXLyr2017PresetMigtaitionLastImportedPathsKey";

static KXUserDefaults& defaults() { return KXUserDefaults::standardUserDefaults(); }

static void ask(std::shared_ptr<KXFilePanel> panel, QWidget* window,
    std::function<void(const QList<QUrl>& urls)> answer)
{
    panel->directory = defaults().URLForKey(folderKey).toLocalFile();
    KXDialogs::shared().filePanel(panel, window, [=](bool ok) {
        if (!ok || panel->URLs.isEmpty())
            return;
        defaults().setObject(QUrl::fromLocalFile(panel->directory).toString(), folderKey);
        answer(panel->URLs);
    });
}

static void tell(const KXAlert& news, QWidget* window)
{
    KXDialogs::shared().alert(news, window, [](KXAlertAnswer) {});
}

// The files, then each reason once.
static QString listOf(const FailedLooks& failed)
{
    constexpr int most = 10;
    QStringList names, reasons;
    for (const QString& file : failed.keys().mid(0, most))
        names << QFileInfo(file).fileName();
    if (failed.size() > most)
        names << localized("and %1 more").arg(failed.size() - most);
    for (const QString& reason : failed)
        if (!reasons.contains(reason))
            reasons << reason;
    return names.join('\n') + "\n\n" + reasons.mid(0, most).join('\n');
}

// ---- packs

static KXAlert newsOf(const QUrl& pack, const Result<FailedLooks>& added)
{
    const QString domain = localized("KXCustKeyPresetDomain");
    if (!added)
        return {localized("Oops. Something went wrong."),
            localized("The %1 look pack wasn't added to your collection\n\nCheck if you have the "
                      "right %1 look pack or try again.")
                    .arg(domain)
                + "\n\n" + added.error().text};
    KXAlert news{localized("'%1' has been successfully added.")
                     .arg(QFileInfo(pack.toLocalFile()).completeBaseName()),
        localized("You can access these %1 looks from the %1 looks panel.").arg(domain)};
    if (!added->isEmpty())
        news.informativeText
            += "\n\n" + localized("These looks could not be added:") + '\n' + listOf(*added);
    return news;
}

void processPresetPackWithURL(const QUrl& url, QWidget* window)
{
    const auto tellEnd = [=, sheet = KXProgress::progressHold(window, "Loading..."),
                             owner = QPointer(window)](const Result<FailedLooks>& added) mutable {
        sheet = nullptr;
        if (added)
            LookList::remember(KXPresetService::loadGroups().front()->identifier());
        tell(newsOf(url, added), owner);
    };
    performBackgroundBlock(
        [=] { return KXPresetService::addPresetPackWithContentOfURL(url); }, tellEnd);
}

void addCustomPresetPack(QWidget* window)
{
    const auto panel = std::make_shared<KXFilePanel>();
    panel->allowedFileTypes = KXPresetConstants::allowedPresetPackFileExtensions();
    ask(panel, window, [=, owner = QPointer(window)](const QList<QUrl>& urls) {
        KXEditImageScreenAction::addCustomPresetPack().fire();
        processPresetPackWithURL(urls.front(), owner);
    });
}

// ---- single looks

namespace {
struct Import {
    QStringList added;
    FailedLooks failed;
};
}

static QStringList looksAt(const QString& path)
{
    if (!QFileInfo(path).isDir())
        return {path};
    return KXFileManager::filePathsInDirectory(
        path, KXPresetConstants::allowedPresetFileExtensions());
}

static Import importAll(const QStringList& paths)
{
    Import done;
    for (const QString& path : paths) {
        const QStringList looks = looksAt(path);
        if (looks.isEmpty())
            done.failed[path] = localized("The folder holds no looks.");
        done.added << looks;
    }
    done.failed.insert(KXPresetService::importPresetsWithPaths(done.added));
    done.added.removeIf([&](const QString& path) { return done.failed.contains(path); });
    return done;
}

static bool isPackOfLooks(const QString& path)
{
    return path.endsWith('.' + KXPresetConstants::presetPackFileExtension(), Qt::CaseInsensitive);
}

bool isLook(const QUrl& url)
{
    const QString name = url.fileName();
    return isPackOfLooks(name)
        || name.endsWith('.' + KXPresetConstants::presetFileExtension(), Qt::CaseInsensitive);
}

static bool isSingleLook(const QString& path)
{
    return KXPresetConstants::allowedPresetFileExtensions().contains(
        QFileInfo(path).suffix(), Qt::CaseInsensitive);
}

void openLooks(const QStringList& paths, QWidget* window)
{
    if (isPackOfLooks(paths.front()))
        return processPresetPackWithURL(urlOfPath(paths.front()), window);
    QStringList looks;
    std::ranges::copy_if(paths, std::back_inserter(looks), isSingleLook);
    importLooks(looks, window);
}

QStringList importedLyr2017Looks() { return defaults().objectForKey(importedKey).toStringList(); }

static void remember(QStringList added)
{
    if (added.isEmpty())
        return;
    LookList::remember(userGroupIdentifier);
    added.removeIf([](const QString& path) { return !KXPresetConstants::isOfLyr2017(path); });
    defaults().setObject(added + importedLyr2017Looks(), importedKey);
    defaults().synchronize();
}

void importLooks(const QStringList& paths, QWidget* window, std::function<void()> whenAllCame)
{
    const auto tellEnd = [=, sheet = KXProgress::progressHold(window, "Loading..."),
                             owner = QPointer(window)](const Import& done) mutable {
        sheet = nullptr;
        remember(done.added);
        if (done.failed.isEmpty())
            return whenAllCame();
        KXAlert news{localized("These looks could not be added:"), listOf(done.failed)};
        if (!done.added.isEmpty())
            news.informativeText += "\n\n" + localized("The others have been added.");
        tell(news, owner);
    };
    performBackgroundBlock([=] { return importAll(paths); }, tellEnd);
}

void askForLooks(QWidget* window)
{
    const auto panel = std::make_shared<KXFilePanel>();
    panel->allowedFileTypes = KXPresetConstants::allowedPresetFileExtensions();
    panel->allowsMultipleSelection = panel->canChooseDirectories = true;
    ask(panel, window, [owner = QPointer(window)](const QList<QUrl>& urls) {
        importLooks(pathsArray(urls), owner);
    });
}
