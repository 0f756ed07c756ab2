#include "formats/SplicedFile.h"
#include "picturefiles/FormatModule.h"
#include "pictures/converting.h"
#include "pictures/lcms.h"
#include "resources/KXSLocalization.h"

#include <QFile>

#include <OpenImageIO/imageio.h>
#include <tbb/parallel_for.h>

#include <atomic>

using OIIO::ImageInput, OIIO::ImageSpec, OIIO::TypeDesc;

static int depthOf(TypeDesc format)
{
    return format.basetype == TypeDesc::UINT8 ? 8 : format.basetype == TypeDesc::UINT16 ? 16 : 32;
}

static QByteArray profileOfLight(const ImageSpec& layout)
{
    const auto* primaries = layout.find_attribute("chromaticities");
    if (!primaries || primaries->type().numelements() != 8)
        return {};
    return dataOfProfile(makeProfileOfLight(static_cast<const float*>(primaries->data())).get());
}

// Light may hold anything; what is no number or beyond all lamps would spread in every blur.
static void cleanLight(const cv::Mat& pixels)
{
    constexpr float brightest = 65504;
    forEachStrip(pixels, [&](cv::Range rows) {
        cv::Mat strip = pixels.rowRange(rows);
        cv::patchNaNs(strip, 0);
        cv::min(strip, brightest, strip);
        cv::max(strip, -brightest, strip);
    });
}

static bool isInk(const ImageSpec& layout)
{
    return !layout.channelnames.empty() && layout.channelnames[0] == "C";
}

namespace {

struct OpenedFile {
    SplicedFile contents; // outlives its reader
    std::unique_ptr<ImageInput> input;
    ImageSpec layout;

    explicit OpenedFile(const ReadRequest& request)
        : contents(request.path)
        , input(ImageInput::create(request.format))
    {
    }

    Result<> open(const ReadRequest& request);
    Failure failure() const // there may be a line for each row
    {
        return damagedFailure(QString::fromStdString(input->geterror()).section('\n', 0, 0));
    }

private:
    bool open(const std::string& path, bool keepsInk);
};

}

bool OpenedFile::open(const std::string& path, bool keepsInk)
{
    ImageSpec wishes;
    wishes["oiio:UnassociatedAlpha"] = 1;
    wishes["oiio:RawColor"] = int(keepsInk);
    if (OIIO::Filesystem::IOProxy* proxy = &contents; !contents.isEmpty()) {
        proxy->seek(0);
        wishes.attribute("oiio:ioproxy", TypeDesc::PTR, &proxy);
    }
    return input->open(path, layout, wishes);
}

// Inks come as they are, everything else as colors.
Result<> OpenedFile::open(const ReadRequest& request)
{
    const QByteArray format = request.format;
    if (format == "psd" && !splicePhotoshop(contents))
        return Failure{
            localized("This Photoshop file is damaged or has colors that can't be read.")};
    if ((format == "bmp" && !isSoundBitmap(contents.file))
        || (format == "openexr" && !isSoundOpenExr(contents.file))
        || (format == "png" && !splicePng(contents)))
        return damagedFailure(localized("a part of it is missing"));
    if (format == "tiff")
        spliceTiff(contents);

    const std::string path = QFile::encodeName(request.path).toStdString();
    if (open(path, true) && isInk(layout))
        return {};
    input->close();
    input->geterror(); // clears the error
    return open(path, false) ? Result<>() : failure();
}

static TypeDesc typeOf(const cv::Mat& pixels)
{
    return pixels.depth() == CV_8U ? TypeDesc::UINT8
        : pixels.depth() == CV_16U ? TypeDesc::UINT16
                                   : TypeDesc::FLOAT;
}

// Rows that can be read by themselves, each part through a reader of its own; 0 where one reader
// does it all.
static int rowsOfPart(const ImageSpec& layout)
{
    const int strip = layout.get_int_attribute("tiff:RowsPerStrip");
    const int meaning = layout.get_int_attribute("tiff:PhotometricInterpretation");
    const bool isPlain = meaning == 1 || meaning == 2; // others are converted as a whole
    if (strip <= 0 || strip >= layout.height || layout.tile_width > 0 || !isPlain)
        return 0;
    constexpr int leastRows = 128;
    return (leastRows + strip - 1) / strip * strip;
}

