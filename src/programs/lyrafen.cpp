// The editor.

#include "defaults/KXUserDefaults.h"
#include "dialogs/KXWidgetDialogs.h"
#include "files/KXFileManager.h"
#include "hosts/KXSPluginModeManager.h"
#include "resources/KXBundle.h"
#include "resources/KXSLocalization.h"
#include "resources/KXServiceUtils.h"
#include "resources/application.h"
#include "resources/pictures.h"
#include "theme/theme.h"

#include <QApplication>
#include <QFile>
#include <QLabel>
#include <QMainWindow>

static QString containerIdentifier()
{
    const QString bundleIdentifier = appBundle().infoDictionary()["CFBundleIdentifier"].toString();
    return KXServiceUtils::containerIdentifier() + '.' + bundleIdentifier;
}

// The whole list, open, is higher than any screen. What the user has chosen stays.
static void collapseMostFilters()
{
    const QString file = "FiltersExpandedStates";
    QFile::copy(appBundle().pathForResource(file, "plist"),
        KXFileManager::containerDirectory() + '/' + file);
}

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    KXSPluginModeManager::sharedManager().configureWithArguments(application.arguments().mid(1));
    KXFileManager::configureWithContainerIdentifier(containerIdentifier());
    KXUserDefaults::standardUserDefaults().registerDefaults(
        appBundle().dictionaryFromPlistNamed("UserDefaults"));
    collapseMostFilters();
    KXDialogs::setShared(std::make_unique<KXWidgetDialogs>());
    QApplication::setApplicationDisplayName(applicationName());
    QApplication::setWindowIcon(properImageNamed("lyrafen"));
    useDarkTheme();

    QMainWindow window;
    auto* text = new QLabel(
        QString("<p style='font-size: 44px'>%1</p><p>%2</p>")
            .arg(applicationName(), localized("This early version can't show photographs yet.")));
    text->setAlignment(Qt::AlignCenter);
    window.setCentralWidget(text);
    window.setWindowTitle(applicationName());
    window.resize(1280, 800);
    window.show();
    return QApplication::exec();
}
