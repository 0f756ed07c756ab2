#include "sharing/KXVelShareModel.h"

#include "commands/KXUIValidator.h"
#include "dialogs/KXDialogs.h"
#include "document/KXDocument.h"
#include "export/exporting.h"
#include "menus/KXSuperMenu.h"
#include "menus/styles.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "resources/pictures.h"
#include "sharing/KXShareManager.h"
#include "sharing/handingOver.h"
#include "sheets/KXProgress.h"
#include "sliders/numberField.h"
#include "tables/KXMode.h"

#include <QFileInfo>

KXVelShareModel::KXVelShareModel(MenuDocument document)
    : m_document(std::move(document))
{
}

// ---- the file

// Mail reaches programs that know no colors but those of the web.
static KXExportSheetInfo fileFor(KXDocument& document, const KXSharingObject& receiver)
{
    const bool isForWeb = receiver.imageType == QLatin1String("public.jpeg");
    KXExportSheetInfo file{.properties = document.imageProperties(),
        .size = document.imageProcessor()->uprightImageSize(),
        .uti = receiver.imageType,
        .depth = isForWeb ? 8 : 16,
        .colorspace = isForWeb ? 1 : 0};
    file.properties["Depth"] = file.depth;
    file.properties["{TIFF}"] = QVariantMap{{"Compression", 1}}; // quick for both programs
    return file;
}

void shareWith(const std::shared_ptr<KXDocument>& document, const KXSharingObject& receiver)
{
    const QPointer<QWidget> window = document->appState()->currentWindow;
    endTyping(window); // the number counts too
    const QString failure = localized("The picture can't be handed to %1.").arg(receiver.title);
    const auto folder = newFolderToHandOver();
    if (!folder)
        return KXDialogs::shared().alert(
            {failure, folder.error().text}, window, [](KXAlertAnswer) {});

    const KXExportSheetInfo file = fileFor(*document, receiver);
    const QString name = QFileInfo(document->originalImageName()).completeBaseName();
    const QString path = *folder + '/' + name + (file.depth == 8 ? "_edit.jpeg" : "_edit.tiff");
    exportToFile(document, path, file, [=](bool isThere) {
        if (!isThere)
            return;
        KXEditImageScreenAction::exportTo(receiver.title).fire();
        receiver.handOver(path, [=](const Result<>& taken) {
            if (!taken)
                KXDialogs::shared().alert(
                    {failure, taken.error().text}, window, [](KXAlertAnswer) {});
        });
    });
}

// ---- the menus

static KXSuperMenuItem* itemFor(const KXSharingObject& receiver, const MenuDocument& document)
{
    auto* item = KXSuperMenuItem::itemWithTitle(receiver.title, [=](KXSuperMenuItem*) {
        if (const auto current = document())
            shareWith(current, receiver);
    });
    item->stateless = true;
    item->setIcon(KXShareManager::imageForSharingObject(receiver));
    return item;
}

static bool canShare(KXDocument& document)
{
    return KXUIValidator(document).enabledMark(KXUIIdShare);
}

static bool canExport(KXDocument& document)
{
    return canShare(document) && document.appState()->isCurrentMode({KXModeHand, KXModeBrush})
        && !KXProgress::isProgressActive(document.appState()->currentWindow);
}

// An item with those below it that there are when it opens. Without any it is hidden.
static KXSuperMenuItem* itemForAll(const char* title, QList<KXSharingObject> (*receivers)(),
    const MenuDocument& document, bool (*isPossible)(KXDocument&),
    const KXSuperMenuSettings& settings = {})
{
    const auto menu = KXSuperMenu::menu(settings);
    menu->menuNeedsUpdate = [=, shown = menu.get()] {
        shown->removeItems();
        for (const KXSharingObject& receiver : receivers())
            shown->addItem(itemFor(receiver, document));
    };
    auto* item = KXSuperMenuItem::itemWithTitle(localized(title));
    item->setSubmenu(menu);
    item->validate = [=](KXSuperMenuItem* shown) {
        shown->setVisible(!receivers().isEmpty());
        const auto current = document();
        return current && isPossible(*current);
    };
    return item;
}

void KXVelShareModel::addMenuItems(KXSuperMenu& fileMenu) const
{
    fileMenu.addItem(
        itemForAll("Open In", KXShareManager::exportSharingObjects, m_document, canExport));
    fileMenu.addItem(
        itemForAll("Share", KXShareManager::shareSharingObjects, m_document, canShare));
}

static KXSuperMenuItem* withPicture(KXSuperMenuItem* item, const char* name)
{
    item->stateless = true;
    item->setIcon(properImageNamed(name));
    return item;
}

std::shared_ptr<KXSuperMenu> KXVelShareModel::shareController() const
{
    const auto menu = KXSuperMenu::menu(applicationToolBarStyle());
    menu->settings.senderPosition = 1;
    menu->settings.menuItemSettings = itemApplicationStyle();
    menu->addItem(withPicture(commandItem(KXUIIdExportToImage, m_document), "export_icon"));
    menu->addItem(KXSuperMenuItem::separatorItem());
    for (const KXSharingObject& receiver : KXShareManager::shareSharingObjects())
        menu->addItem(itemFor(receiver, m_document));
    menu->addItem(KXSuperMenuItem::separatorItem());
    auto* openIn = itemForAll(
        "Open In", KXShareManager::exportSharingObjects, m_document, canShare, menu->settings);
    menu->addItem(withPicture(openIn, "open_in_icon"));
    return menu;
}
