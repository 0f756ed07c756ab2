// Tables of colors and profiles of cameras.

#include "RenderedEffect.h"
#include "Trial.h"
#include "effects/CameraProfile.h"
#include "effects/KXLUTMappingEffect.h"
#include "files/KXFileWrapper.h"
#include "tiffBytes.h"

// A table with two steps for each channel.
static const QByteArray grid = "0 0 0\n1 0 0\n0 1 0\n1 1 0\n0 0 1\n1 0 1\n0 1 1\n1 1 1\n";

static QByteArray cameraProfile()
{
    using T = TiffEntry;
    const TiffEntry shape{T::Number, {2, 2, 1}},
        table{T::Float, {9, 1, 1, 9, 1, 1, 9, 1, 1, 9, 1, 1}};
    const TiffEntry matrix{T::Signed, {1, 0, 0, 0, 1, 0, 0, 0, 1}};
    return tiffBytes({{50721, matrix}, {50722, matrix}, {50778, {T::Word, {17}}},
                         {50779, {T::Word, {21}}}, {50937, shape}, {50938, table}, {50939, table},
                         {50940, {T::Float, {0, 0, 0.5, 0.7, 1, 1}}}, {50964, matrix},
                         {50981, shape}, {50982, table}, {51109, {T::Signed, {0.5}}}},
        {}, 0x4352);
}

static void writeTables(const QString& folder)
{
    const QByteArray ranges = QByteArray("2\n0 1\n0 1\n").repeated(3) + '\n';
    const std::pair<const char*, QByteArray> files[]{
        {"line.cube", "LUT_1D_SIZE 3\n0 0 0\n0.4 0.5 0.6\n1 1 1\n"},
        {"both.cube",
            "LUT_1D_SIZE 2\nLUT_1D_INPUT_RANGE 0 1\nLUT_3D_SIZE 2\nLUT_3D_INPUT_RANGE 0 1\n"
            "0 0 0\n1 1 1\n"
                + grid},
        {"grid.3dl", "0 341 682 1023\n" + QByteArray("0 0 0\n4095 4095 4095\n").repeated(32)},
        {"grid.csp", "CSPLUTV100\n3D\n\n" + ranges + "2 2 2\n" + grid},
        {"grid.look",
            "<?xml version=\"1.0\"?>\n<look><LUT><size>\"2\"</size><data>\""
                + QByteArray("000000000000803F").repeated(12) + "\"</data></LUT></look>\n"},
        {"camera.dcp", cameraProfile()},
    };
    for (const auto& [name, bytes] : files)
        (void)KXFileWrapper::regularFile(bytes).writeToPath(folder + '/' + name);
}

static bool openTable(const QString& damaged, const QString&)
{
    Tile picture(QRect(0, 0, 9, 5));
    for (cv::Mat& plane : picture.planes)
        cv::randu(plane, -0.5, 1.5);
    RenderedEffect effect("VQRLLUTMappingEffect", {{"Texture", {0, {}, damaged}}});
    effect.look(picture);
    effect.picture(picture);
    cameraProfileWork(damaged, {})({}, picture);
    return readLookupTable(damaged) || CameraProfile::read(damaged);
}

const Trial tables{"tables", writeTables, openTable};
