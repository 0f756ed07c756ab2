#include "window/KXMainMenuController.h"

#include "about/KXAboutWindow.h"
#include "canvas/KXPreviewViewController.h"
#include "commands/commandItems.h"
#include "commands/localKeys.h"
#include "document/KXDocumentController.h"
#include "document/KXInjectorService.h"
#include "document/RWCommon.h"
#include "document/RecentFiles.h"
#include "document/turning.h"
#include "export/exporting.h"
#include "export/saving.h"
#include "files/urls.h"
#include "hosts/KXSPluginModeManager.h"
#include "hosts/KXSPluginsInstallWindow.h"
#include "layers/KXLayerMenuController.h"
#include "plugins/pluginsMenu.h"
#include "presets/KXSaveAsPresetViewController.h"
#include "presets/importLooks.h"
#include "processes/opening.h"
#include "resources/KXSLocalization.h"
#include "resources/KXServiceUtils.h"
#include "resources/application.h"
#include "sharing/KXVelShareModel.h"
#include "sheets/KXSheet.h"
#include "tables/ToolKind.h"
#include "tables/commands.h"
#include "window/KXMainViewController.h"
#include "window/KXWindowController.h"

#include <QMenuBar>

static constexpr int kMostNameWidth = 400; // of a file in the menu

static KXDocumentController& controller()
{
    return *KXDocumentController::sharedDocumentController();
}

static std::shared_ptr<KXDocument> currentDocument()
{
    return KXWindowController::sharedWindowController().document();
}

static QWidget* window() { return KXWindowController::sharedWindowController().window(); }

// ---- items

KXMainMenuController::KXMainMenuController(QMenuBar* menuBar)
{
    fillFileMenu(addMenu(menuBar, "&File"));
    addCommands(addMenu(menuBar, "&Edit"), {KXUIIdUndo, KXUIIdRedo});
    fillImageMenu(addMenu(menuBar, "&Image"));
    KXLayerMenuController::fillLayersMenu(addMenu(menuBar, "&Layers"), currentDocument);
    addCommands(addMenu(menuBar, "&Mask"),
        {KXUIIdMaskEnable, KXUIIdMaskShow, KXUIIdMaskCreateLuminosity, KXUIIdNotFound,
            KXUIIdMaskFill, KXUIIdMaskInvert, KXUIIdMaskClear, KXUIIdNotFound, KXUIIdMaskCopy,
            KXUIIdMaskPaste, KXUIIdMaskDelete});
    addCommands(addMenu(menuBar, "Filte&rs"),
        {KXUIIdAllFiltersReset, KXUIIdAllFiltersRemove, KXUIIdNotFound, KXUIIdSingleViewMode,
            KXUIIdAllFiltersCollapse, KXUIIdAllFiltersExpand, KXUIIdNotFound});
    m_menus.back()->addItem(KXSaveAsPresetViewController::menuItem(currentDocument));
    fillToolsMenu(addMenu(menuBar, "&Tools"));
    if (RWCommon::pluginsMenuAvailable())
        fillPluginsMenu(addMenu(menuBar, "&Plugins"), currentDocument);
    fillViewMenu(addMenu(menuBar, "&View"));
    fillHelpMenu(addMenu(menuBar, "&Help"));
}

KXMenu& KXMainMenuController::addMenu(QMenuBar* menuBar, const char* title)
{
    m_menus.push_back(KXMenu::menu());
    m_menus.back()->setTitle(localized(title));
    menuBar->addMenu(m_menus.back().get());
    return *m_menus.back();
}

void KXMainMenuController::addCommands(KXMenu& menu, std::initializer_list<KXUIMark> marks)
{
    ::addCommands(menu, marks, currentDocument);
}

// Under a sheet, and before there is a picture, only commands may work.
static bool isPictureShown(KXDocument& document)
{
    return !KXSheet::attachedSheet(document.appState()->currentWindow)
        && !belongsTo(document.appState()->currentMode(), ModeFamily::Waiting);
}

KXSuperMenuItem* KXMainMenuController::addItem(
    KXMenu& menu, const char* title, Action action, Validation validate, const KXUnicodeValues& key)
{
    auto* item = KXSuperMenuItem::itemWithTitle(localized(title), [=](KXSuperMenuItem*) {
        if (const auto document = currentDocument())
            action(*document);
    });
    item->keyEquivalent = localKey(key);
    item->validate = [=](KXSuperMenuItem* shown) {
        const auto document = currentDocument();
        return document && isPictureShown(*document) && (!validate || validate(*document, shown));
    };
    menu.addItem(item);
    return item;
}

// ---- File

