#include "light/whiteBalance.h"
#include "negative.h"
#include "picturefiles/PictureFile.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <array>

using negative::neutral;

constexpr int sensorWidth = 96, sensorHeight = 64;

using Light = std::array<double, 3>;

static TiffEntries cameraEntries()
{
    TiffEntries entries = negative::entries(sensorWidth, sensorHeight);
    entries[274] = {TiffEntry::Word, {6}};
    entries[50730] = {TiffEntry::Signed, {0.5}};
    return entries;
}

// What the sensor makes of a scene.
static QByteArray sensorNumbers(const std::function<Light(int x, int y)>& scene, double full = 1)
{
    std::vector<quint16> numbers;
    for (int y = 0; y < sensorHeight; ++y)
        for (int x = 0; x < sensorWidth; ++x)
            numbers.push_back(negative::number(x, y, scene(x, y), full));
    return {reinterpret_cast<const char*>(numbers.data()), qsizetype(numbers.size() * 2)};
}

class CameraFile : public testing::Test {
protected:
    std::optional<Result<PictureFile>> read(const QByteArray& bytes, int leastLongerSide = 0)
    {
        const QString path = m_folder.filePath("picture");
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(bytes);
        file.close();
        return readCameraFile(path, leastLongerSide, {});
    }

    static Light lightAt(const PictureFile& file, int x, int y)
    {
        Light light;
        for (int color = 0; color < 3; ++color)
            light[color]
                = file.pixels.at<cv::Vec<ushort, 3>>(y, x)[color] / 65535.0 * file.largestLight;
        return light;
    }

private:
    QTemporaryDir m_folder;
};

TEST_F(CameraFile, KeepsColorsApart)
{
    // Colored fields with hard edges, as fine as a sensor can show without guessing.
    const auto scene = [](int x, int y) -> Light {
        if (x < 32)
            return {0.4, 0.1, 0.05};
        if (x < 64)
            return {0.3, 0.3, 0.3};
        return y < 32 ? Light{0.02, 0.1, 0.3} : Light{1.6, 0.9, 0.2};
    };
    const auto file = read(tiffBytes(cameraEntries(), sensorNumbers(scene)));
    ASSERT_TRUE(file && *file);
    ASSERT_EQ((*file)->pixels.size(), cv::Size(sensorWidth, sensorHeight));
    for (int y = 0; y < sensorHeight; ++y)
        for (int x = 0; x < sensorWidth; ++x) {
            const int toEdge = std::min(std::abs(x - 31.5), std::abs(x - 63.5));
            if (toEdge < 2 || (x > 63 && std::abs(y - 31.5) < 2))
                continue;
            for (int color = 0; color < 3; ++color)
                ASSERT_NEAR(lightAt(**file, x, y)[color], scene(x, y)[color], 0.012)
                    << x << " " << y << " color " << color;
        }
}

TEST_F(CameraFile, SeesLinesFinerThanItsFilter)
{
    // Spokes of a white wheel: towards its hub no row and no column has its colors side by side.
    const auto scene = [](int x, int y) -> Light {
        const bool isSpoke = std::sin(24 * std::atan2(y - 31.3, x - 47.6)) > 0;
        const double light = isSpoke ? 0.8 : 0.04;
        return {light, light, light};
    };
    const auto file = read(tiffBytes(cameraEntries(), sensorNumbers(scene)));
    ASSERT_TRUE(file && *file);
    double error = 0;
    int count = 0;
    for (int y = 4; y < sensorHeight - 4; ++y)
        for (int x = 4; x < sensorWidth - 4; ++x)
            for (int color = 0; color < 3; ++color, ++count) {
                const double light = std::max(lightAt(**file, x, y)[color], 0.001);
                error += std::abs(std::log2(light / scene(x, y)[color]));
            }
    EXPECT_LT(error / count, 0.2); // stops
}

