#include "picturefiles/FormatModule.h"
#include "picturefiles/TextureFile.h"
#include "pictures/ColorProfile.h"

#include <QFile>

#include <OpenImageIO/imageio.h>

// True for the layers that retouching makes. Some pixels decide.
template <class Value> static bool isMostlyTransparent(const cv::Mat& pixels)
{
    if (pixels.channels() < 4)
        return false;
    static constexpr int step = 16;
    int transparent = 0, all = 0;
    for (int y = 0; y < pixels.rows; y += step)
        for (int x = 0; x < pixels.cols; x += step, ++all)
            transparent += pixels.at<cv::Vec<Value, 4>>(y, x)[3] == 0;
    return 2 * transparent > all;
}

bool openImageIO::writeTexture(const PictureFile& picture, const QString& path)
{
    const cv::Mat& pixels = picture.pixels;
    // Floats take 16 bits each, which is finer than what a display shows.
    const bool isFloat = pixels.depth() == CV_32F;
    OIIO::ImageSpec layout(pixels.cols, pixels.rows, pixels.channels(),
        isFloat ? OIIO::TypeDesc::HALF : OIIO::TypeDesc::UINT16);
    layout["tiff:half"] = 1;
    layout["oiio:UnassociatedAlpha"] = 1;
    // The photographer waits for the file, so it is packed only where that is quick.
    const bool isPacked
        = isFloat ? isMostlyTransparent<float>(pixels) : isMostlyTransparent<quint16>(pixels);
    layout["compression"] = isPacked ? "packbits" : "none";
    if (picture.info.showsScene)
        layout["ImageDescription"] = textureOfScene;
    const QByteArray icc = ColorProfile::working()->icc();
    layout.attribute(
        "ICCProfile", OIIO::TypeDesc(OIIO::TypeDesc::UINT8, int(icc.size())), icc.data());

    const auto file = OIIO::ImageOutput::create("tiff");
    const bool isWritten = file->open(path.toStdString(), layout)
        && file->write_image(isFloat ? OIIO::TypeDesc::FLOAT : OIIO::TypeDesc::UINT16, pixels.data)
        && file->close()
        && OIIO::ImageInput::open(path.toStdString()); // closing hides that the disk is full
    if (!isWritten)
        QFile::remove(path);
    return isWritten;
}
