#include "sharing/KXShareManager.h"

#include "dialogs/KXDialogs.h"
#include "processes/desktopPrograms.h"
#include "resources/KXSLocalization.h"
#include "resources/pictures.h"
#include "sharing/SharingMenuItem.h"
#include "sharing/mailing.h"
#include "time/KXDelayedCall.h"
#include "time/threads.h"

bool KXShareManager::isDefaultMailApp() { return hasMailProgram(); }

// Services

static QList<KXSharingObject>& addedServices()
{
    static QList<KXSharingObject> services;
    return services;
}

void KXShareManager::addSharingWithIdentifier(const QString& identifier, const QString& title,
    const QString& menuImageName, const QString& shareViewImageName,
    std::function<void(const QStringList& paths)> completionHandler)
{
    addedServices().removeIf(
        [&](const KXSharingObject& service) { return service.sharingService.type == identifier; });
    KXSharingObject service;
    service.sharingService = {title, identifier};
    service.menuImageName = menuImageName;
    service.shareViewImageName = shareViewImageName;
    service.handOver = [handler = std::move(completionHandler)](const QStringList& paths) {
        handler(paths);
        return true;
    };
    addedServices() << service;
}

QList<KXShareManager::Object> KXShareManager::shareSharingObjects()
{
    KXSharingObject mail;
    mail.sharingService = {localized("Mail"), kKXSharingServiceMail};
    mail.menuImageName = mail.shareViewImageName = "emailIcon";
    mail.handOver = beginMailWithFiles;

    QList<Object> objects{std::make_shared<KXSharingObject>(mail)};
    for (const KXSharingObject& service : addedServices())
        objects << std::make_shared<KXSharingObject>(service);
    return objects;
}

QList<KXShareManager::Object> KXShareManager::exportSharingObjectsWithSeparator(bool, int)
{
    QList<Object> objects;
    for (const DesktopProgram& program : programsForMimeType("image/tiff")) {
        KXSharingObject object;
        object.sharingService = {program.name, program.identifier};
        object.menuImageName = object.shareViewImageName = program.iconName;
        object.handOver = [identifier = program.identifier](const QStringList& paths) {
            return openWithProgram(identifier, paths);
        };
        objects << std::make_shared<KXSharingObject>(object);
    }
    return objects;
}

QString KXShareManager::titleForSharingObject(const Object& object)
{
    return object->sharingService.title;
}

QString KXShareManager::shareViewImageNameForSharingObject(const Object& object)
{
    return object->shareViewImageName;
}

QIcon KXShareManager::imageForSharingObject(const Object& object)
{
    const QString name = object->menuImageName;
    const QIcon own = properImageNamed(name);
    if (!own.isNull())
        return own;
    return name.startsWith('/') ? QIcon(name) : QIcon::fromTheme(name);
}

// Sharing

namespace {

// One sharing. It ends with the first paths, or when nobody can bring them any more.
class Sharing {
public:
    explicit Sharing(KXShareManager::Object object)
        : m_object(std::move(object))
    {
    }
    ~Sharing() { finishWith({}); }

    void finishWith(const QStringList& paths)
    {
        if (!m_isFinished.exchange(true)) {
            performMainThreadBlock(
                [object = m_object, paths] { callLater(0, [=] { handOver(object, paths); }); });
        }
    }

private:
    static void handOver(const KXShareManager::Object& object, const QStringList& paths)
    {
        const auto take = object->handOver;
        if (!paths.isEmpty() && take && !take(paths)) {
            const QString title = KXShareManager::titleForSharingObject(object);
            KXDialogs::shared().alert(
                {localized("The picture can't be handed to %1.").arg(title)}, nullptr, [](auto) {});
        }
        if (const auto completion = object->completion)
            completion(object);
    }

    const KXShareManager::Object m_object;
    std::atomic<bool> m_isFinished = false;
};

} // namespace

void KXShareManager::performWithSharingObject(const Object& object)
{
    const auto sharing = std::make_shared<Sharing>(object);
    if (const auto prepare = object->asyncPrepareHandler)
        prepare([sharing](const QStringList& paths) { sharing->finishWith(paths); });
}

// Menus

KXSuperMenuItem* KXShareManager::exportMenuItemWithAsyncPrepareBlock(
    PrepareHandler prepare, ValidationHandler validationHandler, int withType)
{
    return new SharingMenuItem(localized("Open In"),
        [withType] { return exportSharingObjectsWithSeparator(false, withType); },
        {std::move(prepare), std::move(validationHandler)});
}

KXSuperMenuItem* KXShareManager::shareMenuItemWithAsyncPrepareBlock(
    PrepareHandler prepare, ValidationHandler validationHandler, int)
{
    return new SharingMenuItem(localized("Share"), shareSharingObjects,
        {std::move(prepare), std::move(validationHandler)});
}

void KXShareManager::configureShareMenuItem(KXSuperMenuItem* item,
    const QStringList& forSharingServiceNameTypes, PrepareHandler prepare,
    ValidationHandler validationHandler)
{
    if (auto* menu = dynamic_cast<SharingMenuItem*>(item))
        menu->setHandlers(
            forSharingServiceNameTypes, {std::move(prepare), std::move(validationHandler)});
}

void KXShareManager::configureShareMenuItem(KXSuperMenuItem* item, Completion withCompletionBlock)
{
    if (auto* menu = dynamic_cast<SharingMenuItem*>(item))
        menu->setCompletion(std::move(withCompletionBlock));
}

void KXShareManager::configureExportMenuItem(KXSuperMenuItem* item, Completion withCompletionBlock)
{
    configureShareMenuItem(item, std::move(withCompletionBlock));
}

void KXShareManager::refreshMenus() { SharingMenuItem::reloadAll(); }
