#include "effects/KXLUTMappingEffectViewController.h"

#include "dialogs/KXDialogs.h"
#include "document/KXCommonHelper.h"
#include "effects/KXFiltersVCFactory.h"
#include "effects/KXLUTModelCollection.h"
#include "menus/KXAppStyleMenuItem.h"
#include "processes/opening.h"
#include "resources/KXSLocalization.h"
#include "resources/KXServiceUtils.h"
#include "theme/theme.h"

#include <QFileInfo>

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXLUTMappingEffectViewController>(
        {"VQRLLUTMappingEffect"});

static QString stepFor(const QString& path)
{
    return "LUT Mapping: " + QFileInfo(path).completeBaseName();
}

// ---- the view

QWidget* KXLUTMappingEffectViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(theme().margin, 0, theme().margin, 0);
    rows->setSpacing(2);
    auto* file = new QHBoxLayout;
    file->setSpacing(2);
    rows->addLayout(file);
    addOutlet(file, chooseLutButton, "chooseLutButton");
    chooseLutButton->makeMenu = [this] { return chooseLutMenu(); };
    chooseLutButton->setMaximumWidth(220);
    addOutlet(file, removeButton, "removeButton");
    removeButton->setPictogram("option_close");
    removeButton->setToolTip(localized("Remove"));
    QObject::connect(
        removeButton, &QAbstractButton::clicked, view, [this] { m_file.remove(table()); });
    file->addStretch();
    for (const char* parameter : {"Amount", "Zoom", "Contrast", "Saturation"})
        addContainer(rows, parameter);
    return view;
}

void KXLUTMappingEffectViewController::setViewModel(std::shared_ptr<KXEffectViewModel> model)
{
    m_preview.cancel();
    m_file.cancel();
    KXCustomEffectViewController::setViewModel(std::move(model));
}

std::shared_ptr<KXEffectParameter> KXLUTMappingEffectViewController::table() const
{
    const auto effect = viewModel ? viewModel->effect() : nullptr;
    return effect ? effect->parameterWithIdentifier("Texture") : nullptr;
}

void KXLUTMappingEffectViewController::updateUI()
{
    const QString path = table() ? table()->path() : QString();
    chooseLutButton->setText(
        path.isEmpty() ? localized("Choose LUT") : QFileInfo(path).completeBaseName());
    chooseLutButton->setToolTip(path);
    removeButton->setHidden(path.isEmpty());
}

// ---- the menu

std::shared_ptr<KXSuperMenu> KXLUTMappingEffectViewController::chooseLutMenu()
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    menu->settings.senderPosition = 1;
    menu->settings.applyOnMouseOver = true;
    const auto addAction = [&](const char* title, std::function<void()> action) {
        auto* item = KXAppStyleMenuItem::itemWithTitle(
            localized(title), [action = std::move(action)](KXSuperMenuItem*) { action(); });
        item->implicitMouseOverAction = false;
        menu->addItem(item);
    };
    addAction("Load Custom LUT File...", m_guard([this] { loadLutFile(); }));
    const QString link = KXServiceUtils::externalProperties()["KXDownloadNewLutsLink"].toString();
    if (!link.isEmpty())
        addAction("Download New LUT Files...", [link] { openLink(link); });

    const QString selected = table()->path();
    const QStringList recent = KXLUTModelCollection::recentLutPaths();
    if (!recent.isEmpty()) {
        menu->addItem(KXSuperMenuItem::separatorItem());
        menu->addItem(KXAppStyleMenuItem::itemWithTitle(localized("RECENT LUTS")));
        addTables(*menu, recent, selected);
    }
    menu->addItem(KXSuperMenuItem::separatorItem());
    addTables(*menu, KXLUTModelCollection::bundleLutPaths(), selected);

    // What was shown on trial stays only with a choice. The button keeps the menu, which must not
    // keep the history of a closed document.
    const KXWeak<KXHistoryManager> history = viewModel->effect()->historyManager();
    menu->showCallback = [history] { history->startTemporaryHistoryMode(); };
    menu->closeCallback = [history, cancel = m_guard([this] { m_preview.cancel(); })]() mutable {
        cancel();
        if (history)
            history->cancelTemporaryHistory();
    };
    return menu;
}

void KXLUTMappingEffectViewController::addTables(
    KXSuperMenu& menu, const QStringList& paths, const QString& selected)
{
    for (const QString& path : paths) {
        auto* item = KXAppStyleMenuItem::itemWithTitle(QFileInfo(path).completeBaseName(),
            m_guard([this, path](KXSuperMenuItem*) { selectLutWithPath(path); }));
        item->highlightAction = m_guard([this, path](KXSuperMenuItem*) {
            m_preview.use(path, table(), stepFor(path), nullptr);
        });
        item->setCheckable(true);
        item->setChecked(path == selected);
        menu.addItem(item);
    }
}

// ---- a choice

void KXLUTMappingEffectViewController::selectLutWithPath(const QString& path)
{
    const auto changed = table();
    if (!changed)
        return;
    m_preview.cancel();
    const auto history = changed->parent()->historyManager();
    if (changed->path() == path) { // it is shown already
        if (history)
            history->applyTemporaryHistory();
        return KXLUTModelCollection::addRecentLutPath(path);
    }
    if (history)
        history->cancelTemporaryHistory();
    m_file.use(path, changed, stepFor(path), view()->window(),
        [path] { KXLUTModelCollection::addRecentLutPath(path); });
}

void KXLUTMappingEffectViewController::loadLutFile()
{
    const auto panel = std::make_shared<KXFilePanel>();
    panel->allowedFileTypes = KXCommonHelper::lookupTableExtensions();
    panel->directory = KXLUTModelCollection::lastFolder();
    KXDialogs::shared().filePanel(
        panel, view()->window(), m_guard([this, panel, changed = table()](bool ok) {
            if (!ok || changed != table())
                return;
            KXLUTModelCollection::setLastFolder(panel->directory);
            selectLutWithPath(panel->URLs.front().toLocalFile());
        }));
}
