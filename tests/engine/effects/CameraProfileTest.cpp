#include "effects/CameraProfile.h"
#include "light/TaggedNumbers.h"
#include "tiffBytes.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <sys/stat.h>

// A table with this shift of the hue, in degrees, and these factors, for every color alike.
static std::vector<double> evenTable(int places, double shift, double saturation, double value)
{
    std::vector<double> numbers;
    for (int i = 0; i < places; ++i)
        numbers.insert(numbers.end(), {shift, saturation, value});
    return numbers;
}

class CameraProfileTest : public testing::Test {
protected:
    QString written(const QByteArray& bytes) const
    {
        QFile file(m_folder.filePath("profile.dcp"));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(bytes);
        return file.fileName();
    }
    QString profile(TiffEntries entries) const { return written(tiffBytes(entries, {}, 0x4352)); }

    static Color developed(const QString& path, Color light, double temperature = 6500)
    {
        PictureInfo info;
        info.isRaw = true;
        info.temperature = temperature;
        info.workingFromCamera = workingFromSRGB;
        Tile tile(QRect(0, 0, 1, 1));
        for (int channel = 0; channel < 3; ++channel)
            tile.planes[channel] = (&light.r)[channel];
        cameraProfileWork(path, info)({}, tile);
        return {tile.row(0, 0)[0], tile.row(1, 0)[0], tile.row(2, 0)[0]};
    }

    static void expectNear(Color found, Color expected, const char* what)
    {
        EXPECT_NEAR(found.r, expected.r, 2e-3) << what;
        EXPECT_NEAR(found.g, expected.g, 2e-3) << what;
        EXPECT_NEAR(found.b, expected.b, 2e-3) << what;
    }

private:
    QTemporaryDir m_folder;
};

using T = TiffEntry;

TEST_F(CameraProfileTest, ChangesColors)
{
    const Color leaf{0.2f, 0.4f, 0.1f}, bright{3, 3, 3};
    const TiffEntry shape{T::Number, {6, 2, 1}}, tungsten{T::Word, {17}}, day{T::Word, {21}};
    const QString plain = profile({{50778, day}});
    expectNear(developed(plain, leaf), leaf, "says nothing");

    const QString grey = profile({{50937, shape}, {50938, {T::Float, evenTable(12, 0, 0, 1)}}});
    const Color found = developed(grey, leaf);
    expectNear(found, {found.g, found.g, found.g}, "takes all color away");
    expectNear(developed(grey, bright), bright, "keeps white beyond 1");

    const QString darker = profile({{50981, shape}, {50982, {T::Float, evenTable(12, 0, 1, 0.5)}}});
    expectNear(developed(darker, leaf), leaf * 0.5f, "look with half the light");

    const QString byLamp = profile({{50778, tungsten}, {50779, day}, {50937, shape},
        {50938, {T::Float, evenTable(12, 0, 1, 0.5)}},
        {50939, {T::Float, evenTable(12, 0, 1, 1)}}});
    expectNear(developed(byLamp, leaf, 2500), leaf * 0.5f, "by a light bulb");
    expectNear(developed(byLamp, leaf, 8000), leaf, "by daylight");
    const double between = 2 / (1 / 2856. + 1 / 6504.);
    expectNear(developed(byLamp, leaf, between), leaf * 0.75f, "between the lamps");
}

TEST_F(CameraProfileTest, BringsItsMatrix)
{
    // A sensor whose red is the eye's green and the reverse; white stays white.
    const QString swapped = profile({{50778, {T::Word, {21}}},
        {50964, {T::Signed, {0.1352, 0.7977, 0.0314, 0.7119, 0.2880, 0.0001, 0, 0, 0.8252}}}});
    expectNear(developed(swapped, {1, 1, 1}), {1, 1, 1}, "white");
    const Color red = developed(swapped, workingFromSRGB * Color{1, 0, 0});
    EXPECT_GT(red.g, 3 * std::abs(red.r));
}

TEST_F(CameraProfileTest, GivesItsToneCurve)
{
    const auto curve
        = cameraProfileToneCurve(profile({{50940, {T::Float, {0, 0, 0.25, 0.5, 1, 1}}}}));
    ASSERT_GT(curve.size(), 100u);
    EXPECT_NEAR(curve[(curve.size() - 1) / 8], 0.25, 1e-3);
    EXPECT_NEAR(curve[(curve.size() - 1) / 4], 0.5, 1e-3);
    EXPECT_NEAR(curve.back(), 1, 1e-6);
    EXPECT_TRUE(cameraProfileToneCurve(profile({{50778, {T::Word, {21}}}})).empty());
}

TEST_F(CameraProfileTest, TrustsNoFile)
{
    const Color leaf{0.2f, 0.4f, 0.1f};
    const TiffEntry table{T::Float, evenTable(12, 0, 1, 0.5)};
    const QByteArray whole
        = tiffBytes({{50981, {T::Number, {6, 2, 1}}}, {50982, table}}, {}, 0x4352);
    for (int length = 0; length < whole.size(); ++length) // none of them is a whole profile
        EXPECT_FALSE(TaggedNumbers::read(whole.first(length))) << length;

    const struct {
        const char* what;
        std::vector<double> shape;
    } cases[] = {{"too few numbers", {6, 3, 1}}, {"huge", {720, 256, 256}}, {"no hues", {0, 2, 1}},
        {"one number", {12}}};
    for (const auto& [what, shape] : cases)
        expectNear(
            developed(profile({{50981, {T::Number, shape}}, {50982, table}}), leaf), leaf, what);
    expectNear(developed("/nowhere.dcp", leaf), leaf, "missing");

    const QTemporaryDir folder;
    const QString pipe = folder.filePath("pipe.dcp"); // it would wait for a writer
    ASSERT_EQ(mkfifo(QFile::encodeName(pipe), 0600), 0);
    expectNear(developed(pipe, leaf), leaf, "a pipe");
}
