#include "picturefiles/FormatModule.h"
#include "resources/KXSLocalization.h"

#include <OpenImageIO/filesystem.h>
#include <OpenImageIO/imageio.h>

static constexpr int rowsAtOnce = 256;
static constexpr int longestSide = 65535;
static constexpr qint64 mostPixels = qint64(1) << 30;

Result<QByteArray> openImageIO::maskData(const MaskPixels& pixels)
{
    const int width = pixels.size().width(), height = pixels.size().height();
    OIIO::ImageSpec layout(width, height, 1, OIIO::TypeDesc::UINT16);
    layout["compression"] = "zip";
    layout["tiff:zipquality"] = 1; // differences of smooth masks are small without more effort
    layout["tiff:Predictor"] = 2;

    std::vector<unsigned char> bytes;
    OIIO::Filesystem::IOVecOutput target(bytes);
    const auto file = OIIO::ImageOutput::create("tiff");
    file->set_ioproxy(&target);
    file->open("mask", layout);
    for (int y = 0; y < height; y += rowsAtOnce) {
        const cv::Mat rows = pixels.read({0, y, width, std::min(rowsAtOnce, height - y)});
        file->write_scanlines(y, y + rows.rows, 0, OIIO::TypeDesc::UINT16, rows.data);
    }
    file->close();
    return QByteArray(reinterpret_cast<const char*>(bytes.data()), qsizetype(bytes.size()));
}

static Failure damaged(const std::string& reason)
{
    return {localized("The mask is damaged: %1").arg(QString::fromStdString(reason))};
}

Result<MaskPixels> openImageIO::maskFromData(const QByteArray& data)
{
    OIIO::Filesystem::IOMemReader source(data.constData(), data.size());
    const auto file = OIIO::ImageInput::create("tiff");
    file->set_ioproxy(&source);
    OIIO::ImageSpec layout;
    if (!file->open("mask", layout))
        return damaged(file->geterror());
    if (layout.nchannels != 1 || layout.format != OIIO::TypeDesc::UINT16)
        return Failure{localized("The file is no mask.")};
    if (layout.width > longestSide || layout.height > longestSide
        || qint64(layout.width) * layout.height > mostPixels)
        return Failure{localized("The mask is too large.")};
    constexpr int bytesOfPixel = 2;
    if (const auto fits = checkMemory({layout.width, layout.height}, bytesOfPixel); !fits)
        return fits.error();

    MaskPixels pixels({layout.width, layout.height}, 0);
    for (int y = 0; y < layout.height; y += rowsAtOnce) {
        cv::Mat rows(std::min(rowsAtOnce, layout.height - y), layout.width, CV_16UC1);
        if (!file->read_scanlines(
                0, 0, y, y + rows.rows, 0, 0, 1, OIIO::TypeDesc::UINT16, rows.data))
            return damaged(file->geterror());
        pixels.write({0, y}, rows);
    }
    return pixels;
}
