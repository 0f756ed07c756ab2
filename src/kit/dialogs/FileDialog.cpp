#include "dialogs/FileDialog.h"

#include "controls/formControls.h"
#include "dialogs/PanelFiles.h"
#include "dialogs/packages.h"
#include "files/freeName.h"
#include "files/replacing.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

#include <QAbstractItemView>
#include <QCompleter>
#include <QDialogButtonBox>
#include <QFileSystemModel>
#include <QGridLayout>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QScrollBar>
#include <QSplitter>
#include <QStandardPaths>
#include <QTreeView>

static QString withoutExtension(const QString& name, const QStringList& types)
{
    return name.chopped(extensionOf(name, types).size());
}

FileDialog::FileDialog(std::shared_ptr<KXFilePanel> panel, ThumbnailReader reader, QWidget* window)
    : QFileDialog(window)
    , m_panel(std::move(panel))
    , m_accessoryView(m_panel->accessoryView)
    , m_choice(*this, *m_panel)
{
    configureMode();
    arrangeFiles(std::move(reader));
    if (!m_panel->title.isEmpty())
        setWindowTitle(m_panel->title);
    else if (fileMode() == Directory)
        setWindowTitle(localized("Choose Folder"));
    configureButtons();
    arrangeRows();
    arrangeColumns();
    arrangeThumbnails();
    showFirstFolder();
    typesDidChange();

    m_panel->URLs.clear();
    m_panel->changed = m_guard([this] { typesDidChange(); });
    connect(this, &QFileDialog::directoryEntered, this, &FileDialog::directoryDidEnter);
    connect(m_nameField, &QLineEdit::textEdited, this, &FileDialog::nameDidEdit);
    connect(m_nameField, &QLineEdit::textChanged, this, &FileDialog::updateButtons);
    if (fileMode() != AnyFile) {
        const auto* marks = findChild<QListView*>("listView")->selectionModel();
        const auto change = &QItemSelectionModel::selectionChanged;
        disconnect(marks, change, this, nullptr); // Qt leaves the names of old marks
        connect(marks, change, this, [this] {
            m_choice.nameMarks();
            updateButtons();
        });
    }
    connect(findChild<QFileSystemModel*>(), &QFileSystemModel::rootPathChanged, this,
        [this](const QString& path) {
            if (m_nameField->text() == m_proposedName)
                proposeName(path);
            updateButtons();
        });
    updateButtons();
}

FileDialog::~FileDialog()
{
    if (m_accessoryView)
        m_accessoryView->setParent(nullptr);
}

void FileDialog::configureMode()
{
    setOption(DontUseNativeDialog);
    setAcceptMode(m_panel->saves ? AcceptSave : AcceptOpen);
    if (!m_panel->canChooseFiles)
        setFileMode(Directory);
    else if (m_panel->saves)
        setFileMode(AnyFile);
    else
        setFileMode(m_panel->allowsMultipleSelection ? ExistingFiles : ExistingFile);
    m_nameField = findChild<QLineEdit*>("fileNameEdit");
}

void FileDialog::arrangeFiles(ThumbnailReader reader)
{
    static PackageTypes& types = *new PackageTypes; // threads of closed panels may still ask it
    setIconProvider(&types);
    const auto canChoose = [panel = m_panel](const QString& path) {
        return panel->canChooseFiles && !extensionOf(path, panel->allowedFileTypes).isEmpty();
    };
    setProxyModel(new PanelFiles(canChoose, std::move(reader), this));
}

void FileDialog::configureButtons()
{
    auto* buttons = findChild<QDialogButtonBox*>("buttonBox");
    buttons->setOrientation(Qt::Horizontal);
    // Qt's own button reads "Open" as soon as the name is that of a folder, as documents are, and
    // is lit when several folders are marked, which can't be opened.
    delete buttons->button(m_panel->saves ? QDialogButtonBox::Save : QDialogButtonBox::Open);
    const char* title = m_panel->saves ? "Save" : fileMode() == Directory ? "&Choose" : "&Open";
    m_acceptButton = buttons->addButton(localized(title), QDialogButtonBox::AcceptRole);
    if (m_panel->canChooseFiles && m_panel->canChooseDirectories) {
        m_addButton = buttons->addButton(localized("Add Folder"), QDialogButtonBox::ActionRole);
        connect(
            m_addButton, &QPushButton::clicked, this, [this] { answer(m_choice.foldersToAdd()); });
    }
    for (QAbstractButton* button : buttons->buttons())
        button->setIcon({});
}

