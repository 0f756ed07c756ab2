#include "formats/FormatModule.h"
#include "pictures/ColorProfile.h"

#include <QFile>

#include <OpenImageIO/imageio.h>

bool openImageIO::writeTexture(const cv::Mat& pixels, const QString& path)
{
    OIIO::ImageSpec layout(pixels.cols, pixels.rows, 4, OIIO::TypeDesc::UINT16);
    layout["oiio:UnassociatedAlpha"] = 1;
    layout["compression"] = "none"; // written and read while somebody waits
    const QByteArray icc = ColorProfile::working()->icc();
    layout.attribute(
        "ICCProfile", OIIO::TypeDesc(OIIO::TypeDesc::UINT8, int(icc.size())), icc.data());

    const auto file = OIIO::ImageOutput::create("tiff");
    const bool isWritten = file->open(path.toStdString(), layout)
        && file->write_image(OIIO::TypeDesc::UINT16, pixels.data) && file->close();
    if (!isWritten)
        QFile::remove(path);
    return isWritten;
}
