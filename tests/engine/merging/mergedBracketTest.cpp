#include "merging/mergedBracket.h"
#include "PretendedMemory.h"
#include "merging/measuredExposures.h"
#include "picturefiles/Shot.h"
#include "testScene.h"

#include <QImage>
#include <QTemporaryDir>

#include <exiv2/exiv2.hpp>
#include <gtest/gtest.h>

using namespace testScene;

class MergedBracketTest : public testing::Test {
protected:
    // A photograph that says how long it was exposed, unless that is 0.
    QString file(const cv::Mat& pixels, double seconds)
    {
        const QString path = m_folder.filePath(QString("%1.jpg").arg(++m_count));
        EXPECT_TRUE(
            QImage(pixels.data, pixels.cols, pixels.rows, int(pixels.step), QImage::Format_RGB888)
                .save(path, nullptr, 98));
        if (seconds > 0) {
            const auto image = Exiv2::ImageFactory::open(path.toStdString());
            image->exifData()["Exif.Photo.ExposureTime"]
                = Exiv2::Rational(int(seconds * 10000), 10000);
            image->exifData()["Exif.Photo.FNumber"] = Exiv2::Rational(8, 1);
            image->exifData()["Exif.Photo.ISOSpeedRatings"] = uint16_t(100);
            image->writeMetadata();
        }
        return path;
    }
    QString exposure(const cv::Mat& light, const QTransform& toFrame, double stops, bool isTold)
    {
        return file(exposed(light, toFrame, stops), isTold ? std::exp2(stops) / 10 : 0);
    }

    static MergedBracket merged(const QStringList& paths, const KXHDRSettings& settings = {})
    {
        auto result = mergedBracket(paths, settings, [](MergePhase) {}, {});
        EXPECT_TRUE(result) << (result ? "" : result.error().text.toStdString());
        if (!result)
            return {};
        result->picture.pixels.convertTo(result->picture.pixels, CV_32F);
        return std::move(*result);
    }

    // Stops between the merged light and that of the scene, in a part of the picture.
    static double errorIn(cv::Rect part, const MergedBracket& bracket, const cv::Mat& light)
    {
        std::vector<float> errors;
        for (int y = part.y; y < part.y + part.height; ++y)
            for (int x = part.x; x < part.x + part.width; ++x)
                errors.push_back(
                    std::log2(std::max(bracket.picture.pixels.at<cv::Vec3f>(y, x)[1], 1e-6f)
                        / light.at<float>(y + margin, x + margin)));
        std::nth_element(errors.begin(), errors.begin() + errors.size() / 2, errors.end());
        return errors[errors.size() / 2];
    }

private:
    QTemporaryDir m_folder;
    int m_count = 0;
};

static const cv::Rect window{360, 60, 160, 160}, room{40, 40, 250, 320};

TEST_F(MergedBracketTest, HoldsTheLightOfTheScene)
{
    const cv::Mat light = scene(11);
    const struct {
        const char* what;
        QTransform dark, bright;
        bool isTold;
    } cases[] = {
        {"on a tripod", {}, {}, true},
        {"in the hand", moved(9.3, -4.1, 0.3), moved(-5.2, 3, -0.2), true},
        {"without exposure data", moved(2, 2, 0), {}, false},
    };
    for (const auto& [what, dark, bright, isTold] : cases) {
        const QStringList files{exposure(light, bright, 2, isTold), exposure(light, {}, 0, isTold),
            exposure(light, dark, -2, isTold), exposure(light, {}, -4, isTold)};
        KXHDRSettings settings;
        settings.ghostRefImageIdx = 1; // where the camera stood as for the scene
        const MergedBracket bracket = merged(files, settings);
        ASSERT_FALSE(bracket.picture.pixels.empty()) << what;
        const double inRoom = errorIn(room, bracket, light);
        EXPECT_NEAR(errorIn(window, bracket, light), inRoom, isTold ? 0.05 : 0.8) << what;
        EXPECT_TRUE(bracket.picture.info.isMerged && bracket.picture.info.isSceneLight);
        for (int i = 0; i < 4; ++i)
            EXPECT_NEAR(bracket.stops[i] - bracket.stops[2], 4 - 2 * i, isTold ? 0.02 : 0.5)
                << what;
    }
}

