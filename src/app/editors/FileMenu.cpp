#include "editors/FileMenu.h"

#include "history/KXHistoryManager.h"
#include "menus/KXAppStyleMenuItem.h"
#include "resources/KXSLocalization.h"

#include <QFileInfo>

FileMenu::FileMenu(KXBundleViewController& editor, const char* step, const char* withoutFile)
    : m_editor(editor)
    , m_step(step)
    , m_withoutFile(withoutFile)
{
}

void FileMenu::setParameter(const Parameter& parameter)
{
    if (parameter && parameter == m_parameter.lock())
        return;
    m_trial.cancel();
    m_file.cancel();
    m_parameter = parameter;
}

QString FileMenu::stepFor(const QString& path) const
{
    return m_step + ": " + (path.isEmpty() ? m_withoutFile : QFileInfo(path).completeBaseName());
}

// ---- the menu

std::shared_ptr<KXSuperMenu> FileMenu::makeMenu(const KXSuperMenuSettings& settings)
{
    auto menu = KXSuperMenu::menu(settings);
    menu->settings.applyOnMouseOver = true;
    // The editor keeps the menu, which must not keep the history of a closed document.
    const KXWeak<KXHistoryManager> history = parameter()->parent()->historyManager();
    menu->showCallback = [history] {
        if (history)
            history->startTemporaryHistoryMode();
    };
    menu->closeCallback = [history, cancel = m_guard([this] { m_trial.cancel(); })]() mutable {
        cancel();
        if (history)
            history->cancelTemporaryHistory();
    };
    return menu;
}

void FileMenu::addAction(KXSuperMenu& menu, const char* title, std::function<void()> action)
{
    auto* item = KXAppStyleMenuItem::itemWithTitle(
        localized(title), [action = std::move(action)](KXSuperMenuItem*) { action(); });
    item->implicitMouseOverAction = false;
    menu.addItem(item);
}

void FileMenu::addFile(KXSuperMenu& menu, KXSuperMenuItem* item, const QString& path)
{
    item->action = m_guard([this, path](KXSuperMenuItem*) { use(path); });
    item->highlightAction = m_guard(
        [this, path](KXSuperMenuItem*) { m_trial.use(path, parameter(), stepFor(path), nullptr); });
    item->setCheckable(true);
    menu.addItem(item);
}

// ---- a choice

void FileMenu::endTrial()
{
    m_trial.cancel();
    const auto history = parameter() ? parameter()->parent()->historyManager() : nullptr;
    if (history)
        history->cancelTemporaryHistory();
}

void FileMenu::use(const QString& path)
{
    const auto changed = parameter();
    if (!changed)
        return;
    m_trial.cancel();
    const auto history = changed->parent()->historyManager();
    const auto report = [this, path] {
        if (fileWasUsed && !path.isEmpty())
            fileWasUsed(path);
    };
    if (changed->path() == path) { // it is shown already
        if (history)
            history->applyTemporaryHistory();
        return report();
    }
    if (history)
        history->cancelTemporaryHistory();
    m_file.use(path, changed, stepFor(path), m_editor.view()->window(), report);
}
