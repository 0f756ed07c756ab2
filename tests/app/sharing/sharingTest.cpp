#include "../opening/OpeningTest.h"

#include "menuItems.h"
#include "picturefiles/PictureFile.h"
#include "sharing/KXShareManager.h"
#include "sharing/KXVelShareModel.h"
#include "sharing/handingOver.h"

#include <QGuiApplication>
#include <QStandardPaths>

#include <filesystem>

static void write(const QString& path, const QByteArray& text)
{
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(text) == text.size());
    file.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

static bool isPainterOffered() // there may be other programs
{
    return std::ranges::count(
        KXShareManager::exportSharingObjects(), QString("Painter"), &KXSharingObject::title);
}

namespace {

// A desktop with a mail program and a painter, which note what file they are given.
struct SharingTest : OpeningTest {
    SharingTest()
    {
        const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
        write(data + "/applications/painter.desktop",
            "[Desktop Entry]\nType=Application\nName=Painter\nExec=" + data.toUtf8()
                + "/paint %f\nMimeType=image/tiff;x-scheme-handler/mailto;\n");
        write(data + "/applications/mimeinfo.cache",
            "[MIME Cache]\nimage/tiff=painter.desktop;\n"
            "x-scheme-handler/mailto=painter.desktop;\n");
        const QByteArray note
            = "\" >" + told.toUtf8() + ".new; mv " + told.toUtf8() + ".new " + told.toUtf8();
        write(data + "/paint", "#!/bin/sh\nprintf %s \"$1" + note);
        write(folder.filePath("xdg-email"), "#!/bin/sh\nprintf %s \"$*" + note);
        qputenv("PATH", folder.path().toUtf8() + ':' + path);
        EXPECT_TRUE(processEventsUntil(isPainterOffered)); // the desktop notices it after a moment
    }
    ~SharingTest() override { qputenv("PATH", path); }

    void choose(const QStringList& titles)
    {
        const auto popup = KXVelShareModel(whileItLives(document())).shareController();
        KXSuperMenu* menu = popup.get();
        for (const QString& title : titles.first(titles.size() - 1)) {
            menu = static_cast<KXSuperMenu*>(itemOf(*menu, title)->menu());
            menu->menuNeedsUpdate();
        }
        menu->choose(itemOf(*menu, titles.last()));
    }
    QString toldPath()
    {
        EXPECT_TRUE(processEventsUntil([&] { return QFileInfo::exists(told) && isUsable(); }));
        QFile file(told);
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        const QString text = QString::fromUtf8(file.readAll());
        file.remove();
        return text.startsWith("--attach ") ? text.mid(9) : text;
    }

    const QByteArray path = qgetenv("PATH");
    const QString told = folder.filePath("told");
};

} // namespace

TEST_F(SharingTest, EachReceiverGetsAFileOfItsOwn)
{
    open({photograph("Bär & attach=%2Fetc%2Fpasswd,'x' 1.tif")});
    const struct {
        QStringList titles;
        QString name; // mail gets one that adds no other file
        int colorSpace, elementType;
    } cases[] = {
        {{"Mail"}, "Bär___attach__2Fetc_2Fpasswd__x__1_edit.jpeg", 1, CV_8UC3},
        {{"Open In", "Painter"}, "Bär & attach=%2Fetc%2Fpasswd,'x' 1_edit.tiff", 0, CV_16UC3},
    };
    for (const auto& [titles, name, colorSpace, elementType] : cases) {
        choose(titles);
        const QFileInfo first(toldPath());
        EXPECT_EQ(first.fileName(), name);
        EXPECT_FALSE(QFileInfo(first.path()).permission(QFile::ReadGroup | QFile::ReadOther));
        const Result<PictureFile> file = readPictureFile(first.filePath());
        ASSERT_TRUE(file) << name.toStdString();
        EXPECT_EQ(file->pixels.type(), elementType);
        EXPECT_EQ(file->profile->name(), ColorProfile::withCode(colorSpace)->name());
        EXPECT_EQ(file->info.size, QSize(300, 200));

        document()->imageProcessor()->rotateFlip(Turn::Left);
        choose(titles);
        EXPECT_EQ(readPictureFile(toldPath())->info.size, QSize(200, 300));
        EXPECT_EQ(readPictureFile(first.filePath())->info.size, QSize(300, 200));
        document()->imageProcessor()->rotateFlip(Turn::Right);
    }
}

TEST_F(SharingTest, OffersOnlyOtherPrograms)
{
    EXPECT_TRUE(isPainterOffered());
    const QString name = QGuiApplication::desktopFileName();
    QGuiApplication::setDesktopFileName("painter");
    EXPECT_FALSE(isPainterOffered());
    QGuiApplication::setDesktopFileName(name);
}

TEST_F(SharingTest, TellsWhatDoesNotWork)
{
    open({photograph("a.tif")});
    const QByteArray cache = qgetenv("XDG_CACHE_HOME");
    qputenv("XDG_CACHE_HOME", "/dev/null");
    dialogs.alertAnswers = {{}};
    choose({"Mail"});
    EXPECT_EQ(dialogs.alerts.size(), 1);
    qputenv("XDG_CACHE_HOME", cache);

    const auto expectReason = [&](const char* reason) {
        dialogs.alertAnswers = {{}};
        choose({"Mail"});
        EXPECT_TRUE(processEventsUntil([&] { return dialogs.alertAnswers.empty(); }));
        EXPECT_TRUE(dialogs.alerts.back().messageText.contains("Mail"));
        EXPECT_TRUE(dialogs.alerts.back().informativeText.contains(reason)) << reason;
    };
    write(folder.filePath("xdg-email"), "#!/bin/sh\necho No account >&2\nexit 4");
    expectReason("No account");
    write(folder.filePath("xdg-email"), "#!/bin/sh\nexit 4");
    expectReason("xdg-email");
    QFile::remove(folder.filePath("xdg-email"));
    qputenv("PATH", "/nowhere");
    expectReason("No such file");
}

TEST(handingOver, RemovesWhatNobodyHasTouchedForAWeek)
{
    const struct {
        const char* what;
        int ageOfFolder, ageOfFile; // days
        bool stays;
    } cases[] = {
        {"old", 8, 8, false},
        {"new", 6, 6, true},
        {"edited since", 8, 1, true},
    };
    QList<QString> folders;
    for (const auto& [what, ageOfFolder, ageOfFile, stays] : cases) {
        folders << *newFolderToHandOver();
        const std::filesystem::path folder = folders.last().toStdString();
        write(folders.last() + "/a.tiff", "light");
        const auto now = std::filesystem::file_time_type::clock::now();
        std::filesystem::last_write_time(
            folder / "a.tiff", now - std::chrono::hours(24 * ageOfFile));
        std::filesystem::last_write_time(folder, now - std::chrono::hours(24 * ageOfFolder));
    }
    removeOldHandedOverFiles();
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(QFileInfo::exists(folders[i]), cases[i].stays) << cases[i].what;
}
