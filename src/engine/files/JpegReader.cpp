/*
 * Decodes JPEG data in memory with libjpeg, at a reduced size if that suffices. JpegReader owns
 * the decompressor and turns libjpeg's errors, and the warnings that mean lost pixels, into a
 * JpegError. decodeJpeg catches it and returns a Failure, so decode and its helpers need no checks
 * of their own. They rely on the header having been read first.
 */
#include "files/StoredPicture.h"

#include <cstdio>

#include <jerror.h>
#include <jpeglib.h>

namespace {

struct JpegError {
    QString text;
};

// libjpeg goes on after most damage and paints the rest grey. Here any loss ends the reading.
class JpegReader {
public:
    JpegReader()
    {
        // The error manager must be in place before jpeg_create_decompress, which may already
        // report an error.
        m_jpeg.err = jpeg_std_error(&m_errors);
        // libjpeg doesn't expect error_exit to return, and its own version ends the program.
        // Throwing leaves the call.
        m_errors.error_exit = fail;
        // Level -1 is a warning, higher levels are mere traces. Without this the warning would
        // pass and the damaged rows would be taken for good.
        m_errors.emit_message = [](j_common_ptr jpeg, int level) {
            if (level < 0 && isLoss(*reinterpret_cast<j_decompress_ptr>(jpeg)))
                fail(jpeg);
        };
        jpeg_create_decompress(&m_jpeg);
    }
    ~JpegReader() { jpeg_destroy_decompress(&m_jpeg); }

    // libjpeg keeps the pointer and doesn't copy, so data must live until the last row is read.
    void readHeader(const QByteArray& data)
    {
        jpeg_mem_src(&m_jpeg, reinterpret_cast<const uchar*>(data.constData()), data.size());
        // Markers are kept only if asked for before the header is read; readProfile needs them
        // afterwards.
        jpeg_save_markers(&m_jpeg, JPEG_APP0 + 2, 0xffff); // the color profile
        jpeg_read_header(&m_jpeg, true);
    }

    jpeg_decompress_struct* operator->() { return &m_jpeg; }
    j_decompress_ptr get() { return &m_jpeg; }

private:
    static void fail(j_common_ptr jpeg)
    {
        char text[JMSG_LENGTH_MAX];
        jpeg->err->format_message(jpeg, text);
        throw JpegError{text};
    }

    static bool isLoss(const jpeg_decompress_struct& jpeg)
    {
        // libjpeg stores the code of the message before it calls emit_message, so it is that of
        // the current warning.
        switch (jpeg.err->msg_code) {
        case JWRN_HIT_MARKER:
        case JWRN_HUFF_BAD_CODE:
        case JWRN_MUST_RESYNC:
            return true;
        case JWRN_JPEG_EOF: // some cameras forget the end mark, but passes may be missing with it
            return jpeg.progressive_mode;
        default:
            return false;
        }
    }

    jpeg_decompress_struct m_jpeg{};
    jpeg_error_mgr m_errors{};
};

}

static QByteArray readProfile(JpegReader& jpeg)
{
    // libjpeg joins the parts of the profile in memory from malloc, which is ours to free once it
    // is copied.
    JOCTET* data = nullptr;
    unsigned size = 0;
    if (!jpeg_read_icc_profile(jpeg.get(), &data, &size))
        return {};
    const QByteArray icc(reinterpret_cast<const char*>(data), int(size));
    free(data);
    return icc;
}

static bool isInk(const jpeg_decompress_struct& jpeg)
{
    return jpeg.jpeg_color_space == JCS_CMYK || jpeg.jpeg_color_space == JCS_YCCK;
}

// Eighths, quarters and halves are decoded much sooner than the full picture.
static int eighthsFor(const jpeg_decompress_struct& jpeg, int leastLongerSide)
{
    const auto longerSide = std::max(jpeg.image_width, jpeg.image_height);
    int eighths = 8;
    // Tests the size after the next halving. With 4000 pixels and 900 wanted, 2000 and 1000
    // suffice but 500 doesn't, so 2 eighths are decoded.
    while (leastLongerSide > 0 && eighths > 1
        && longerSide * eighths / 16 >= unsigned(leastLongerSide))
        eighths /= 2;
    return eighths;
}

// False means stopped by the user; damage leaves by exception. After a stop jpeg_finish_decompress
// is skipped, as it would be an error before the last row, and the destructor cleans up.
static bool readRows(JpegReader& jpeg, cv::Mat& pixels, const std::stop_token& stop)
{
    while (jpeg->output_scanline < jpeg->output_height) {
        if (stop.stop_requested())
            return false;
        JSAMPROW rows[16];
        const int first = int(jpeg->output_scanline);
        // libjpeg may deliver fewer rows than asked for, so each round starts again from
        // output_scanline.
        const int count = std::min(pixels.rows - first, 16);
        for (int row = 0; row < count; ++row)
            rows[row] = pixels.ptr(first + row);
        jpeg_read_scanlines(jpeg.get(), rows, count);
    }
    jpeg_finish_decompress(jpeg.get());
    return true;
}

static Result<StoredPicture> decode(JpegReader& jpeg, const ReadRequest& request)
{
    StoredPicture picture;
    picture.isInk = isInk(*jpeg.get());
    picture.icc = readProfile(jpeg);
    picture.size = QSize(int(jpeg->image_width), int(jpeg->image_height));
    // With several scans libjpeg holds the coefficients of the full picture, two bytes for each.
    // Three components then count 4 + 2 * 3 = 10 bytes a pixel. The check must precede
    // jpeg_start_decompress, which fills that memory.
    const int bytesOfCoefficients
        = jpeg_has_multiple_scans(jpeg.get()) ? 2 * jpeg->num_components : 0;
    if (const auto fits
        = checkMemory(picture.size.width(), picture.size.height(), 4 + bytesOfCoefficients);
        !fits)
        return fits.error();

    const bool isGrey = jpeg->jpeg_color_space == JCS_GRAYSCALE;
    // libjpeg turns YCCK into CMYK but neither into RGB, so inks stay inks.
    jpeg->out_color_space = picture.isInk ? JCS_CMYK : isGrey ? JCS_GRAYSCALE : JCS_RGB;
    jpeg->scale_num = eighthsFor(*jpeg.get(), request.leastLongerSide);
    jpeg->scale_denom = 8;
    jpeg_start_decompress(jpeg.get());
    // The output sizes follow from the scale and are valid only after jpeg_start_decompress.
    picture.pixels.create(int(jpeg->output_height), int(jpeg->output_width),
        CV_MAKETYPE(CV_8U, jpeg->output_components));
    if (!readRows(jpeg, picture.pixels, request.stop))
        return cancelledFailure();
    // Afterwards 0 is no ink, as StoredPicture promises.
    if (picture.isInk && jpeg->saw_Adobe_marker) // whose pictures hold what remains of the white
        cv::bitwise_not(picture.pixels, picture.pixels);
    return picture;
}

Result<StoredPicture> decodeJpeg(const ReadRequest& request)
{
    // Declared before the reader, so the bytes outlive the decompressor that points into them.
    const QByteArray data = request.data();
    JpegReader jpeg;
    try {
        jpeg.readHeader(data);
        return decode(jpeg, request);
    } catch (const JpegError& error) {
        return damagedFailure(error.text);
    }
}