void FileDialog::arrangeRows()
{
    findChild<QWidget*>("fileTypeLabel")->hide(); // the accessory view chooses the type
    findChild<QWidget*>("fileTypeCombo")->hide();

    setLabelText(LookIn, localized("Folder")); // written like those of the accessory views
    setLabelText(FileName, localized(fileMode() == Directory ? "Name" : "File name"));
    for (const char* label : {"lookInLabel", "fileNameLabel"})
        setTextColor(findChild<QWidget*>(label), theme().secondaryText);

    // The name stands above the files, so that its suggestions hide no button.
    auto* rows = static_cast<QGridLayout*>(layout());
    rows->addWidget(findChild<QWidget*>("fileNameLabel"), 1, 0);
    rows->addWidget(m_nameField, 1, 1, 1, 2);
    rows->addWidget(findChild<QWidget*>("splitter"), 2, 0, 1, 3);
    if (m_accessoryView)
        rows->addWidget(m_accessoryView, 4, 0, 1, 3);
    auto* buttons = findChild<QDialogButtonBox*>("buttonBox");
    buttons->setParent(nullptr); // Tab reaches them in the order in which they come here
    rows->addWidget(buttons, 5, 0, 1, 3);
    rows->setColumnStretch(1, 1);
    rows->setColumnMinimumWidth(0, 82); // where the controls of the accessory views begin
    rows->setContentsMargins(16, 16, 16, 12);
    rows->setSpacing(10);
    resize(860, 580);
}

void FileDialog::arrangeColumns()
{
    findChild<QSplitter*>("splitter")->setSizes({150, 700});
    auto* table = findChild<QTreeView*>("treeView");
    table->setUniformRowHeights(true); // asks for the pictures in view only
    QHeaderView* columns = table->header();
    columns->setStretchLastSection(false);
    // The columns are measured anew for each picture that comes, so by the rows in view only.
    columns->setResizeContentsPrecision(0);
    connect(table->verticalScrollBar(), SIGNAL(valueChanged(int)), columns, SLOT(resizeSections()));
    columns->setSectionResizeMode(QHeaderView::ResizeToContents);
    columns->setSectionResizeMode(0, QHeaderView::Stretch);
}

// Whoever looks for a photograph sees them all, with their names below.
void FileDialog::arrangeThumbnails()
{
    auto* list = findChild<QListView*>("listView");
    list->setViewMode(QListView::IconMode);
    list->setMovement(QListView::Static);
    list->setIconSize({152, 114});
    list->setGridSize({164, 148}); // four in a row
    list->setUniformItemSizes(true); // asks for the pictures in view only
    static_cast<QListView*>(m_nameField->completer()->popup())->setUniformItemSizes(true);
    list->setTextElideMode(Qt::ElideMiddle);
    list->setSpacing(0);
    if (!m_panel->saves)
        setViewMode(List);
    if (fileMode() == ExistingFile || fileMode() == ExistingFiles) {
        list->installEventFilter(this);
        findChild<QTreeView*>("treeView")->installEventFilter(this);
    }
}

void FileDialog::showFirstFolder()
{
    QString path = m_panel->directory;
    if (path.isEmpty())
        path = QStandardPaths::writableLocation(QStandardPaths::PicturesLocation);
    while (!QFileInfo(path).isDir()) // the folder of a file, or a card that was taken out
        path = QFileInfo(path).path();
    setDirectory(path);
}

void FileDialog::typesDidChange()
{
    const QStringList& types = m_panel->allowedFileTypes;
    const QString name = m_nameField->text();
    if (fileMode() != Directory)
        setNameFilter(types.isEmpty() ? "*" : "*." + types.join(" *."));
    if (fileMode() != AnyFile)
        return;

    const QString bareName = withoutExtension(withOneExtension(name), m_types);
    m_types = types;
    if (name == m_proposedName)
        proposeName(directory());
    else
        showName(bareName);
}

// "Garden 2" where something is called "Garden", in whatever letters: other systems don't tell them
// apart.
static QString nameToPropose(const QDir& folder, const QString& name, const QString& extension)
{
    QSet<QString> taken;
    for (const QString& item : folder.entryList(allItems))
        taken << item.toLower();
    return freeName(
        name, [&](const QString& free) { return taken.contains((free + extension).toLower()); });
}

void FileDialog::proposeName(const QDir& folder)
{
    if (fileMode() != AnyFile)
        return;
    const QString name
        = withoutExtension(QString(m_panel->nameFieldString).replace('/', '-'), m_types);
    showName(name.isEmpty() ? name : nameToPropose(folder, name, extension()));
    m_proposedName = m_nameField->text();
}

QString FileDialog::extension() const { return m_types.isEmpty() ? "" : '.' + m_types.first(); }

QString FileDialog::withOneExtension(const QString& name) const
{
    if (extensionOf(name, m_types).isEmpty())
        return name + extension();
    const QString shorter = withoutExtension(name, m_types);
    return extensionOf(shorter, m_types).isEmpty() ? name : withOneExtension(shorter);
}

