#include "picturefiles/exposures.h"
#include "wait.h"

#include <QImage>
#include <QTemporaryDir>

#include <exiv2/exiv2.hpp>
#include <gtest/gtest.h>

// Small photographs that say of themselves what a test wants.
class ExposuresTest : public testing::Test {
protected:
    struct Shot {
        const char* time = "2024:05:01 12:00:00";
        Exiv2::Rational seconds{1, 100}, fNumber{8, 1}, bias{0, 1}; // x / 0 is left out
        int iso = 100;
        const char* camera = "One";
        QSize size{4, 3};
        const char* kind = "jpg";
    };

    QUrl url(const Shot& shot)
    {
        const QString path = m_folder.filePath(QString("%1.%2").arg(++m_count).arg(shot.kind));
        write(path, shot);
        return QUrl::fromLocalFile(path);
    }
    QList<QUrl> urls(const std::vector<Shot>& shots)
    {
        QList<QUrl> urls;
        for (const Shot& shot : shots)
            urls.append(url(shot));
        return urls;
    }

    static void write(const QString& path, const Shot& shot)
    {
        QImage image(shot.size, QImage::Format_RGB888);
        image.fill(Qt::gray);
        ASSERT_TRUE(image.save(path));
        const auto file = Exiv2::ImageFactory::open(path.toStdString());
        Exiv2::ExifData& exif = file->exifData();
        exif["Exif.Image.Model"] = shot.camera;
        exif["Exif.Photo.DateTimeOriginal"] = shot.time;
        exif["Exif.Photo.ISOSpeedRatings"] = uint16_t(shot.iso);
        const auto set = [&](const char* tag, Exiv2::Rational number) {
            if (number.second != 0)
                exif[tag] = number;
        };
        set("Exif.Photo.ExposureTime", shot.seconds);
        set("Exif.Photo.FNumber", shot.fNumber);
        set("Exif.Photo.ExposureBiasValue", shot.bias);
        file->writeMetadata();
    }

private:
    QTemporaryDir m_folder;
    int m_count = 0;
};

static constexpr Exiv2::Rational none{0, 0};

TEST_F(ExposuresTest, SortsFromDarkToBright)
{
    const struct {
        const char* what;
        std::vector<Shot> shots;
        QList<int> order;
        QList<double> evs;
        std::vector<double> byLight;
    } cases[] = {
        {"compensation",
            {{.seconds = {1, 100}}, {.seconds = {1, 400}, .bias = {-2, 1}},
                {.seconds = {1, 20}, .bias = {2, 1}}},
            {1, 0, 2}, {-2, 0, 2}, {2, 0, std::log2(20)}},
        {"time, speed and aperture", {{.seconds = {1, 50}}, {.iso = 800}, {}, {.fNumber = {16, 1}}},
            {3, 2, 0, 1}, {-2, 0, 1, 3}, {-2, 0, -3, -5}},
        {"lens without contacts", {{.seconds = {1, 50}, .fNumber = none}, {.fNumber = none}},
            {1, 0}, {0, 1}, {0, -1}},
        {"one file says nothing", {{}, {.seconds = none}, {}}, {}, {}, {}},
        {"different things known", {{.fNumber = none}, {}}, {}, {}, {}},
    };
    for (const auto& [what, shots, order, evs, byLight] : cases) {
        const QList<QUrl> given = urls(shots);
        QList<QUrl> expected, sorted;
        QStringList paths;
        for (const int index : order)
            expected.append(given[index]);
        for (const QUrl& file : given)
            paths.append(file.toLocalFile());

        QList<double> found;
        int answers = 0;
        sortUrlsByEvsWithCompletion(
            given, [&](const QList<QUrl>& files, const QList<double>& values) {
                sorted = files;
                found = values;
                ++answers;
            });
        EXPECT_EQ(answers, 0) << what;
        EXPECT_TRUE(processEventsUntil([&] { return answers > 0; }));
        EXPECT_EQ(sorted, expected) << what;
        ASSERT_EQ(found.size(), evs.size()) << what;
        for (qsizetype i = 0; i < evs.size(); ++i)
            EXPECT_NEAR(found[i], evs[i], 1e-6) << what;

        const std::vector<double> light = exposuresOfFiles(paths);
        ASSERT_EQ(light.size(), byLight.size()) << what;
        for (size_t i = 0; i < light.size(); ++i)
            EXPECT_NEAR(light[i], byLight[i], 1e-6) << what;
    }
}

TEST_F(ExposuresTest, KnowsWhatBelongsTogether)
{
    const QUrl first = url({});
    const struct {
        const char* what;
        Shot shot;
        bool isBracket, isEqualLight, isEqualBias;
        int byTime, byLight;
    } cases[] = {
        {"next of the set", {"2024:05:01 12:00:02", {1, 25}, {8, 1}, {2, 1}}, true, false, false,
            -1, -1},
        {"set with the aperture", {"2024:05:01 12:00:00", {1, 100}, {11, 1}}, true, false, true, 0,
            1},
        {"same light in other ways", {"2024:05:01 12:00:02", {1, 50}, {8, 1}, {0, 1}, 50}, true,
            true, true, -1, 0},
        {"a minute earlier", {"2024:05:01 11:59:00", {1, 25}}, false, false, true, 1, -1},
        {"after half a minute of exposure", {"2024:05:01 12:01:03", {30, 1}}, true, false, true, -1,
            -1},
        {"other camera", {.camera = "Two"}, false, true, true, 0, 0},
        {"other size", {.size = {3, 4}}, false, true, true, 0, 0},
        {"other kind of file", {.kind = "png"}, false, true, true, 0, 0},
    };
    for (const auto& [what, shot, isBracket, isEqualLight, isEqualBias, byTime, byLight] : cases) {
        const QUrl other = url(shot);
        EXPECT_EQ(isBracketWithURL(first, other), isBracket) << what;
        EXPECT_EQ(isEqualExposure(first, other), isEqualLight) << what;
        EXPECT_EQ(isEqualExposure(first, other, true), isEqualBias) << what;
        EXPECT_EQ(compareByDatestampWithURL(first, other), byTime) << what;
        EXPECT_EQ(compareByDatestampWithURL(other, first), -byTime) << what;
        EXPECT_EQ(compareByExpWithURL(first, other), byLight) << what;
    }
    const QUrl missing = QUrl::fromLocalFile("/no/such/file.jpg");
    EXPECT_TRUE(isBracketWithURL(missing, missing));
    EXPECT_FALSE(isBracketWithURL(first, missing));
    EXPECT_EQ(biasValue(missing), 0);
}

TEST_F(ExposuresTest, ReadsAFileAgainWhenItHasChanged)
{
    const QUrl file = url({.bias = {1, 1}});
    EXPECT_EQ(biasValue(file), 1);
    write(file.toLocalFile(), {.bias = {-1, 3}, .camera = "With a longer name"});
    EXPECT_NEAR(biasValue(file), -1 / 3., 1e-6);
}
