#pragma once

#include "sharing/KXSharingObject.h"

class KXSuperMenuItem;

inline constexpr char kKXSharingServiceMail[] = "com.tarvell.sharing.mail"; // type of this service

// Hands pictures to the mail program, to other programs, and to services that are added here.
class KXShareManager {
public:
    using Object = std::shared_ptr<KXSharingObject>;
    using PrepareHandler = std::function<void(KXSharingObject::PathsHandler)>;
    using ValidationHandler = std::function<bool()>; // whether it may be used now
    using Completion = std::function<void(Object)>;

    static bool isDefaultMailApp(); // whether a mail program is set

    // A further service, which gets the paths. The same identifier replaces the older one.
    static void addSharingWithIdentifier(const QString& identifier, const QString& title,
        const QString& menuImageName, const QString& shareViewImageName,
        std::function<void(const QStringList& paths)> completionHandler);

    static QList<Object> shareSharingObjects(); // mail, then the added services
    // Programs that open TIFF files. Both parameters change nothing.
    static QList<Object> exportSharingObjectsWithSeparator(bool separator, int withType);

    static QString titleForSharingObject(const Object& object);
    static QString shareViewImageNameForSharingObject(const Object& object);
    static QIcon imageForSharingObject(const Object& object); // also that of a program
    static void performWithSharingObject(const Object& object);

    // Items with a submenu, whose items have their sharing object as data.
    static KXSuperMenuItem* exportMenuItemWithAsyncPrepareBlock(
        PrepareHandler prepare, ValidationHandler validationHandler, int withType);
    static KXSuperMenuItem* shareMenuItemWithAsyncPrepareBlock(
        PrepareHandler prepare, ValidationHandler validationHandler, int withType);
    static void configureShareMenuItem(KXSuperMenuItem* item,
        const QStringList& forSharingServiceNameTypes, PrepareHandler prepare,
        ValidationHandler validationHandler);
    static void configureShareMenuItem(KXSuperMenuItem* item, Completion withCompletionBlock);
    static void configureExportMenuItem(KXSuperMenuItem* item, Completion withCompletionBlock);
    static void refreshMenus(); // after programs or services have come or gone
};