// Who types "a.jpg" leaves the ".jpg" behind it that stands there already.
void FileDialog::nameDidEdit(const QString& name)
{
    const QString shorter = fileMode() == AnyFile ? withOneExtension(name) : name;
    if (shorter.size() >= name.size())
        return;
    const int cursor = m_nameField->cursorPosition();
    m_nameField->setText(shorter);
    m_nameField->setCursorPosition(cursor);
}

void FileDialog::showName(const QString& name)
{
    m_nameField->setText(name + extension());
    m_nameField->setSelection(0, int(name.size()));
}

void FileDialog::updateButtons()
{
    m_acceptButton->setEnabled(fileMode() == AnyFile || !m_choice.toOpen().isEmpty());
    if (m_addButton)
        m_addButton->setEnabled(!m_choice.foldersToAdd().isEmpty());
}

void FileDialog::directoryDidEnter(const QString& path)
{
    if (fileMode() == Directory || isPlainFolder(path, m_panel->allowedFileTypes))
        return;
    setDirectory(QFileInfo(path).path());
    m_nameField->setText(QFileInfo(path).fileName());
    accept();
}

void FileDialog::accept()
{
    if (fileMode() == AnyFile)
        return acceptNewFile();

    const QStringList paths = m_choice.toOpen();
    if (paths.isEmpty())
        return;
    if (fileMode() == Directory || !isPlainFolder(paths[0], m_panel->allowedFileTypes))
        return answer(paths);
    setDirectory(paths[0]);
    m_nameField->text() == ".." ? m_nameField->selectAll() : m_nameField->clear();
    m_nameField->completer()->popup()->hide(); // its files are seen already
}

// Qt's lists would open the item that has the focus, whatever is marked.
bool FileDialog::eventFilter(QObject* view, QEvent* event)
{
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
    const bool isReturn = key == Qt::Key_Return || key == Qt::Key_Enter;
    if (!isReturn || view != focusWidget()) // else a file is being renamed
        return QFileDialog::eventFilter(view, event);
    accept();
    return true;
}

void FileDialog::acceptNewFile()
{
    const QString name = m_nameField->text();
    QString path = m_choice.pathOf(name);
    const bool isPath = name.isEmpty() || name == ".." || name == "~" || name.contains('/');
    if (isPath && isPlainFolder(path, m_types)) {
        setDirectory(path);
        proposeName(directory()); // the path stood in its place
        m_nameField->completer()->popup()->hide();
        return;
    }

    path = withOneExtension(path);
    const QFileInfo folder(QFileInfo(path).path());
    if (!folder.isDir() || !folder.isWritable())
        return refuse(folder);
    QFileInfo::exists(path) ? askToReplace(path) : answer({path});
}

void FileDialog::askToReplace(const QString& path)
{
    const bool isOriginal = std::ranges::any_of(m_panel->originals,
        [file = QFileInfo(path)](const QString& original) { return file == QFileInfo(original); });
    const QString message = isOriginal
        ? localized("“%1” is the original photograph. Do you want to replace it?")
        : localized("“%1” already exists. Do you want to replace it?");
    const KXAlert question{
        .messageText = message.arg(QFileInfo(path).fileName()),
        .informativeText = isOriginal
            ? localized("The original photograph will be gone. It can't be brought back.")
            : localized("Replacing it overwrites its current contents."),
        .buttons = {localized("Cancel"), localized("Replace")},
    };
    KXDialogs::shared().alert(question, this, m_guard([this, path](KXAlertAnswer given) {
        if (given.button == 1)
            answer({path});
    }));
}

// Here one can still choose another folder; afterwards all the work would be for nothing.
void FileDialog::refuse(const QFileInfo& folder)
{
    const QString problem = folder.isDir()
        ? localized("You don't have permission to save in the folder “%1”.")
        : localized("There is no folder “%1”.");
    KXDialogs::shared().alert({.messageText = problem.arg(folder.filePath()),
                                  .informativeText = localized("Choose another folder.")},
        this, [](KXAlertAnswer) {});
}

// Files may be typed with the path of a folder that isn't shown.
static QString folderOf(const QString& path, const QStringList& documentTypes)
{
    return isPlainFolder(path, documentTypes) ? path : QFileInfo(path).path();
}

void FileDialog::answer(const QStringList& paths)
{
    for (const QString& path : paths)
        m_panel->URLs << QUrl::fromLocalFile(path);
    QDialog::accept();
}

void FileDialog::done(int result)
{
    const QString shown = directory().path(), path = m_panel->URLs.value(0).toLocalFile();
    const bool isInside = path.isEmpty() || QFileInfo(path).path() == shown;
    m_panel->directory = isInside ? shown : folderOf(path, m_panel->allowedFileTypes);
    QFileDialog::done(result);
}
