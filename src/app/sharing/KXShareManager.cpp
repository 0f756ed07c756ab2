#include "sharing/KXShareManager.h"

#include "processes/desktopPrograms.h"
#include "resources/KXSLocalization.h"
#include "resources/pictures.h"
#include "sharing/mailing.h"

QList<KXSharingObject> KXShareManager::shareSharingObjects()
{
    if (!hasMailProgram())
        return {};
    return {{localized("Mail"), "emailIcon", "public.jpeg", beginMailWithFile}};
}

QList<KXSharingObject> KXShareManager::exportSharingObjects()
{
    QList<KXSharingObject> objects;
    for (const DesktopProgram& program : programsForMimeType("image/tiff"))
        if (program.identifier != QGuiApplication::desktopFileName() + ".desktop") // this one
            objects << KXSharingObject{program.name, program.iconName, "public.tiff",
                [identifier = program.identifier](const QString& path, const HandedOver& answer) {
                    answer(openWithProgram(identifier, {path}) ? Result<>() : Failure{});
                }};
    return objects;
}

QIcon KXShareManager::imageForSharingObject(const KXSharingObject& object)
{
    const QString& name = object.imageName;
    const QIcon own = properImageNamed(name);
    if (!own.isNull())
        return own;
    return name.startsWith('/') ? QIcon(name) : QIcon::fromTheme(name);
}
