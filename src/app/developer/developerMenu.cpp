#include "developer/developerMenu.h"

#include "about/KXEmailCollectorWindow.h"
#include "about/KXRateWindow.h"
#include "developer/KXUIConfiguratorWindow.h"
#include "developer/KXVelDebugWindow.h"
#include "document/KXDocument.h"
#include "files/KXFileManager.h"
#include "resources/KXServiceUtils.h"
#include "tables/KXMode.h"
#include "tour/KXUserLevelViewController.h"
#include "window/KXMainViewController.h"
#include "window/KXWindowController.h"

#include <QJsonDocument>
#include <QJsonValue>

static void showUserLevels(KXDocument& document)
{
    KXWindowController::sharedWindowController().mainView().onboardingController
        = std::make_shared<KXUserLevelViewController>();
    document.appState()->transitStartWithRelease(KXModeOnboarding);
}

static std::function<bool(KXDocument&)> isInMode(KXMode mode)
{
    return [=](KXDocument& document) { return document.appState()->isCurrentMode({mode}); };
}

template <class Window> static void showWindow(KXDocument& document)
{
    (new Window)->showInWindow(document.appState()->currentWindow);
}

// One is enough: it follows the picture.
static void showPreviewValues(KXDocument& document)
{
    QWidget* window = document.appState()->currentWindow;
    if (auto* open = window->findChild<QWidget*>(KXVelDebugWindow::name))
        open->raise();
    else
        showWindow<KXVelDebugWindow>(document);
}

static bool showsPreviewValuesWithEveryPicture()
{
    QFile settings(KXFileManager::containerDirectory() + "/settings.json");
    return settings.open(QFile::ReadOnly)
        && QJsonDocument::fromJson(settings.readAll())["ShowDebugWindow"].toBool();
}

void addDeveloperMenu()
{
    KXMenu& menu = KXWindowController::sharedWindowController().addMenu("&Developer");
    const auto document = [] { return KXWindowController::sharedWindowController().document(); };
    const struct {
        const char* title;
        std::function<void(KXDocument&)> action;
        std::function<bool(KXDocument&)> isPossible;
    } items[] = {
        {"Preview Values...", showPreviewValues, [](KXDocument&) { return true; }},
        {"Rules...", showWindow<KXUIConfiguratorWindow>, [](KXDocument&) { return true; }},
        {"User Level", showUserLevels, isInMode(KXModeLoad)},
        {"Newsletter...", showWindow<KXEmailCollectorWindow>,
            [](KXDocument&) { return KXServiceUtils::syncCanShowEmailCollector(); }},
        {"Rating...", showWindow<KXRateWindow>,
            [](KXDocument&) { return KXRateWindow::canBeShown(); }},
    };
    for (const auto& [title, action, isPossible] : items) {
        auto* item = KXSuperMenuItem::itemWithTitle(title, [=, act = action](KXSuperMenuItem*) {
            if (const auto shown = document())
                act(*shown);
        });
        item->validate = [=, isUsable = isPossible](KXSuperMenuItem*) {
            const auto shown = document();
            return shown && isUsable(*shown);
        };
        menu.addItem(item);
    }

    const auto loads = std::make_shared<KXObservers>();
    loads->add(KXDocumentNotification::loadCompleted, {}, [document] {
        if (const auto shown = document(); shown && showsPreviewValuesWithEveryPicture())
            showPreviewValues(*shown);
    });
    QObject::connect(&menu, &QObject::destroyed, [loads] {}); // lets go of them
}
