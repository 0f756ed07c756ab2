/*
 * Reads pictures through OpenImageIO. The opened file's ImageSpec is turned into a StoredPicture
 * without pixels, which is all that some requests need. Otherwise the memory is checked, the
 * pixels are read in the depth found, and floats are cleaned. The library is asked to leave alpha
 * and inks as stored, so that later steps can interpret them.
 */
#include "files/StoredPicture.h"

#include "pictures/lcms.h"

#include <QFile>

#include <OpenImageIO/imageio.h>

using OIIO::ImageInput, OIIO::ImageSpec, OIIO::TypeDesc;

static int depthOf(TypeDesc format)
{
    // Types other than 8 and 16 bits without sign, such as half floats, are read as 32-bit floats.
    return format.basetype == TypeDesc::UINT8 ? 8 : format.basetype == TypeDesc::UINT16 ? 16 : 32;
}

static QByteArray profileOf(const ImageSpec& spec)
{
    if (const auto* icc = spec.find_attribute("ICCProfile"))
        return {static_cast<const char*>(icc->data()), int(icc->datasize())};
    // Four pairs of x and y, for red, green, blue and white; any other count can't be used. An
    // embedded ICC profile goes first.
    const auto* primaries = spec.find_attribute("chromaticities");
    if (!primaries || primaries->type().numelements() != 8)
        return {};
    return dataOfProfile(makeProfileOfLight(static_cast<const float*>(primaries->data())).get());
}

// Light may hold anything; what is no number or beyond all lamps would spread in every blur.
static void cleanLight(cv::Mat& pixels)
{
    constexpr float brightest = 65504;
    // NaN goes first, as comparisons with it don't give a dependable limit. 65504 is the largest
    // half float, and infinity ends there too.
    cv::patchNaNs(pixels, 0);
    cv::min(pixels, brightest, pixels);
    cv::max(pixels, -brightest, pixels);
}

// OpenImageIO calls this between parts of the picture and gives up when it returns true.
static bool askedToStop(void* stop, float)
{
    return static_cast<std::stop_token*>(stop)->stop_requested();
}

static StoredPicture description(const ImageSpec& spec, const QByteArray& format)
{
    StoredPicture picture;
    // One or two channels are grey, the second being alpha; a first channel named C means inks.
    picture.colors = spec.channelnames[0] == "C" ? 4 : spec.nchannels < 3 ? 1 : 3;
    picture.depth = depthOf(spec.format);
    picture.hasAlpha = spec.alpha_channel >= 0;
    // For these two formats colors count as multiplied unless the file says otherwise.
    picture.isMultiplied = (format == "openexr" || format == "tiff")
        && !spec.get_int_attribute("oiio:UnassociatedAlpha");
    picture.icc = profileOf(spec);
    picture.size = QSize(spec.width, spec.height);
    return picture;
}

Result<StoredPicture> decodeByOpenImageIO(const ReadRequest& request)
{
    const auto input = ImageInput::create(request.format);
    ImageSpec wishes, spec;
    // Without this the library would multiply the colors by alpha while reading, which loses
    // precision where alpha is small.
    wishes.attribute("oiio:UnassociatedAlpha", 1);
    wishes.attribute("oiio:RawColor", 1); // inks are not for everybody to convert
    // Without an input object there is only the library's general error to ask for.
    if (!input || !input->open(QFile::encodeName(request.path).toStdString(), spec, wishes))
        return damagedFailure(QString::fromStdString(input ? input->geterror() : OIIO::geterror()));

    StoredPicture picture = description(spec, request.format);
    if (!request.needsPixels)
        return picture;
    if (const auto fits = checkMemory(picture.size, CV_ELEM_SIZE(picture.type())); !fits)
        return fits.error();

    picture.pixels.create(spec.height, spec.width, picture.type());
    const TypeDesc wanted = picture.depth == 8 ? TypeDesc::UINT8
        : picture.depth == 16                  ? TypeDesc::UINT16
                                               : TypeDesc::FLOAT;
    // A local copy, since the callback takes a plain pointer that isn't const; it must live until
    // read_image returns.
    std::stop_token stop = request.stop;
    const bool isRead
        = input->read_image(0, 0, 0, picture.pixels.channels(), wanted, picture.pixels.data,
            OIIO::AutoStride, OIIO::AutoStride, OIIO::AutoStride, askedToStop, &stop);
    // Asked before the result, because a reading that was broken off must not be reported as
    // damage.
    if (stop.stop_requested())
        return cancelledFailure();
    if (!isRead || input->has_error())
        return damagedFailure(QString::fromStdString(input->geterror()));

    if (picture.depth == 32)
        cleanLight(picture.pixels);
    return picture;
}
