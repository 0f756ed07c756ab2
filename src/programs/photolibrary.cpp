// Stands in for a photo library, because none on this system knows our extension or our plug-in:
//
//     photolibrary picture result            edits a picture with the extension
//     photolibrary --plugin pictures...      edits pictures, or merges them, with the plug-in
//
// It ends with 0 when there is a result.

#include "document/BuildFeatures.h"
#include "files/freeName.h"
#include "files/replacing.h"
#include "opening/settingUp.h"
#include "photos/KXApertureEditPlugin.h"
#include "photos/PhotoEditingViewController.h"

#include <QApplication>
#include <QDir>
#include <QPushButton>
#include <QTemporaryDir>
#include <QVBoxLayout>

// ---- the extension

namespace {

struct Photo : PHContentEditingInput {
    QString picture, result;
    QUrl fullSizeImageURL() const override { return QUrl::fromLocalFile(picture); }
    QUrl renderedContentURL() const override { return QUrl::fromLocalFile(result); }
};

}

static QPushButton* addButton(QLayout* row, const QString& title, std::function<void()> action)
{
    auto* button = new QPushButton(title);
    button->setFocusPolicy(Qt::NoFocus);
    QObject::connect(button, &QPushButton::clicked, button, std::move(action));
    row->addWidget(button);
    return button;
}

static int editWithExtension(const QString& picture, const QString& result)
{
    BuildFeatures::shared() = {false, false, false, false};
    PhotoEditingViewController extension;
    QWidget window;
    auto* rows = new QVBoxLayout(&window);
    rows->setContentsMargins({});
    auto* bar = new QHBoxLayout;
    bar->setContentsMargins(8, 8, 8, 0);
    rows->addLayout(bar);
    rows->addWidget(extension.view(), 1);
    addButton(bar, "Cancel", [&] {
        extension.cancelContentEditing();
        QCoreApplication::exit(1);
    });
    bar->addStretch();
    addButton(bar, "Done", [&] {
        extension.finishContentEditingWithCompletionHandler([](const auto& output) {
            if (output)
                QCoreApplication::exit(0);
        });
    })->setDefault(true);

    const auto photo = std::make_shared<Photo>();
    photo->picture = picture;
    photo->result = result;
    extension.startContentEditingWithInput(photo);
    window.resize(1280, 800);
    window.show();
    return QApplication::exec();
}

// ---- the plug-in

namespace {

// Its versions are files: the editable ones in a folder of their own.
class Library : public ApertureEditManager {
public:
    explicit Library(const QStringList& pictures)
        : m_pictures(pictures)
    {
    }
    ApertureEditPlugIn* plugin = nullptr;

    QStringList selectedVersionIds() override { return m_pictures; }
    bool canImport() override { return true; }
    QList<QVariantMap> editableVersionsOfVersions(const QStringList& versions, bool) override
    {
        QList<QVariantMap> copies;
        for (const QString& picture : versions) {
            const QString copy = m_copies.filePath(QFileInfo(picture).fileName());
            if (copyFile(picture, copy))
                copies << QVariantMap{
                    {"kExportKeyUniqueID", copy}, {"kExportKeyReferencedMasterPath", picture}};
        }
        return copies;
    }
    QString pathOfEditableFileForVersion(const QString& version) override { return version; }
    void deleteVersions(const QStringList& versions) override
    {
        for (const QString& copy : versions)
            QFile::remove(copy);
    }

    // Beside the first photograph.
    void importImageAtPath(const QString& path, bool, const QStringList&) override
    {
        const QFileInfo result(path);
        const QDir folder = QFileInfo(m_pictures.first()).dir();
        const QString name = freeName(result.completeBaseName(),
            [&](const QString& free) { return folder.exists(free + '.' + result.suffix()); });
        const QString place = folder.filePath(name + '.' + result.suffix());
        callLater(0, [=, this] {
            if (copyFile(path, place))
                plugin->didImportImageAtPath(path, place);
            else
                plugin->didNotImportImageAtPath(path, savingFailure(place, {}).text);
        });
    }
    void endEditSession() override { QCoreApplication::exit(0); }
    void cancelEditSession() override { QCoreApplication::exit(1); }

private:
    const QStringList m_pictures;
    const QTemporaryDir m_copies;
};

}

static int editWithPlugin(const QStringList& pictures)
{
    Library library(pictures);
    KXApertureEditPlugin plugin(library);
    library.plugin = &plugin;
    plugin.editWindow()->show();
    plugin.beginEditSession();
    return QApplication::exec();
}

int main(int argc, char** argv)
{
    QStringList arguments;
    for (int i = 1; i < argc; ++i)
        arguments << QFile::decodeName(argv[i]);
    argc = 1; // Qt has a --plugin of its own
    const QApplication application(argc, argv);
    QApplication::setApplicationDisplayName("Photo Library");
    QApplication::setQuitOnLastWindowClosed(false); // that would count as done
    QObject::connect(&application, &QGuiApplication::lastWindowClosed, &application,
        [] { QCoreApplication::exit(1); });
    const bool isPlugin = arguments.removeAll("--plugin") > 0;
    if (arguments.isEmpty() || (!isPlugin && arguments.size() != 2)) {
        qWarning("Usage: photolibrary picture result, or photolibrary --plugin pictures...");
        return 1;
    }
    for (QString& path : arguments)
        path = QDir::current().absoluteFilePath(path);
    setUpUserData();
    setUpWindows();
    return isPlugin ? editWithPlugin(arguments) : editWithExtension(arguments[0], arguments[1]);
}
