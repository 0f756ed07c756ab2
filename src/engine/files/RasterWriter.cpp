/*
 * Writes PNG and TIFF files through OpenImageIO. specOf describes pixels, profile and density for
 * both; writeTiff adds its compression. write then saves the pixels and, once the file is closed,
 * lets the metadata be written into it. A failure in between ends the writing with the library's
 * message.
 */
#include "files/PictureWriter.h"

#include <QFile>

#include <OpenImageIO/imageio.h>

using OIIO::ImageOutput, OIIO::ImageSpec, OIIO::TypeDesc;

static ImageSpec specOf(const WrittenPicture& picture)
{
    const cv::Mat& pixels = picture.pixels;
    const TypeDesc type = pixels.depth() == CV_8U ? TypeDesc::UINT8
        : pixels.depth() == CV_16U                ? TypeDesc::UINT16
                                                  : TypeDesc::FLOAT;
    ImageSpec spec(pixels.cols, pixels.rows, pixels.channels(), type);
    // The profile is passed as an array of bytes with its length in the type, since it may contain
    // zeros.
    if (!picture.icc.isEmpty())
        spec.attribute(
            "ICCProfile", TypeDesc(TypeDesc::UINT8, int(picture.icc.size())), picture.icc.data());
    // A density of 0 means that none is known, and then no tags are set.
    if (picture.density.x > 0) {
        spec["XResolution"] = float(picture.density.x);
        spec["YResolution"] = float(picture.density.y);
        spec["ResolutionUnit"] = picture.density.isMetric ? "cm" : "in";
    }
    return spec;
}

static Result<> write(
    const WrittenPicture& picture, const ImageSpec& spec, const char* format, const QString& path)
{
    const auto output = ImageOutput::create(format);
    // Each step runs only if the one before succeeded. close belongs to the test because the last
    // data may be written only then, for example on a full disk. The step of the matrix is given
    // for rows that don't follow each other without a gap.
    const bool isWritten = output && output->open(QFile::encodeName(path).toStdString(), spec)
        && output->write_image(
            spec.format, picture.pixels.data, OIIO::AutoStride, qsizetype(picture.pixels.step))
        && output->close();
    if (!isWritten)
        return Failure{QString::fromStdString(output ? output->geterror() : OIIO::geterror())};
    return picture.metadata.writeTo(path);
}

Result<> writePng(const WrittenPicture& picture, const QString& path)
{
    return write(picture, specOf(picture), "png", path);
}

Result<> writeTiff(const WrittenPicture& picture, const QString& path)
{
    ImageSpec spec = specOf(picture);
    const int compression = picture.tiffCompression;
    // These are the numbers of the TIFF tag; both 8 and 32946 stand for Deflate. Any other
    // compression, such as JPEG, becomes none, so nothing is lost.
    spec["compression"] = compression == 5         ? "lzw"
        : compression == 8 || compression == 32946 ? "zip"
                                                   : "none";
    return write(picture, spec, "tiff", path);
}