// A set is called by one of its exposures, which may also have been opened alone.
static QString titleOf(const RecentFiles::Entry& entry, const QFontMetrics& letters)
{
    const QString name = letters.elidedText(entry.url.fileName(), Qt::ElideMiddle, kMostNameWidth);
    const qsizetype others = entry.urls().size() - 1;
    return others == 0 ? name : localized("%1 and %2 more").arg(name, QString::number(others));
}

static void fillRecentFiles(KXMenu& menu)
{
    menu.removeItems();
    for (const RecentFiles::Entry& entry : RecentFiles().entries()) {
        const QStringList paths = pathsArray(entry.urls());
        auto* item = KXSuperMenuItem::itemWithTitle(titleOf(entry, menu.fontMetrics()),
            [=](KXSuperMenuItem*) { controller().openFiles(paths); });
        item->setToolTip(paths.join('\n'));
        menu.addItem(item);
    }
    menu.addItem(KXSuperMenuItem::separatorItem());
    menu.addItem(KXSuperMenuItem::itemWithTitle(
        localized("Clear Menu"), [](KXSuperMenuItem*) { RecentFiles().clear(); }));
}

// The document, or the photograph while it isn't kept as one.
static QString fileToShow()
{
    const auto document = currentDocument();
    if (!document)
        return {};
    const QString path = document->fileURL().isEmpty() ? document->originalImagePath()
                                                       : document->fileURL().toLocalFile();
    return RWCommon::isSampleImage(path) ? QString() : path;
}

static KXSuperMenuItem* closeItem()
{
    auto* item = KXSuperMenuItem::itemWithTitle(
        localized("Close"), [](KXSuperMenuItem*) { controller().closeDocument(); });
    item->keyEquivalent = control('w');
    item->validate = [](KXSuperMenuItem*) { return controller().canCloseDocument(); };
    return item;
}

void KXMainMenuController::fillFileMenu(KXMenu& menu)
{
    const KXUnicodeValues quitKey = control('q');
    const Validation isLoaded
        = [](KXDocument& document, KXSuperMenuItem*) { return document.documentLoaded(); };
    const auto addSave = [&] {
        addItem(
            menu, "Save", [](KXDocument& document) { saveDocument(document.shared_from_this()); },
            isLoaded, control('s'));
    };
    if (KXSPluginModeManager::sharedManager().isPluginMode()) { // the host opens pictures
        addCommands(menu, {KXUIIdPluginApply, KXUIIdExportToImage});
        addSave();
        menu.addItem(closeItem());
        addCommands(menu, {KXUIIdPluginCancel});
        menu.itemArray().last()->keyEquivalent = quitKey;
        return;
    }
    addCommands(menu, {KXUIIdOpenDocument});
    const auto files = KXMenu::menu();
    files->setToolTipsVisible(true); // files of one name differ by their folder
    files->menuNeedsUpdate = [files = files.get()] { fillRecentFiles(*files); };
    auto* recent = KXSuperMenuItem::itemWithTitle(localized("Open Recent"));
    recent->setSubmenu(files);
    recent->validate = [](KXSuperMenuItem*) {
        return controller().canOpenDocument() && !RecentFiles().isEmpty();
    };
    menu.addItem(recent);
    addCommands(menu, {KXUIIdBatch, KXUIIdNotFound});
    addSave();
    addItem(
        menu, "Save As...",
        [](KXDocument& document) { saveDocumentAs(document.shared_from_this()); }, isLoaded,
        controlShift('s'));
    addCommands(menu, {KXUIIdExportToImage});
    KXVelShareModel(currentDocument).addMenuItems(menu);
    addItem(
        menu, "Print...", [](KXDocument& document) { printDocument(document.shared_from_this()); },
        isLoaded, control('p'));
    auto* show = KXSuperMenuItem::itemWithTitle(
        localized("Show in Folder"), [](KXSuperMenuItem*) { selectFile(fileToShow()); });
    show->validate = [](KXSuperMenuItem*) { return !fileToShow().isEmpty(); };
    menu.addItem(show);
    menu.addItem(KXSuperMenuItem::separatorItem());
    menu.addItem(KXSuperMenuItem::itemWithTitle(
        localized("Add Looks..."), [](KXSuperMenuItem*) { addCustomPresetPack(window()); }));
    menu.addItem(KXSuperMenuItem::itemWithTitle(
        localized("Import Looks..."), [](KXSuperMenuItem*) { askForLooks(window()); }));
    addCommands(menu, {KXUIIdPresetsFolder, KXUIIdWorkspacesFolder, KXUIIdNotFound});
    menu.addItem(closeItem());
    auto* quit = KXSuperMenuItem::itemWithTitle(
        localized("Quit"), [](KXSuperMenuItem*) { controller().quit(); });
    quit->keyEquivalent = quitKey;
    menu.addItem(quit);
}

