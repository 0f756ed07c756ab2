#include "picturefiles/JpegParts.h"
#include "picturefiles/StoredPicture.h"

#include <gtest/gtest.h>

#include <random>

namespace {

struct Jpeg {
    const char* what;
    int width = 50, height = 1000; // several parts
    J_COLOR_SPACE colors = JCS_RGB;
    int across = 2, down = 2; // pixels for each color value
    int quality = 90;
    bool isOptimized = false, isProgressive = false, isArithmetic = false;
    bool hasPassForEachColor = false;
    int unitsBetweenMarks = 0; // for a new start
    bool isCut = true;
};

}

static int channelsOf(J_COLOR_SPACE colors)
{
    return colors == JCS_GRAYSCALE ? 1 : colors == JCS_CMYK ? 4 : 3;
}

// Noise, darker and lighter by the row, so that each part begins with another light.
static std::vector<uchar> rowOf(int width, int y)
{
    static std::mt19937 random(1);
    std::vector<uchar> row(width);
    for (uchar& value : row)
        value = uchar(y / 3 % 200 + random() % 50);
    return row;
}

static QByteArray encoded(const Jpeg& file)
{
    jpeg_compress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    uchar* data = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&jpeg, &data, &size);
    jpeg.image_width = file.width;
    jpeg.image_height = file.height;
    jpeg.input_components = channelsOf(file.colors);
    jpeg.in_color_space = file.colors;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, file.quality, true);
    jpeg.comp_info[0].h_samp_factor = file.across;
    jpeg.comp_info[0].v_samp_factor = file.down;
    jpeg.optimize_coding = file.isOptimized;
    jpeg.restart_interval = file.unitsBetweenMarks;
    jpeg.write_Adobe_marker = false; // its ink would be told the other way round
    jpeg.arith_code = file.isArithmetic;
    if (file.isProgressive)
        jpeg_simple_progression(&jpeg);
    const jpeg_scan_info passes[]
        = {{1, {0}, 0, 63, 0, 0}, {1, {1}, 0, 63, 0, 0}, {1, {2}, 0, 63, 0, 0}};
    if (file.hasPassForEachColor) {
        jpeg.scan_info = passes;
        jpeg.num_scans = int(std::size(passes));
    }
    jpeg_start_compress(&jpeg, true);
    for (int y = 0; y < file.height; ++y) {
        std::vector<uchar> pixels = rowOf(file.width * jpeg.input_components, y);
        JSAMPROW row = pixels.data();
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    const QByteArray bytes(reinterpret_cast<const char*>(data), int(size));
    free(data);
    return bytes;
}

// By a single decoder, which reads the file from its start to its end.
static cv::Mat decodedInOneGo(const QByteArray& bytes, int eighths, bool& canCut)
{
    jpeg_decompress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors);
    errors.emit_message = [](j_common_ptr, int) {};
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, reinterpret_cast<const uchar*>(bytes.data()), bytes.size());
    jpeg_read_header(&jpeg, true);
    canCut = JpegParts::canCut(jpeg);
    jpeg.scale_num = eighths;
    jpeg.scale_denom = 8;
    jpeg_start_decompress(&jpeg);
    cv::Mat pixels(int(jpeg.output_height), int(jpeg.output_width), CV_8UC(jpeg.output_components));
    for (int y = 0; y < pixels.rows; ++y) {
        JSAMPROW row = pixels.ptr(y);
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    jpeg_destroy_decompress(&jpeg);
    return pixels;
}

static bool isSame(const cv::Mat& one, const cv::Mat& other)
{
    return one.size() == other.size() && one.type() == other.type()
        && cv::norm(one, other, cv::NORM_INF) == 0;
}

TEST(JpegParts, JoinWithoutASeam)
{
    const Jpeg files[] = {
        {.what = "usual"},
        {.what = "of a width and a height that fill no block", .width = 43, .height = 1201},
        {.what = "colors in full size", .across = 1, .down = 1},
        {.what = "colors of half the width", .down = 1},
        {.what = "colors of half the height", .across = 1},
        {.what = "blocks without an end mark", .quality = 100},
        {.what = "codes for this picture only", .quality = 60, .isOptimized = true},
        {.what = "a single unit in each row", .width = 5, .quality = 5},
        {.what = "grey", .colors = JCS_GRAYSCALE, .across = 1, .down = 1},
        {.what = "ink", .colors = JCS_CMYK, .across = 1, .down = 1},
        {.what = "several passes", .isProgressive = true, .isCut = false},
        {.what = "a pass for each color", .hasPassForEachColor = true, .isCut = false},
        {.what = "arithmetic codes", .isArithmetic = true, .isCut = false},
        {.what = "a mark after each row of four units", .unitsBetweenMarks = 4},
        {.what = "a mark after three rows", .height = 1201, .unitsBetweenMarks = 12},
        {.what = "marks within rows", .unitsBetweenMarks = 1},
        {.what = "marks that seldom end a row", .unitsBetweenMarks = 3},
        {.what = "marks that are too rare", .unitsBetweenMarks = 101, .isCut = false},
    };
    for (const Jpeg& file : files)
        for (const int eighths : {8, 4, 1}) {
            SCOPED_TRACE(std::string(file.what) + ", eighths: " + std::to_string(eighths));
            const QByteArray bytes = encoded(file);
            bool canCut = false;
            const cv::Mat expected = decodedInOneGo(bytes, eighths, canCut);
            EXPECT_EQ(canCut, file.isCut);
            const auto picture
                = decodeJpegData(bytes, {"", "jpeg", eighths == 8 ? 0 : file.height * eighths / 8});
            ASSERT_TRUE(picture);
            EXPECT_TRUE(isSame(picture->pixels, expected));
        }
}

