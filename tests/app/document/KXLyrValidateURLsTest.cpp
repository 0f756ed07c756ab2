#include "document/KXLyrValidateURLs.h"
#include "KXScriptedDialogs.h"
#include "PretendedMemory.h"
#include "document/RWCommon.h"
#include "negative.h"
#include "picturefiles/PictureHeader.h"
#include "wait.h"

#include <QImage>
#include <QTemporaryDir>

namespace {

struct TestFile {
    QSize size{60, 50};
    int orientation = 1, depth = 8;
};

class KXLyrValidateURLsTest : public testing::Test {
protected:
    QUrl write(const QString& name, const QByteArray& bytes)
    {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QFile::WriteOnly) && file.write(bytes) == bytes.size());
        return QUrl::fromLocalFile(file.fileName());
    }

    QUrl tiff(const QString& name, const TestFile& file = {})
    {
        using T = TiffEntry;
        const double width = file.size.width(), height = file.size.height();
        const TiffEntries entries{{256, {T::Number, {width}}}, {257, {T::Number, {height}}},
            {258, {T::Word, {double(file.depth)}}}, {259, {T::Word, {1}}}, {262, {T::Word, {1}}},
            {274, {T::Word, {double(file.orientation)}}}, {277, {T::Word, {1}}},
            {278, {T::Number, {height}}}};
        return write(name, tiffBytes(entries, QByteArray(int(width * height) * file.depth / 8, 9)));
    }

    QUrl png(const QString& name)
    {
        QImage image(60, 50, QImage::Format_RGB888);
        image.fill(Qt::red);
        EXPECT_TRUE(image.save(folder.filePath(name), "PNG"));
        return QUrl::fromLocalFile(folder.filePath(name));
    }

    QUrl photograph(const QString& name)
    {
        return write(name, tiffBytes(negative::entries(60, 50), QByteArray(60 * 50 * 2, 9)));
    }

    QTemporaryDir folder;
};

} // namespace

TEST_F(KXLyrValidateURLsTest, TellsWhatIsWrongFirst)
{
    const QUrl first = tiff("first.tif"), same = tiff("same.tif");
    const QUrl wide = tiff("wide.tif", {.size = {50, 60}});
    const QUrl turned = tiff("turned.tif", {.orientation = 6});
    const QUrl deep = tiff("deep.tif", {.depth = 16});
    const struct {
        const char* what;
        QList<QUrl> urls;
        QString message, text;
    } cases[] = {
        {"nothing", {}, {}, {}},
        {"alike", {first, same}, {}, {}},
        {"alike by content", {first, tiff("named.jpg")}, {}, {}},
        {"no picture", {first, png("a.tif"), write("b.tif", "text")},
            "The file \"b.tif\" could not be opened.",
            "It may be damaged or use a file format that Lyrafen doesn’t recognize."},
        {"another kind of the same name", {first, png("c.tif")}, {}, {}},
        {"another kind", {first, wide, png("c.png")}, "Error",
            "All images should have the same file extension."},
        {"a camera file among others", {first, photograph("d.tif")}, "Error",
            "All images should have the same file extension."},
        {"another size", {first, turned, wide}, "First image is 60x50 but image #3 is 50x60.",
            "Images do not have the same width and height."},
        {"another orientation", {first, deep, turned}, "Error",
            "Images do not have the same orientation"},
        {"another depth", {first, deep}, "Error",
            "Images do not have the same number of bits per channel."},
    };
    for (const auto& [what, urls, message, text] : cases) {
        const KXAlert alert = KXLyrValidateURLs::problemWithURLs(urls).value_or(KXAlert());
        EXPECT_EQ(alert.messageText, message) << what;
        EXPECT_EQ(alert.informativeText, text) << what;
    }
}

TEST_F(KXLyrValidateURLsTest, RefusesAPictureWithoutRoomBeforeItIsRead)
{
    const QUrl url = tiff("a.tif");
    EXPECT_FALSE(KXLyrValidateURLs::problemWithURLsToEdit({url}));
    const PretendedMemory system(60 * 50 * 4);
    const auto alert = KXLyrValidateURLs::problemWithURLsToEdit({url});
    ASSERT_TRUE(alert);
    EXPECT_EQ(
        alert->informativeText, "There is not enough free memory for a picture of 60 × 50 pixels.");
}

TEST_F(KXLyrValidateURLsTest, AsksForATextureThatCanBeRead)
{
    auto& dialogs = KXScriptedDialogs::install();
    const QUrl texture = tiff("texture.tif"), text = write("text.tif", "text");
    dialogs.panelAnswers = {{texture.toLocalFile()}, {text.toLocalFile()}, {}};
    dialogs.alertAnswers = {{}};
    for (const QUrl& expected : {texture, QUrl(), QUrl()}) {
        std::optional<QUrl> answer;
        RWCommon::selectCustomTexture(nullptr, [&](const QUrl& url) { answer = url; });
        ASSERT_TRUE(processEventsUntil([&] { return answer.has_value(); }));
        EXPECT_EQ(*answer, expected);
    }
    EXPECT_EQ(dialogs.alerts.size(), 1);
    EXPECT_EQ(dialogs.panels[2]->directory, folder.path()) << "it begins where the last one was";
}

TEST_F(KXLyrValidateURLsTest, KnowsCameraFilesByTheirContent)
{
    EXPECT_TRUE(RWCommon::isRawImage(photograph("a.jpg").toLocalFile()));
    EXPECT_FALSE(RWCommon::isRawImage(tiff("b.dng").toLocalFile()));
    EXPECT_FALSE(RWCommon::isRawImage(png("c.dng").toLocalFile()));
    EXPECT_FALSE(RWCommon::isRawImage(write("d.dng", "text").toLocalFile()));
    EXPECT_FALSE(RWCommon::isRawImage(folder.filePath("missing.dng")));
}