TEST_F(MergedBracketTest, MergesPicturesOfAnyShape)
{
    const cv::Mat light = scene(11);
    const struct {
        const char* what;
        cv::Size part; // of the scene
        int rows; // in which its pixels stand
    } cases[] = {
        {"a line across", {600, 1}, 1},
        {"a line down", {1, 400}, 400},
        {"two columns", {600, 100}, 30000},
        {"a tall strip", {600, 400}, 10000},
        {"a wide strip", {600, 400}, 24},
    };
    for (const auto& [what, part, rows] : cases) {
        QStringList files;
        for (const double stops : {-2, 0, 2}) {
            const cv::Mat pixels = exposed(light, {}, stops)({{}, part}).clone();
            files << file(pixels.reshape(0, rows), std::exp2(stops) / 10);
        }
        const auto measured = measuredExposures(files);
        EXPECT_NEAR(measured[2].value_or(9), 2, 0.1) << what;
        for (const bool removesGhosts : {false, true}) {
            KXHDRSettings settings;
            settings.ghostReduction = removesGhosts;
            MergedBracket bracket = merged(files, settings);
            ASSERT_EQ(bracket.picture.pixels.rows, rows) << what;
            bracket.picture.pixels = bracket.picture.pixels.reshape(0, part.height);
            EXPECT_NEAR(errorIn({{}, part}, bracket, light), 0, 0.5) << what;
        }
    }
}

TEST_F(MergedBracketTest, AgreesWithWhatSmallPicturesTell)
{
    const cv::Mat light = scene(18);
    const QString dark = exposure(light, {}, -2, false), middle = exposure(light, {}, 0, false),
                  bright = exposure(light, moved(2, 1, 0), 2, false);
    const QString damaged = exposure(light, {}, 1, false);
    QFile(damaged).resize(3000);
    const QString small = file(cv::Mat(200, 300, CV_8UC3, cv::Scalar::all(90)), 0);

    const QList<double> merge = merged({bright, dark, middle}).stops;
    const auto measured = measuredExposures({bright, damaged, dark, middle});
    ASSERT_TRUE(merge.size() == 3 && measured.size() == 4);
    EXPECT_EQ(measured[1], std::nullopt);
    EXPECT_NEAR(measured[0].value_or(9), merge[0], 0.1);
    EXPECT_NEAR(measured[2].value_or(9), merge[1], 0.1);
    EXPECT_EQ(measured[3], 0);

    using Nothing = std::vector<std::optional<double>>;
    EXPECT_EQ(measuredExposures({dark, small}), Nothing(2)); // can't be merged
    EXPECT_EQ(measuredExposures({damaged}), Nothing(1));
    std::stop_source stop;
    stop.request_stop();
    EXPECT_EQ(measuredExposures({dark, bright}, stop.get_token()), Nothing(2));
}

TEST_F(MergedBracketTest, LeavesNoHolesInLamps)
{
    // Noise takes single pixels of the lamp to the end of the darkest exposure.
    cv::Mat light = scene(18);
    const cv::Rect lamp{100, 100, 60, 60};
    light(lamp + cv::Point(margin, margin)) = 0.95f * float(std::exp2(5));
    const MergedBracket bracket = merged({exposure(light, moved(3.3, -2.4, 0.1), -5, true),
        exposure(light, {}, 0, true), exposure(light, moved(-4.6, 1.2, 0), 3, true)});
    cv::Mat green;
    cv::extractChannel(bracket.picture.pixels, green, 1);
    double darkest, brightest;
    cv::minMaxLoc(green({104, 104, 52, 52}), &darkest, &brightest);
    EXPECT_GT(darkest, 0.8 * brightest);
}

TEST_F(MergedBracketTest, LeavesNoHolesInTheGlitterOfWater)
{
    const auto water = [](int glint) {
        cv::Mat light = scene(13);
        light({60 + margin, 60 + margin, 200, 200}) = 0.03f;
        light({glint + margin, 120 + margin, 60, 20}) = 3.f;
        return light;
    };
    const MergedBracket bracket = merged({exposure(water(80), {}, -2, true),
        exposure(water(160), {}, 0, true), exposure(water(100), {}, 2, true)});
    cv::Mat green;
    cv::extractChannel(bracket.picture.pixels, green, 1);
    double darkest;
    cv::minMaxLoc(green({164, 124, 52, 12}), &darkest);
    EXPECT_GT(darkest, 0.7);
}

TEST_F(MergedBracketTest, ShowsWhatMovedOnlyOnce)
{
    // A dark box wanders to the right: through the room, then before the window.
    const auto withBox = [](int x) {
        cv::Mat light = scene(12);
        light({x + margin, 130 + margin, 60, 90}) = 0.03f;
        return light;
    };
    for (const int start : {60, 300})
        for (const int amount : {0, 1, 2}) {
            const QStringList files{exposure(withBox(start), {}, -3, true),
                exposure(withBox(start + 80), {}, 0, true),
                exposure(withBox(start + 160), {}, 3, true)};
            KXHDRSettings settings;
            settings.ghostReduction = true;
            settings.ghostAmount = amount;
            const MergedBracket bracket = merged(files, settings);
            const cv::Mat light = withBox(start + 80);
            const double usual = errorIn({60, 250, 200, 100}, bracket, light);
            for (const int box : {start, start + 80, start + 160}) {
                const bool isClipped = box > 290 && box != start + 80; // guessed from around it
                EXPECT_NEAR(
                    errorIn({box + 8, 140, 44, 70}, bracket, light), usual, isClipped ? 1.5 : 0.35)
                    << "amount " << amount << ", box at " << box << " of " << start;
            }
        }
}