TEST(JpegParts, HideNoDamage)
{
    for (const int unitsBetweenMarks : {0, 4}) {
        const QByteArray whole
            = encoded({.what = "", .isOptimized = true, .unitsBetweenMarks = unitsBetweenMarks});
        std::mt19937 random(1);
        int pictures = 0;
        for (int i = 0; i < 200; ++i) {
            QByteArray bytes = whole;
            const qsizetype place = 700 + random() % (whole.size() - 700);
            if (i % 8 == 0)
                bytes.truncate(place);
            else
                bytes[place] = char(random());
            bool canCut = false;
            const cv::Mat expected = decodedInOneGo(bytes, 8, canCut);
            if (const auto picture = decodeJpegData(bytes, {"", "jpeg"})) {
                EXPECT_TRUE(isSame(picture->pixels, expected)) << unitsBetweenMarks << ' ' << i;
                ++pictures;
            }
        }
        EXPECT_GT(pictures, 0); // a wrong color is no damage that a decoder could see
    }
}

TEST(JpegParts, MissAMark)
{
    const QByteArray whole = encoded({.what = "", .unitsBetweenMarks = 4});
    for (const qsizetype place : {whole.indexOf("\xff\xd5"), whole.lastIndexOf("\xff\xd5")}) {
        QByteArray without = whole, wrong = whole;
        without.remove(place, 2);
        wrong[place + 1] = char(wrong[place + 1] + 2);
        EXPECT_FALSE(decodeJpegData(without, {"", "jpeg"})) << place;
        EXPECT_FALSE(decodeJpegData(wrong, {"", "jpeg"})) << place;
    }
}

TEST(JpegReader, OpensCutFilesWholeOrNotAtAll)
{
    const Jpeg files[] = {
        {.what = "usual"},
        {.what = "a pass for each color", .hasPassForEachColor = true},
        {.what = "several passes", .isProgressive = true},
        {.what = "arithmetic", .isArithmetic = true},
        {.what = "arithmetic by color", .isArithmetic = true, .hasPassForEachColor = true},
        {.what = "arithmetic in several passes", .isProgressive = true, .isArithmetic = true},
    };
    for (const Jpeg& file : files) {
        SCOPED_TRACE(file.what);
        const QByteArray whole = encoded(file);
        const auto picture = decodeJpegData(whole, {"", "jpeg"});
        const auto withoutEndMark = decodeJpegData(whole.chopped(2), {"", "jpeg"});
        ASSERT_TRUE(picture);
        ASSERT_EQ(bool(withoutEndMark), !file.isProgressive); // as passes may be missing, too
        EXPECT_TRUE(!withoutEndMark || isSame(withoutEndMark->pixels, picture->pixels));

        std::vector<qsizetype> sizes;
        for (const qsizetype pass : {whole.indexOf("\xff\xda"), whole.lastIndexOf("\xff\xda")})
            for (int bytes = 0; bytes < 16; ++bytes)
                sizes.push_back(pass + bytes);
        for (int part = 1; part < 20; ++part)
            sizes.push_back(whole.size() * part / 20);
        for (const qsizetype size : sizes)
            EXPECT_FALSE(decodeJpegData(whole.first(size), {"", "jpeg"}))
                << size << " of " << whole.size();
    }
}

TEST(JpegReader, LimitsThePasses)
{
    const QByteArray file = encoded({.what = "", .height = 50, .isProgressive = true});
    const qsizetype start = file.indexOf("\xff\xda");
    const QByteArray pass = file.mid(start, file.indexOf("\xff\xc4", start) - start);
    const auto withPasses = [&](int count) {
        QByteArray more = file;
        return more.insert(start, pass.repeated(count - file.count("\xff\xda")));
    };
    const auto picture = decodeJpegData(withPasses(500), {"", "jpeg"});
    ASSERT_TRUE(picture);
    EXPECT_TRUE(isSame(picture->pixels, decodeJpegData(file, {"", "jpeg"})->pixels));
    EXPECT_FALSE(decodeJpegData(withPasses(501), {"", "jpeg"}));
}

TEST(JpegReader, StopsBeforeTheLastPass)
{
    const QByteArray file = encoded({.what = "", .isProgressive = true});
    std::stop_source stop;
    stop.request_stop();
    const auto picture = decodeJpegData(file.chopped(99), {"", "jpeg", 0, stop.get_token()});
    ASSERT_FALSE(picture);
    EXPECT_EQ(picture.error().text, cancelledFailure().text); // else it would have seen the damage
}
