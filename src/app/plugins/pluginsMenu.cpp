#include "plugins/pluginsMenu.h"

#include "dialogs/KXDialogs.h"
#include "document/KXDocument.h"
#include "menus/KXSuperMenu.h"
#include "menus/styles.h"
#include "plugins/runPlugin.h"
#include "processes/opening.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "tables/KXMode.h"

#include <QFileInfo>
#include <QStandardPaths>

using Document = std::shared_ptr<KXDocument>;
using Helper = KXPSPluginsHelper;

static void use(const Document& document, const Plugin& plugin)
{
    Helper::saveToRecentPluginInfo(plugin);
    runPlugin(document, plugin);
}

// ---- the items

static bool canRunPlugins(KXDocument& document)
{
    return document.documentLoaded() && document.imageProcessor()->canAddNewLayers()
        && !belongsTo(document.appState()->currentMode(), ModeFamily::Waiting)
        && !KXProgress::isProgressActive(document.appState()->currentWindow);
}

static void addItem(KXSuperMenu& menu, const QString& title, const MenuDocument& document,
    const std::function<void(const Document&)>& choose)
{
    auto* item = KXSuperMenuItem::itemWithTitle(title, [=](KXSuperMenuItem*) {
        if (const Document current = document())
            choose(current);
    });
    item->validate = [=](KXSuperMenuItem*) {
        const Document current = document();
        return current && canRunPlugins(*current);
    };
    menu.addItem(item);
}

static void addPlugins(KXSuperMenu& menu, const QList<Plugin>& plugins,
    const MenuDocument& document, void (*choose)(const Document&, const Plugin&))
{
    for (const Plugin& plugin : plugins)
        addItem(
            menu, plugin.name, document, [=](const Document& current) { choose(current, plugin); });
}

// ---- programs that bring a plug-in

static void useProduct(const Document& document, const PluginProduct& product)
{
    KXEditImageScreenAction::usedPlugin(product.name).fire();
    auto plugin = Helper::pluginInfoAtPath(product.pluginPath());
    if (!plugin)
        return openLink(Helper::purchaseLink(product));
    plugin->name = product.name;
    runPlugin(document, *plugin);
}

static QList<PluginProduct> offeredProducts()
{
    QList<PluginProduct> products = Helper::products();
    products.removeIf([](const PluginProduct& product) {
        return product.pluginPath().isEmpty() && Helper::purchaseLink(product).isEmpty();
    });
    return products;
}

// ---- plug-ins that the user has somewhere

static void openPlugin(const Document& document, const QString& path)
{
    if (const auto plugin = Helper::pluginInfoAtPath(path)) {
        Helper::saveToOtherPluginInfo(*plugin);
        return use(document, *plugin);
    }
    KXDialogs::shared().alert(
        {localized("“%1” can't be used.").arg(QFileInfo(path).completeBaseName()),
            localized("It is no filter plugin for <AppName>, or it is damaged.")},
        document->appState()->currentWindow, [](KXAlertAnswer) {});
}

static void askForPlugin(const Document& document)
{
    const auto panel = std::make_shared<KXFilePanel>();
    panel->directory = QStandardPaths::writableLocation(QStandardPaths::DownloadLocation);
    panel->allowedFileTypes = QStringList{"plugin"};
    KXDialogs::shared().filePanel(panel, document->appState()->currentWindow, [=](bool isChosen) {
        if (isChosen)
            openPlugin(document, panel->URLs.front().toLocalFile());
    });
}

static void addOthers(KXSuperMenu& menu, const MenuDocument& document)
{
    addItem(menu, localized("Open Plugin..."), document, askForPlugin);
    menu.addItem(KXSuperMenuItem::separatorItem());
    addPlugins(menu, Helper::otherPluginsInfo(), document, use);
}

// ---- the menu

static void addAll(KXSuperMenu& menu, const MenuDocument& document)
{
    const QList<PluginProduct> products = offeredProducts();
    const QList<Plugin> recent = Helper::recentPluginsInfo();
    if (products.isEmpty() && recent.isEmpty()) // so far there is nothing but others
        return addOthers(menu, document);

    for (const PluginProduct& product : products)
        addItem(menu, product.name, document,
            [product](const Document& current) { useProduct(current, product); });
    menu.addItem(KXSuperMenuItem::separatorItem());
    addPlugins(menu, recent, document, runPlugin); // each keeps its place
    menu.addItem(KXSuperMenuItem::separatorItem());
    const auto others = KXSuperMenu::menu(menu.settings);
    addOthers(*others, document);
    auto* item = KXSuperMenuItem::itemWithTitle(localized("Other"));
    item->setSubmenu(others);
    menu.addItem(item);
}

void fillPluginsMenu(KXSuperMenu& menu, const MenuDocument& document)
{
    menu.menuNeedsUpdate = [=, shown = &menu] {
        shown->removeItems();
        addAll(*shown, document);
    };
}

std::shared_ptr<KXSuperMenu> pluginsMenu(const MenuDocument& document)
{
    const auto menu = KXSuperMenu::menu(applicationStyle());
    menu->addItem(KXSuperMenuItem::itemWithTitle(localized("Plugins")));
    addAll(*menu, document);
    return menu;
}
