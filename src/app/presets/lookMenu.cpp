#include "presets/lookMenu.h"

#include "dialogs/KXDialogs.h"
#include "document/failures.h"
#include "files/replacing.h"
#include "looks/KXPresetConstants.h"
#include "menus/KXAppStyleMenuItem.h"
#include "presets/KXPresetCreationWindow.h"
#include "resources/KXSLocalization.h"

using Preset = KXPresetService::Preset;

static void askBefore(
    const KXAlert& question, const QPointer<QWidget>& window, std::function<void()> action)
{
    KXDialogs::shared().alert(question, window, [=](KXAlertAnswer answer) {
        if (answer.button == 0)
            action();
    });
}

static void askToUpdate(
    const Preset& preset, const QPointer<QWidget>& window, const std::function<void()>& update)
{
    const QString domain = localized("KXCustKeyPresetDomain");
    askBefore({localized("Overwrite %1 Look").arg(domain),
                  localized("This action will overwrite \"%1\" %2 look settings. Continue?")
                      .arg(preset->name(), domain),
                  {localized("OK"), localized("Cancel")}},
        window, update);
}

static void askToDelete(const Preset& preset, const QPointer<QWidget>& window)
{
    const KXAlert question{
        QString("%1 '%2'?").arg(localized("KXCustKeyRemovePreset"), preset->name()), {},
        {localized("Yes"), localized("Cancel")}};
    askBefore(question, window, [=] {
        succeeded(KXPresetService::deletePreset(preset), "The look could not be deleted.", window);
    });
}

void askToDeletePack(const KXPresetService::Group& pack, QWidget* window)
{
    const QString domain = localized("KXCustKeyPresetDomain");
    const KXAlert question{
        QString("%1 '%2'?").arg(localized("Are you sure you want to remove"), pack->name()),
        localized("The collection and all of the %1 looks will be removed.\nYou can always add "
                  "these %1 looks again by moving .%2 over the <AppName> window.")
            .arg(domain, KXPresetConstants::presetPackFileExtension()),
        {localized("Yes"), localized("Cancel")}};
    askBefore(question, window, [=, owner = QPointer(window)] {
        succeeded(KXPresetService::deleteGroup(pack), "The looks could not be removed.", owner);
    });
}

static void askForName(const Preset& preset, QWidget* window)
{
    KXPresetCreationWindow::executeForWindow(window,
        {.title = localized("KXCustKeyRenamePreset"),
            .text = preset->name(),
            .okButtonTitle = localized("Rename")},
        [=](const QString& name, auto) { return KXPresetService::updatePreset(preset, name); });
}

static void exportLook(const Preset& preset, const QPointer<QWidget>& window)
{
    const auto panel = std::make_shared<KXFilePanel>();
    panel->saves = true;
    panel->nameFieldString = preset->name();
    panel->allowedFileTypes = {KXPresetConstants::presetFileExtension()};
    KXDialogs::shared().filePanel(panel, window, [=](bool isChosen) {
        if (!isChosen)
            return;
        const auto copy = [=](const QString& path) {
            return copyFile(preset->path(), path) ? Result<>()
                                                  : savingFailure(path, qt_error_string());
        };
        succeeded(replaceItem(panel->URLs.front().toLocalFile(), copy),
            "The look could not be exported.", window);
    });
}

std::shared_ptr<KXSuperMenu> lookMenu(
    const Preset& preset, QWidget* window, std::function<void()> updateWithCurrentSettings)
{
    auto menu = KXSuperMenu::menu(applicationToolBarStyle());
    menu->settings.senderPosition = 2;
    const auto add = [&](const char* title, const std::function<void()>& action) {
        menu->addItem(KXAppStyleMenuItem::itemWithTitle(
            localized(title), [=](KXSuperMenuItem*) { action(); }));
    };
    const QPointer<QWidget> owner = window;
    add("Update with Current Settings",
        [=] { askToUpdate(preset, owner, updateWithCurrentSettings); });
    menu->addItem(KXSuperMenuItem::separatorItem());
    add("Delete", [=] { askToDelete(preset, owner); });
    add("Rename...", [=] { askForName(preset, owner); });
    add("Show in Folder", [=] { KXPresetService::showInFinderPreset(preset); });
    menu->addItem(KXSuperMenuItem::separatorItem());
    add("Export...", [=] { exportLook(preset, owner); });
    return menu;
}