TEST_F(CameraFile, KeepsWhiteNeutral)
{
    // A ramp of white light to four times what the sensor can hold, with a dark frame.
    const auto scene = [](int x, int y) -> Light {
        const double light = y < 16 ? 0.02 : 4.0 * x / sensorWidth;
        return {light, light, light};
    };
    const struct {
        double full; // some sensors hold less than their maker says
        int leastLongerSide;
    } cases[] = {{1, 0}, {1, 48}, {0.9, 0}};
    for (const auto& [full, leastLongerSide] : cases) {
        const auto file
            = read(tiffBytes(cameraEntries(), sensorNumbers(scene, full)), leastLongerSide);
        ASSERT_TRUE(file && *file);
        const cv::Mat& pixels = (*file)->pixels;
        EXPECT_EQ(pixels.cols, leastLongerSide ? 48 : sensorWidth);
        EXPECT_NEAR(lightAt(**file, pixels.cols - 1, pixels.rows - 1)[1], 2 * full, 0.01);
        EXPECT_NEAR((*file)->info.burntOutLight, 2 * full, 0.03);
        for (int y = 0; y < pixels.rows; ++y)
            for (int x = 0; x < pixels.cols; ++x) {
                const Light light = lightAt(**file, x, y);
                const auto [least, most] = std::minmax_element(light.begin(), light.end());
                ASSERT_LT(*most - *least, 0.03 + 0.05 * *most) << full << ": " << x << " " << y;
            }
    }
}

// Of a sensor with several levels of black, for which LibRaw brings the colors together.
TEST_F(CameraFile, KnowsHowBrightWhatIsBurntOutIs)
{
    TiffEntries entries = cameraEntries();
    entries[50713] = {TiffEntry::Word, {4, 4}};
    entries[50714] = {TiffEntry::Word, std::vector<double>(16, negative::black)};
    const auto file = read(tiffBytes(entries, sensorNumbers([](int, int) {
        return Light{9, 9, 9};
    })));
    ASSERT_TRUE(file && *file);
    for (const double light : lightAt(**file, sensorWidth / 2, sensorHeight / 2))
        EXPECT_NEAR((*file)->info.burntOutLight, light, 0.02);
}

TEST_F(CameraFile, FadesLampsToWhiteEvenly)
{
    const struct {
        const char* what;
        Light color;
    } cases[] = {{"blue", {0.25, 0.4, 1}}, {"violet", {0.6, 0.3, 1}}, {"green", {0.35, 1, 0.3}},
        {"red", {1, 0.3, 0.2}}, {"sunset", {1, 0.6, 0.3}}, {"sky", {0.55, 0.8, 1.1}}};
    for (const auto& [what, lamp] : cases) {
        // From half of what the sensor holds to five stops more, brighter to the right.
        const auto scene = [&color = lamp](int x, int) -> Light {
            const double light = 0.5 * std::exp2(5. * x / sensorWidth);
            return {light * color[0], light * color[1], light * color[2]};
        };
        const auto file = read(tiffBytes(cameraEntries(), sensorNumbers(scene)));
        ASSERT_TRUE(file && *file);
        const Light last = lightAt(**file, sensorWidth - 3, 32);
        for (int color = 0; color < 3; ++color) {
            EXPECT_NEAR(last[color], 2, 0.01) << what;
            for (int x = 3; x < sensorWidth - 2; ++x) {
                const double step
                    = lightAt(**file, x, 32)[color] / lightAt(**file, x - 1, 32)[color];
                EXPECT_LT(std::abs(std::log2(step)), 0.25) << what << " at " << x;
            }
        }
    }
}

TEST_F(CameraFile, KeepsBlueLampsFromTurningCyan)
{
    // Up to five stops more than the sensor holds, brighter to the right.
    const auto scene = [](int x, int) -> Light {
        const double light = std::exp2(5. * x / sensorWidth);
        return {0.12 * light, 0.35 * light, light};
    };
    const auto file = read(tiffBytes(cameraEntries(), sensorNumbers(scene)));
    ASSERT_TRUE(file && *file);
    for (int x = 0; x < sensorWidth; ++x) {
        const auto [red, green, blue] = lightAt(**file, x, 32);
        EXPECT_GT(blue, green - 0.01) << x;
        EXPECT_LT(green - red, 0.45) << x;
    }
}

