#include "dialogs/FileChoice.h"

#include "dialogs/KXDialogs.h"
#include "dialogs/packages.h"

#include <QFileDialog>
#include <QFileSystemModel>
#include <QLineEdit>
#include <QListView>

struct FileChoice::Items {
    QStringList files, folders;
    bool areThere = true;
};

FileChoice::FileChoice(const QFileDialog& dialog, const KXFilePanel& panel)
    : m_dialog(dialog)
    , m_panel(panel)
{
}

QLineEdit* FileChoice::nameField() const { return m_dialog.findChild<QLineEdit*>("fileNameEdit"); }

// Qt marks the shown folder itself when the name is emptied.
QStringList FileChoice::markedPaths() const
{
    const auto* list = m_dialog.findChild<QListView*>("listView");
    QStringList paths;
    for (const QModelIndex& item : list->selectionModel()->selectedRows()) {
        if (item.parent() == list->rootIndex())
            paths << item.data(QFileSystemModel::FilePathRole).toString();
    }
    return paths;
}

void FileChoice::nameMarks()
{
    m_markedNames.reset();
    if (m_dialog.focusWidget() == nameField())
        return;
    QStringList names;
    for (const QString& path : markedPaths()) {
        if (!m_panel.canChooseFiles || !isPlainFolder(path, m_panel.allowedFileTypes))
            names << QFileInfo(path).fileName();
    }
    const QSignalBlocker marksStay(nameField());
    nameField()->setText(names.size() > 1 ? '"' + names.join(R"(" ")") + '"' : names.value(0));
    m_markedNames = nameField()->text(); // has no room for thousands
}

QString FileChoice::pathOf(QString name) const
{
    if (name == "~" || name.startsWith("~/"))
        name.replace(0, 1, QDir::homePath());
    return QDir::cleanPath(m_dialog.directory().absoluteFilePath(name));
}

// Several names are typed in quotes, but the name of a marked file may have some, too.
FileChoice::Items FileChoice::items() const
{
    QStringList paths;
    if (nameField()->text() == m_markedNames) {
        paths = markedPaths();
    } else {
        for (const QString& name : nameField()->text().split('"')) {
            if (!name.trimmed().isEmpty())
                paths << pathOf(name);
        }
    }
    Items items;
    for (const QString& path : paths) {
        items.areThere &= QFileInfo::exists(path);
        (isPlainFolder(path, m_panel.allowedFileTypes) ? items.folders : items.files) << path;
    }
    return items;
}

QStringList FileChoice::shownFolder() const
{
    const QString path = m_dialog.findChild<QFileSystemModel*>()->rootPath();
    return path.isEmpty() ? QStringList() : QStringList(path); // empty: the list of all disks
}

QStringList FileChoice::toOpen() const
{
    const auto [files, folders, areThere] = items();
    if (!areThere)
        return {};
    if (!m_panel.canChooseFiles)
        return files.isEmpty() && folders.isEmpty() ? shownFolder() : folders;
    if (files.isEmpty())
        return folders.size() == 1 ? folders : QStringList();
    return m_panel.canChooseDirectories ? files + folders : files;
}

QStringList FileChoice::foldersToAdd() const
{
    const auto [files, folders, areThere] = items();
    if (!areThere)
        return {};
    return folders.isEmpty() ? shownFolder() : folders;
}