// ---- Image

static std::shared_ptr<KXLayer> activeLayer(const KXDocument& document)
{
    return document.imageProcessor() ? document.imageProcessor()->activeLayer() : nullptr;
}

void KXMainMenuController::fillImageMenu(KXMenu& menu)
{
    const struct {
        const char* title;
        Turn turn;
        KXUnicodeValues key{};
    } turns[] = {
        {"Rotate Left", Turn::Left, control('[')},
        {"Rotate Right", Turn::Right, control(']')},
        {"Flip Horizontal", Turn::FlipHorizontal},
        {"Flip Vertical", Turn::FlipVertical},
    };
    if (!KXSPluginModeManager::sharedManager().needsSameSize()) {
        for (const auto& [title, turn, key] : turns)
            addItem(
                menu, title,
                [way = turn](KXDocument& document) { document.imageProcessor()->rotateFlip(way); },
                [](KXDocument& document, KXSuperMenuItem*) { return canTurnPicture(document); },
                key);
        menu.addItem(KXSuperMenuItem::separatorItem());
    }

    const struct {
        const char* title;
        bool (*isOn)(const RWCommon::Layer&);
        void (*set)(bool, const RWCommon::Layer&);
        bool onlyRaw = true;
    } corrections[] = {
        {"Fix Lens Distortion", &RWCommon::fixLensDistortionEnabledForLayer,
            &RWCommon::setFixLensDistortionEnabled},
        {"Remove Chromatic Aberration", &RWCommon::removeChromaticAberrationEnabledForLayer,
            &RWCommon::setRemoveChromaticAberrationEnabled},
        {"Defringe", &RWCommon::defringeEnabledForLayer, &RWCommon::setDefringeEnabled, false},
    };
    for (const auto& correction : corrections)
        addItem(
            menu, correction.title,
            [=](KXDocument& document) {
                const auto layer = activeLayer(document);
                const bool isOn = !correction.isOn(layer);
                document.pictureHistory()->registerHistoryWithActionName(
                    QString(correction.title) + (isOn ? " On" : " Off"));
                correction.set(isOn, layer);
            },
            [=](KXDocument& document, KXSuperMenuItem* item) {
                const auto layer = activeLayer(document);
                item->setChecked(correction.isOn(layer));
                item->setVisible(layer && !layer->isAdjustmentLayer()
                    && (layer->isRaw() || !correction.onlyRaw));
                return document.appState()->canShowPanels(); // where filters are edited
            });
}

// ---- Tools

void KXMainMenuController::fillToolsMenu(KXMenu& menu)
{
    ModeFamilies present = ModeFamily::Hand | ModeFamily::Mask;
    for (const ToolKind* tool : toolsWithButton()) {
        if (!belongsTo(tool->mode, present)) { // from here on they end by Apply or Cancel
            menu.addItem(KXSuperMenuItem::separatorItem());
            present |= ModeFamily::Tool;
        }
        if (tool->mode != KXModeHand) {
            addCommands(menu, {tool->command.mark});
            continue;
        }
        addItem(
            menu, tool->command.title,
            [](KXDocument& document) { document.appState()->transitStartWithRelease(KXModeHand); },
            [](KXDocument& document, KXSuperMenuItem* item) {
                item->setChecked(document.appState()->isCurrentMode({KXModeHand}));
                return true;
            });
    }
}

// ---- View

static bool hasPanel(const char* protocol)
{
    return KXInjectorService::resolveImplementationClassForProtocol(protocol);
}

// Offers the colors that may surround the picture.
static void addBackgroundMenu(KXMenu& menu)
{
    auto* item = KXSuperMenuItem::itemWithTitle(localized("Background"));
    item->setSubmenu(KXMenu::menu());
    item->validate = [](KXSuperMenuItem* shown) {
        const auto document = currentDocument();
        if (!document || !isPictureShown(*document))
            return false;
        shown->setSubmenu(KXWindowController::sharedWindowController()
                              .mainView()
                              .previewHandler()
                              ->backgroundColorMenu());
        return true;
    };
    menu.addItem(item);
}