TEST_F(CameraFile, TellsOfThePhotograph)
{
    const auto file = read(tiffBytes(cameraEntries(), sensorNumbers([](int, int) {
        return Light{1, 1, 1};
    })),
        40);
    ASSERT_TRUE(file && *file);
    const PictureInfo& info = (*file)->info;
    EXPECT_EQ(info.size, QSize(sensorWidth, sensorHeight));
    EXPECT_EQ(info.orientation, 6);
    EXPECT_TRUE(info.isRaw && info.isSceneLight && !info.isMerged);
    EXPECT_EQ(info.cameraMaker, "Synthetic");
    EXPECT_EQ(info.cameraModel, "Small One");
    EXPECT_NEAR(info.baselineExposure, 0.5, 1e-6);
    EXPECT_NEAR(info.temperature, 6500, 20);
    EXPECT_NEAR(info.tint, 0, 1);
    const Color red = info.workingFromCamera * Color{1, 0, 0};
    const Color expected = workingFromSRGB * Color{1, 0, 0};
    EXPECT_NEAR(red.r, expected.r, 0.01);
    EXPECT_NEAR(red.g, expected.g, 0.01);
    EXPECT_NEAR(red.b, expected.b, 0.01);
}

// A white wall by a light bulb: what the sensor sees becomes white.
TEST_F(CameraFile, KnowsTheLamp)
{
    const Color bulb = balanceOf({2856, 0}).inverted() * Color{1, 1, 1};
    const Color answer = sRGBFromWorking * bulb;
    const std::vector<double> seen
        = {answer.r * neutral[0], answer.g * neutral[1], answer.b * neutral[2]};
    TiffEntries entries = cameraEntries();
    entries[50728] = {TiffEntry::Fraction, seen};
    const auto file = read(tiffBytes(entries, sensorNumbers([](int, int) { return Light{}; })));
    ASSERT_TRUE(file && *file);
    const PictureInfo& info = (*file)->info;
    EXPECT_NEAR(info.temperature, 2856, 30);
    EXPECT_NEAR(info.tint, 0, 3);
    const Color wall = info.workingFromCamera * Color{1, 1, 1};
    EXPECT_NEAR(smallest(wall), 1, 1e-4);
    EXPECT_NEAR(largest(wall), 1, 1e-4);
}

TEST_F(CameraFile, RefusesWhatIsDamaged)
{
    const QByteArray numbers = sensorNumbers([](int, int) { return Light{1, 1, 1}; });
    const auto with = [&](TiffEntries changes) {
        changes.merge(cameraEntries());
        return tiffBytes(changes, numbers);
    };
    const QByteArray whole = with({});
    const struct {
        const char* what;
        QByteArray bytes;
        const char* reason;
    } cases[] = {
        {"larger than its file",
            with({{256, {TiffEntry::Number, {4000}}}, {257, {TiffEntry::Number, {3000}}}}),
            "damaged"},
        {"huge", with({{256, {TiffEntry::Number, {65000}}}, {257, {TiffEntry::Number, {65000}}}}),
            "can't be read"},
        {"floats, deflated",
            with({{258, {TiffEntry::Word, {32}}}, {259, {TiffEntry::Word, {8}}},
                {339, {TiffEntry::Word, {3}}}}),
            "floating-point"},
    };
    for (const auto& [what, bytes, reason] : cases) {
        const auto file = read(bytes);
        ASSERT_TRUE(file) << what;
        ASSERT_FALSE(*file) << what;
        EXPECT_TRUE(file->error().text.contains(reason)) << file->error().text.toStdString();
    }
}

// As some cameras write it: a decoder that doesn't look whether there are pixels at all.
TEST_F(CameraFile, RefusesWhatIsCutOff)
{
    using T = TiffEntry;
    TiffEntries entries = cameraEntries();
    entries.erase(entries.upper_bound(33422), entries.end()); // what only negatives have
    entries[258] = {T::Word, {8}};
    entries[259] = {T::Word, {32767}};
    entries[271] = tiffText("SONY");
    entries[273] = {T::Number, {0}};
    entries[279] = {T::Number, {sensorWidth * sensorHeight}};
    entries[273].values = {double(tiffBytes(entries).size())}; // the pixels come last
    const QByteArray whole = tiffBytes(entries) + QByteArray(sensorWidth * sensorHeight, 'x');
    const auto file = read(whole);
    ASSERT_TRUE(file && *file);
    for (const int rows : {1, sensorHeight / 2, sensorHeight}) {
        const auto cut = read(whole.chopped(rows * sensorWidth));
        ASSERT_TRUE(cut);
        EXPECT_FALSE(*cut) << rows;
    }
}