static Result<> readRows(const ReadRequest& request, cv::Range rows, const cv::Mat& pixels)
{
    if (request.stop.stop_requested())
        return cancelledFailure();
    OpenedFile file(request);
    if (const Result<> opened = file.open(request); !opened)
        return opened;
    const int top = file.layout.y;
    const bool isRead = file.input->read_scanlines(0, 0, top + rows.start, top + rows.end, 0, 0,
        pixels.channels(), typeOf(pixels), const_cast<uchar*>(pixels.ptr(rows.start)));
    return isRead ? Result<>() : file.failure();
}

static Result<> readParts(const ReadRequest& request, int rows, const cv::Mat& pixels)
{
    std::vector<Result<>> results((pixels.rows + rows - 1) / rows);
    std::atomic<bool> isDamaged = false; // a file may claim thousands of parts that it hasn't
    tbb::parallel_for(0, int(results.size()), [&](int part) {
        if (isDamaged)
            return;
        results[part]
            = readRows(request, {part * rows, std::min((part + 1) * rows, pixels.rows)}, pixels);
        if (!results[part])
            isDamaged = true;
    });
    const auto failed
        = std::ranges::find_if(results, [](const Result<>& result) { return !result; });
    return failed == results.end() ? Result<>() : *failed;
}

static bool ask(void* question, float)
{
    return (*static_cast<std::function<bool()>*>(question))();
}

static Result<> readAll(OpenedFile& file, std::stop_token stop, const cv::Mat& pixels)
{
    // Else the library would try every row of a damaged file.
    std::function<bool()> isOver = [&] { return stop.stop_requested() || file.input->has_error(); };
    const bool isRead = file.input->read_image(0, 0, 0, pixels.channels(), typeOf(pixels),
        pixels.data, OIIO::AutoStride, OIIO::AutoStride, OIIO::AutoStride, ask, &isOver);
    if (stop.stop_requested())
        return cancelledFailure();
    return isRead && !file.input->has_error() ? Result<>() : file.failure();
}

static StoredPicture description(const OpenedFile& file, const QByteArray& format)
{
    const ImageSpec& layout = file.layout;
    StoredPicture picture;
    picture.colors = isInk(layout) ? 4 : layout.nchannels < 3 ? 1 : 3;
    picture.depth = depthOf(layout.format);
    picture.hasAlpha = layout.alpha_channel >= 0 && !isInk(layout);
    picture.isMultiplied = (format == "openexr" || format == "tiff")
        && !layout.get_int_attribute("oiio:UnassociatedAlpha");
    picture.icc = file.contents.icc.isEmpty() ? profileOfLight(layout) : file.contents.icc;
    picture.size = QSize(layout.width, layout.height);
    return picture;
}

// A byte stands for 8 pixels in black and white, or for 128 that are alike. Other kinds of files
// set no limit.
static bool hasRoomForPixels(const OpenedFile& file, const QByteArray& format)
{
    const ImageSpec& layout = file.layout;
    const bool isPlain = format == "tiff" && layout.get_string_attribute("compression") == "none";
    if (!isPlain && format != "targa")
        return true;
    const double pixelsOfByte = isPlain ? 8 : 128;
    return double(layout.width) * layout.height <= pixelsOfByte * double(file.contents.file.size());
}

Result<StoredPicture> openImageIO::decode(const ReadRequest& request)
{
    OpenedFile file(request);
    if (const Result<> opened = file.open(request); !opened)
        return opened.error();

    const ImageSpec& layout = file.layout;
    StoredPicture picture = description(file, request.format);
    if (!request.needsPixels)
        return picture;
    if (const auto fits = checkMemory(picture, CV_ELEM_SIZE(picture.type())); !fits)
        return fits.error();
    constexpr int rowsAtATime = 256; // whose numbers the library counts with 31 bits
    if (layout.width > INT_MAX / rowsAtATime / layout.nchannels)
        return damagedFailure(localized("it is too wide"));
    if (!hasRoomForPixels(file, request.format))
        return damagedFailure(localized("a part of it is missing"));

    picture.pixels.create(layout.height, layout.width, picture.type());
    const int rows = rowsOfPart(layout);
    const Result<> read = rows > 0 ? readParts(request, rows, picture.pixels)
                                   : readAll(file, request.stop, picture.pixels);
    if (!read)
        return read.error();
    // The numbers tell the paper that remains, not the ink.
    if (isInk(layout) && request.format == QByteArray("psd"))
        cv::bitwise_not(picture.pixels, picture.pixels);
    if (picture.depth == 32)
        cleanLight(picture.pixels);
    return picture;
}