void KXMainMenuController::fillViewMenu(KXMenu& menu)
{
    addCommands(menu,
        {KXUIIdZoomIn, KXUIIdZoomOut, KXUIIdZoomOriginalSize, KXUIIdZoomFit, KXUIIdNotFound,
            KXUIIdToggleCompare, KXUIIdQuickCompare, KXUIIdNotFound});
    addItem(
        menu, "Show Clipped Pixels",
        [](KXDocument& document) {
            const auto state = document.appState();
            state->setClippedPixelsShown(!state->isClippedPixelsShown());
        },
        [](KXDocument& document, KXSuperMenuItem* item) {
            item->setChecked(document.appState()->isClippedPixelsShown());
            return document.appState()->isClippedPixelsModeAvailable();
        },
        key('j'));
    addBackgroundMenu(menu);
    menu.addItem(KXSuperMenuItem::separatorItem());
    addPanelItems(menu);
    addItem(
        menu, "Show Touch Strip",
        [](KXDocument& document) {
            const auto state = document.appState();
            state->setTouchStripVisible(!state->isTouchStripVisible());
        },
        [](KXDocument& document, KXSuperMenuItem* item) {
            item->setText(
                localized(document.appState()->isTouchStripVisible() ? "Hide Touch Strip"
                                                                     : "Show Touch Strip"));
            return true;
        });
    addCommands(menu,
        {KXUIIdChangeFilterCatalogVisibility, KXUIIdNotFound, KXUIIdToggleFullScreenPreview,
            KXUIIdToggleFullScreen});
}

void KXMainMenuController::addPanelItems(KXMenu& menu)
{
    using State = KXAppStateService;
    const struct {
        const char *titleToHide, *titleToShow;
        std::function<bool(const State&)> isShown;
        std::function<void(State&, bool isShown)> show;
        const char* protocol = "KXToolbarProtocol";
        KXUnicodeValues key{};
    } panels[] = {
        {"Hide Histogram", "Show Histogram", &State::isHistogramVisible,
            &State::setHistogramVisible},
        {"Hide Image Info", "Show Image Info", &State::isImageInfoAvailable,
            [](State& state, bool isShown) { state.setImageInfoAvailable(isShown, true); },
            "KXImageInfoProtocol", key('i')},
        {"Hide Layers", "Show Layers", &State::isLayersVisible, &State::setLayersVisible,
            "KXLayerListProtocol"},
        {"KXCustKeyHidePresets", "KXCustKeyShowPresets", &State::isPresetsVisible,
            [](State& state, bool isShown) { state.setPresetsVisible(isShown, true); },
            "KXPresetViewProtocol"},
        {"KXCustKeyHideSideToolbar", "KXCustKeyShowSideToolbar", &State::isAdjustersVisible,
            [](State& state, bool isShown) { state.setAdjustersVisible(isShown, true); }},
        {"KXCustKeyHideAllToolbars", "KXCustKeyShowAllToolbars",
            [](const State& state) {
                return state.isAdjustersVisible()
                    || (state.isPresetsVisible() && hasPanel("KXPresetViewProtocol"));
            },
            [](State& state, bool isShown) {
                state.setAdjustersVisible(isShown, true);
                state.setPresetsVisible(isShown, true);
            }},
    };
    for (const auto& panel : panels)
        addItem(
            menu, panel.titleToHide,
            [=](KXDocument& document) {
                panel.show(*document.appState(), !panel.isShown(*document.appState()));
            },
            [=](KXDocument& document, KXSuperMenuItem* item) {
                item->setText(localized(
                    panel.isShown(*document.appState()) ? panel.titleToHide : panel.titleToShow));
                return document.appState()->canShowPanels() && hasPanel(panel.protocol);
            },
            panel.key);
}

// ---- Help

void KXMainMenuController::fillHelpMenu(KXMenu& menu)
{
    const std::pair<const char*, const char*> links[] = {
        {"User Guide", "KXMainMenuUserGuide"},
        {"Video Tutorials", "KXMainMenuVideoTutorials"},
        {"Blog", "KXMainMenuBlog"},
        {"Log In", "KXMainMenuLogIn"},
        {"Quick Access", "KXMainMenuQuickAccess"},
        {"My Software", "KXMainMenuMySoftware"},
        {"Photo Contest", "KXMainMenuPhotoContest"},
        {"Exclusive Videos", "KXMainMenuExclusiveVideos"},
        {"Contact", "KXMainMenuContact"},
    };
    for (const auto& [title, key] : links) {
        const QString link = KXServiceUtils::externalProperties()[key].toString();
        if (!link.isEmpty())
            menu.addItem(KXSuperMenuItem::itemWithTitle(
                localized(title), [=](KXSuperMenuItem*) { openLink(link); }));
    }
    if (!KXSPluginModeManager::sharedManager().isPluginMode())
        menu.addItem(KXSuperMenuItem::itemWithTitle(localized("Install Plugins..."),
            [](KXSuperMenuItem*) { (new KXSPluginsInstallWindow)->showInWindow(window()); }));
    menu.addItem(KXSuperMenuItem::itemWithTitle(localized("About <AppName>"),
        [](KXSuperMenuItem*) { (new KXAboutWindow)->showInWindow(window()); }));
}