TEST_F(MergedBracketTest, LaysNothingOverBlackFrames)
{
    // Half of the exposures show nothing but noise, also the middle one and the wanted reference.
    const cv::Mat light = scene(19);
    QStringList files;
    for (const double stops : {-20, -19, -18, -17})
        files << exposure(light, {}, stops, false);
    files << exposure(light, moved(9.3, -4.1, 0.3), -2, false) << exposure(light, {}, 0, false)
          << exposure(light, moved(-5.2, 3, -0.2), 2, false);
    for (const int reference : {-1, 1}) {
        KXHDRSettings settings;
        settings.ghostRefImageIdx = reference;
        cv::Mat error;
        cv::extractChannel(merged(files, settings).picture.pixels(room), error, 1);
        cv::log(error / light(room + cv::Point(margin, margin)), error);
        cv::Scalar mean, deviation;
        cv::meanStdDev(error, mean, deviation);
        EXPECT_LT(deviation[0], 0.1) << reference;
    }
}

TEST_F(MergedBracketTest, KeepsTheNightCleanWhereSomethingMoved)
{
    // Of the street the middle exposure holds little but noise. A lit car and a dark one drive by.
    const auto street = [](int car) {
        cv::Mat light(height + 2 * margin, width + 2 * margin, CV_32F);
        for (int x = 0; x < light.cols; ++x)
            light.col(x) = 0.001f + 0.04f * x / light.cols;
        light({car + margin, 60 + margin, 100, 80}) = 0.4f;
        light({car + margin, 240 + margin, 100, 80}) = 0.003f;
        return light;
    };
    KXHDRSettings settings;
    settings.alignment = false; // an even street has nothing to hold on to
    settings.ghostReduction = true;
    const MergedBracket bracket
        = merged({exposure(street(20), {}, -2, true), exposure(street(180), {}, 0, true),
                     exposure(street(400), {}, 3, true)},
            settings);
    const cv::Mat light = street(180);
    for (const cv::Rect car : {cv::Rect(410, 70, 80, 60), {410, 250, 80, 60}}) {
        cv::Mat error;
        cv::extractChannel(bracket.picture.pixels(car), error, 1);
        cv::log(error / light(car + cv::Point(margin, margin)), error);
        cv::Scalar mean, deviation;
        cv::meanStdDev(error, mean, deviation);
        EXPECT_NEAR(mean[0], 0, 0.1) << car.y;
        EXPECT_LT(deviation[0], 0.06) << car.y;
    }
}

TEST_F(MergedBracketTest, FindsNoGhostsWhereNothingMoved)
{
    // Most of the scene is black in the middle exposure, and scanned film is never quite black.
    const cv::Mat light = scene(17);
    for (const cv::Scalar& black : {cv::Scalar(0, 0, 0), cv::Scalar(13, 17, 16)}) {
        QStringList files;
        for (const double stops : {-11, -9, -7, -3, -1, 1}) {
            cv::Mat pixels;
            cv::max(exposed(light, {}, stops), black, pixels);
            files.append(file(pixels, 0));
        }
        KXHDRSettings settings;
        cv::Mat found[2];
        for (const bool removesGhosts : {false, true}) {
            settings.ghostReduction = removesGhosts;
            cv::log(merged(files, settings).picture.pixels(room) + 1e-6f, found[removesGhosts]);
        }
        EXPECT_LT(cv::norm(found[0], found[1], cv::NORM_L1) / found[0].total() / 3, 0.05) << black;
    }
}

TEST_F(MergedBracketTest, TakesNoNoiseForAnEdit)
{
    // The middle exposure holds little but noise in the room.
    const cv::Mat light = scene(17);
    QStringList files;
    for (const double stops : {-9, -7, -5, -2, 0})
        files << exposure(light, {}, stops, true);
    cv::Mat error;
    cv::extractChannel(merged(files).picture.pixels(room), error, 1);
    cv::log(error / light(room + cv::Point(margin, margin)), error);
    cv::Scalar mean, deviation;
    cv::meanStdDev(error, mean, deviation);
    EXPECT_LT(deviation[0], 0.1);
}

