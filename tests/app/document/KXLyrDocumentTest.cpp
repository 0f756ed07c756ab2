#include "document/KXLyrDocument.h"

#include "KXScriptedDialogs.h"
#include "TooLargePicture.h"
#include "document/KXDocumentController.h"
#include "document/KXExportService.h"
#include "files/urls.h"
#include "tables/KXMode.h"
#include "wait.h"

#include <QTemporaryDir>

// As a host program edits a picture in a window of its own.
TEST(KXLyrDocument, OpensWithoutWindowAndController)
{
    const QTemporaryDir folder;
    const auto photograph = [&](const QString& name, int light) {
        QImage picture(120, 80, QImage::Format_RGB32);
        picture.fill(QColor(light, light, light));
        picture.save(folder.filePath(name));
        return folder.filePath(name);
    };
    const QStringList set{
        photograph("a.png", 40), photograph("b.png", 90), photograph("c.png", 180)};
    const struct {
        const char* what;
        QStringList paths;
        LoadEnd end;
    } cases[] = {
        {"one photograph", {set[0]}, LoadEnd::Loaded},
        {"exposures", set, LoadEnd::Loaded},
        {"a file that has gone", {folder.filePath("gone.png")}, LoadEnd::Failed},
        {"no picture", {folder.path()}, LoadEnd::Failed},
    };
    ASSERT_EQ(KXDocumentController::sharedDocumentController(), nullptr);
    for (const auto& [what, paths, expected] : cases) {
        const auto document = std::make_shared<KXLyrDocument>();
        document->setPhotographs(URLsArray(paths), KXHDRSettings::defaultSettings());
        std::optional<LoadEnd> end;
        QString problem;
        document->load([&](LoadEnd how, const KXAlert& told) {
            end = how;
            problem = told.messageText;
        });
        ASSERT_TRUE(processEventsUntil([&] { return end.has_value(); })) << what;
        EXPECT_EQ(*end, expected) << what;
        EXPECT_EQ(problem.isEmpty(), expected == LoadEnd::Loaded) << what;
        EXPECT_EQ(document->documentLoaded(), expected == LoadEnd::Loaded) << what;
        EXPECT_EQ(document->appState()->currentMode(), KXModeHand) << what;
        document->close();
    }
}

TEST(KXLyrDocument, TellsThatALoadWasCancelled)
{
    const QTemporaryDir folder;
    QImage(120, 80, QImage::Format_RGB32).save(folder.filePath("a.png"));
    auto document = std::make_shared<KXLyrDocument>();
    document->setPhotographs(
        URLsArray({folder.filePath("a.png")}), KXHDRSettings::defaultSettings());
    std::vector<LoadEnd> ends;
    document->load([&](LoadEnd end, const KXAlert&) { ends.push_back(end); });
    document->close();
    document = nullptr;
    EXPECT_TRUE(processEventsUntil([&] { return !ends.empty(); }));
    EXPECT_EQ(ends, std::vector{LoadEnd::Cancelled});
}

TEST(KXLyrDocument, ExportsNoSmallVersionButSavesTheWork)
{
    struct TooLargeDocument : KXDocument {
        Processor newImageProcessor() override { return std::make_shared<TooLargePicture>(); }
    };
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    dialogs.alertAnswers = {{}};
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.jpg"), kept = folder.filePath("a.lyh");
    QImage(600, 400, QImage::Format_RGB32).save(path);
    const auto document = std::make_shared<TooLargeDocument>();
    document->setURL(QUrl::fromLocalFile(path));
    document->load();
    ASSERT_TRUE(processEventsUntil([&] { return !dialogs.alerts.empty(); }));
    EXPECT_TRUE(dialogs.alerts[0].informativeText.contains("not enough memory"));

    std::optional<Result<KXImage::Ref>> exported;
    document->exportService().generateImageForExport(
        {.newSize = {600, 400}}, [&](const auto& image) { exported = image; });
    EXPECT_TRUE(processEventsUntil([&] { return exported.has_value(); }));
    EXPECT_TRUE(!*exported && exported->error().text.contains("not enough memory"));

    std::optional<Result<>> saved;
    document->saveToURL(
        QUrl::fromLocalFile(kept), true, [&](const Result<>& written) { saved = written; });
    EXPECT_TRUE(processEventsUntil([&] { return saved.has_value(); }));
    EXPECT_TRUE(*saved);
    document->close();
}