TEST_F(CameraFile, LeavesOtherFilesAlone)
{
    const QByteArray pixels(sensorWidth * sensorHeight * 6, 'x');
    const auto tiff = [&](int samples, int bits) {
        const TiffEntry depth{TiffEntry::Word, std::vector<double>(samples, bits)};
        return tiffBytes(
            {{256, {TiffEntry::Number, {sensorWidth}}}, {257, {TiffEntry::Number, {sensorHeight}}},
                {258, depth}, {259, {TiffEntry::Word, {1}}},
                {262, {TiffEntry::Word, {samples == 3 ? 2.0 : 1.0}}}, {271, tiffText("Canon")},
                {272, tiffText("Canon EOS 5D")}, {277, {TiffEntry::Word, {double(samples)}}},
                {278, {TiffEntry::Number, {sensorHeight}}}},
            pixels.first(sensorWidth * sensorHeight * samples * bits / 8));
    };
    EXPECT_FALSE(readCameraFile("/nowhere/1.dng", 0, {}));
    EXPECT_FALSE(read({}));
    EXPECT_FALSE(read("\xff\xd8\xff\xe0 no picture at all"));
    for (const int samples : {1, 3})
        for (const int bits : {8, 16})
            EXPECT_FALSE(read(tiff(samples, bits))) << samples << " colors of " << bits << " bits";
}

static QByteArray words(const std::vector<quint32>& values)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    for (const quint32 value : values)
        stream << value;
    return bytes;
}

static QByteArray box(const char* name, const QByteArray& content)
{
    return words({quint32(content.size() + 8)}) + name + content;
}

// LibRaw reads the planes of a CR3 file on several threads, which no exception may leave.
TEST_F(CameraFile, TellsThatPlanesAreMissing)
{
    constexpr quint32 width = 96, height = 64, planeSize = 5000;
    QByteArray planes = words({0xff010008, 4 * planeSize, 0});
    for (quint32 plane = 0; plane < 4; ++plane)
        planes += words(
            {0xff020008, planeSize, plane << 28, 0xff030008, planeSize, 4 << 19}); // and no pixels
    const auto header = [&](quint32 start) {
        const QByteArray format = box("CMP1",
            words({0, 0x1000000, width, height, width, height, 0xe400000, quint32(planes.size())})
                + QByteArray(60, 0));
        const QByteArray table
            = box("stsd", words({0, 1}) + box("CRAW", QByteArray(82, 0) + format))
            + box("stsz", words({0, 4 * planeSize, 1})) + box("co64", words({0, 1, 0, start}));
        const QByteArray media
            = box("hdlr", QByteArray(8, 0) + "vide") + box("minf", box("stbl", table));
        return box("ftyp", "crx " + words({1})) + box("moov", box("trak", box("mdia", media)));
    };
    const QByteArray content = header(quint32(header(0).size() + 8)) + box("mdat", planes);
    const auto file = read(content);
    ASSERT_TRUE(file && !*file);
    EXPECT_EQ(file->error().text, "The camera file is damaged: a part of it is missing.");

    QByteArray endless = content;
    endless[content.indexOf("hdlr") - 1] = 1; // the size of this box
    const auto other = read(endless);
    EXPECT_FALSE(other && *other);
}

// So it does with the strips of a RAF file.
TEST_F(CameraFile, TellsThatAStripIsMissing)
{
    constexpr quint16 width = 768, height = 516;
    QByteArray strips;
    QDataStream stream(&strips, QIODevice::WriteOnly);
    stream << quint16(0x4953) << quint8(1) << quint8(0) << quint8(14) << height << width << width
           << width << quint8(1) << quint16(height / 6) << quint32(200000); // bytes of the only one
    strips += QByteArray(12, 0);
    using T = TiffEntry;
    const QByteArray content = tiffBytes({{256, {T::Number, {width}}}, {257, {T::Number, {height}}},
                                             {258, {T::Word, {14}}}, {271, tiffText("FUJIFILM")}},
        strips);
    const QByteArray start = "FUJIFILMCCD-RAW ";
    const auto file = read(start + QByteArray(100 - start.size(), 'x') + words({104}) + content);
    ASSERT_TRUE(file && !*file);
    EXPECT_EQ(file->error().text, "The camera file is damaged: a part of it is missing.");
}