TEST_F(MergedBracketTest, MakesNoPatchesOfEditedCopies)
{
    // Brighter and darker copies of one picture say that they are exposures.
    const cv::Mat original = exposed(scene(13), {}, 0);
    const auto copy = [&](double power, double seconds) {
        cv::Mat table(1, 256, CV_8U), pixels;
        for (int i = 0; i < 256; ++i)
            table.at<uchar>(i) = cv::saturate_cast<uchar>(255 * std::pow(i / 255., power));
        cv::LUT(original, table, pixels);
        return file(pixels, seconds);
    };
    const MergedBracket bracket = merged({copy(2, 0.025), copy(1, 0.1), copy(0.5, 0.4)});
    // What was equal stays nearly equal, and brighter places stay brighter.
    std::array<std::vector<float>, 256> found;
    for (int i = 0; i < int(original.total()); ++i)
        found[original.ptr<cv::Vec3b>()[i][1]].push_back(
            std::log2(bracket.picture.pixels.ptr<cv::Vec3f>()[i][1] + 1e-4f));
    float last = -20;
    for (int value = 16; value < 240; value += 8) {
        std::vector<float>& stops = found[value];
        if (stops.size() < 100)
            continue;
        std::sort(stops.begin(), stops.end());
        EXPECT_LT(stops[stops.size() * 9 / 10] - stops[stops.size() / 10], 0.3) << value;
        EXPECT_GT(stops[stops.size() / 2], last - 0.02f) << value;
        last = stops[stops.size() / 2];
    }
}

TEST_F(MergedBracketTest, SaysWhyThereIsNoPicture)
{
    const cv::Mat light = scene(14);
    const QString good = exposure(light, {}, 0, true);
    const QString damaged = file(exposed(light, {}, 1), 0.2);
    QFile(damaged).resize(3000);
    const struct {
        const char* what;
        QString other, reason;
    } cases[] = {
        {"missing", "/nowhere/picture.jpg", "picture.jpg: "},
        {"damaged", damaged, QFileInfo(damaged).fileName() + ": "},
        {"another size", file(cv::Mat(200, 300, CV_8UC3, cv::Scalar::all(90)), 0.2), "size"},
        {"another scene", exposure(scene(15), {}, 1, true), "scene"},
    };
    for (const auto& [what, other, reason] : cases) {
        const auto result = mergedBracket({good, other}, {}, [](MergePhase) {}, {});
        EXPECT_TRUE(!result && result.error().text.contains(reason)) << what;
    }
}

// Also where the others are laid over that one, as it is the middle exposure.
TEST_F(MergedBracketTest, NamesThePictureOfAnotherScene)
{
    const cv::Mat light = scene(14);
    cv::Mat otherLight;
    cv::flip(scene(15), otherLight, -1); // its window is elsewhere
    for (const double stranger : {-1, 0, 1}) {
        QStringList files;
        QString name;
        for (const double stops : {-1, 0, 1}) {
            files << exposure(stops == stranger ? otherLight : light, {}, stops, true);
            if (stops == stranger)
                name = QFileInfo(files.last()).fileName();
        }
        const auto result = mergedBracket(files, {}, [](MergePhase) {}, {});
        ASSERT_FALSE(result) << stranger;
        EXPECT_TRUE(result.error().text.startsWith(name + " doesn't")) << stranger;
    }
}

TEST_F(MergedBracketTest, BeginsOnlyWithRoomForAllFrames)
{
    const cv::Mat light = scene(17);
    const QStringList files{
        exposure(light, {}, -2, true), exposure(light, {}, 0, true), exposure(light, {}, 2, true)};
    const QSize size = Shot::ofFile(files[0]).size;
    for (const auto& [bytesOfPixel, suffices] : {std::pair{15, false}, {25, true}}) {
        const PretendedMemory system(size.width() * size.height() * bytesOfPixel);
        const auto result = mergedBracket(files, {}, [](MergePhase) {}, {});
        EXPECT_EQ(result.has_value(), suffices);
        EXPECT_TRUE(result || result.error().text.contains("memory to merge"));
    }
}

TEST_F(MergedBracketTest, StopsInEveryPhase)
{
    const cv::Mat light = scene(16);
    const QStringList files{exposure(light, {}, -2, true), exposure(light, {}, 0, true)};
    for (const MergePhase phase : {MergePhase::Reading, MergePhase::Comparing,
             MergePhase::FindingGhosts, MergePhase::Merging}) {
        std::stop_source stop;
        const auto result = mergedBracket(
            files, {},
            [&](MergePhase reached) {
                if (reached == phase)
                    stop.request_stop();
            },
            stop.get_token());
        ASSERT_FALSE(result) << int(phase);
        EXPECT_EQ(result.error().text, "cancelled");
    }
}
