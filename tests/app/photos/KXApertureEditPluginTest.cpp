#include "photos/KXApertureEditPlugin.h"

#include "KXScriptedDialogs.h"
#include "time/KXTestClock.h"
#include "wait.h"

#include <QDir>
#include <QStandardPaths>
#include <QTemporaryDir>

namespace {

// A library with these pictures selected. It imports what comes, or refuses.
struct Library : ApertureEditManager {
    QStringList paths;
    bool imports = true, refuses = false;
    ApertureEditPlugIn* plugin = nullptr;
    QStringList events;
    QByteArray imported;

    QStringList selectedVersionIds() override { return paths; }
    bool canImport() override { return imports; }
    QList<QVariantMap> editableVersionsOfVersions(const QStringList& versions, bool) override
    {
        QList<QVariantMap> copies;
        for (const QString& path : versions)
            copies << QVariantMap{
                {"kExportKeyUniqueID", path + '!'}, {"kExportKeyReferencedMasterPath", path}};
        return copies;
    }
    QString pathOfEditableFileForVersion(const QString& version) override { return version; }
    void deleteVersions(const QStringList& versions) override
    {
        events << "delete " + versions.join(' ');
    }
    void importImageAtPath(const QString& path, bool, const QStringList&) override
    {
        events << "import " + QFileInfo(path).fileName();
        QFile file(path);
        EXPECT_TRUE(file.open(QFile::ReadOnly));
        imported = file.readAll();
        callLater(0, [=, this] {
            refuses ? plugin->didNotImportImageAtPath(path, "No room.")
                    : plugin->didImportImageAtPath(path, "new");
        });
    }
    void endEditSession() override { events << "end"; }
    void cancelEditSession() override { events << "cancel"; }
};

class KXApertureEditPluginTest : public testing::Test {
protected:
    // The application is a line of shell, which finds its arguments one by one in the given file.
    void install(const QString& work)
    {
        const QString applications
            = QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation);
        QDir().mkpath(applications);
        QFile program(folder.filePath("lyrafen")),
            entry(applications + "/com.tarvell.lyrafen2018.desktop");
        ASSERT_TRUE(program.open(QFile::WriteOnly) && entry.open(QFile::WriteOnly));
        program.write("#!/bin/sh\nprintf '%s|' \"$@\" | tr -d '\\r\\n' >" + arguments.toUtf8()
            + "\n" + work.toUtf8());
        program.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        entry.write("[Desktop Entry]\nExec=" + program.fileName().toUtf8() + " %F\n");
    }
    QStringList editingOf(const QStringList& paths)
    {
        library.paths = paths;
        KXApertureEditPlugin plugin(library);
        library.plugin = &plugin;
        {
            KXTestClock clock;
            plugin.beginEditSession();
            clock.advance(0.5);
        }
        EXPECT_TRUE(processEventsUntil([this] {
            return !library.events.isEmpty()
                && QStringList{"end", "cancel"}.contains(library.events.last());
        }));
        return std::exchange(library.events, {});
    }
    QStringList receivedArguments()
    {
        QFile file(arguments);
        EXPECT_TRUE(file.open(QFile::ReadOnly));
        return QString::fromUtf8(file.readAll()).split('|');
    }

    QTemporaryDir folder;
    const QString arguments = folder.filePath("arguments");
    Library library;
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
};

QString base64(const QString& text) { return text.toUtf8().toBase64(); }

}

TEST_F(KXApertureEditPluginTest, BringsTheResultIntoTheLibrary)
{
    install("result=$(echo \"$2\" | base64 -di); printf new >\"$result\"; echo Apply");
    const QStringList paths{"/a/harbor one.CR2", "/a/é.CR2"};
    EXPECT_EQ(editingOf(paths),
        QStringList(
            {"import harbor one_Lyrafen2018.tiff", "delete /a/harbor one.CR2! /a/é.CR2!", "end"}));
    EXPECT_EQ(library.imported, "new");

    const QStringList received = receivedArguments();
    ASSERT_EQ(received.size(), 11);
    EXPECT_EQ(received[0], "-KXResPath");
    EXPECT_EQ(received[3], base64("18:/a/harbor one.CR2!10:/a/é.CR2!"));
    EXPECT_EQ(
        received.mid(4, 2), QStringList({"-KXPluginOriginalImageName", "harbor one_Lyrafen2018"}));
    EXPECT_EQ(received.mid(8, 2), QStringList({"-KXAperturePluginOwner", "-KXPluginMode"}));
    const QString result = QString::fromUtf8(QByteArray::fromBase64(received[1].toUtf8()));
    EXPECT_FALSE(QFileInfo::exists(QFileInfo(result).path()));

    // Each session has a folder that nobody else can read.
    library.refuses = true;
    dialogs.alertAnswers = {{}};
    EXPECT_EQ(editingOf({"/a.tif"}).last(), "cancel");
    const QString kept = QString::fromUtf8(QByteArray::fromBase64(receivedArguments()[1].toUtf8()));
    EXPECT_TRUE(QFileInfo::exists(kept));
    EXPECT_NE(QFileInfo(kept).path(), QFileInfo(result).path());
    EXPECT_EQ(QFile::permissions(QFileInfo(kept).path()) & 0x77, 0);
    EXPECT_TRUE(dialogs.alerts.back().informativeText.contains(kept));
}

TEST_F(KXApertureEditPluginTest, EndsEachSessionOnce)
{
    const struct {
        const char *what, *work;
        QStringList paths;
        bool imports;
        QStringList events;
    } cases[] = {
        {"cancelled", "echo Cancel", {"/a.tif"}, true, {"delete /a.tif!", "cancel"}},
        {"no answer", "exit 1", {"/a.tif"}, true, {"delete /a.tif!", "cancel"}},
        {"another system's line", "printf 'Apply\\r\\n'", {"/a.tif"}, true,
            {"delete /a.tif!", "cancel"}},
        {"edited in place", "echo Apply", {"/a.tif", "/b.tif"}, false, {"delete /b.tif!", "end"}},
        {"nothing selected", "", {}, true, {"cancel"}},
    };
    for (const auto& [what, work, paths, imports, events] : cases) {
        install(work);
        library.imports = imports;
        EXPECT_EQ(editingOf(paths), events) << what;
    }
}
