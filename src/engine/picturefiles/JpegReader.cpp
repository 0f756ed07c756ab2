#include "picturefiles/JpegParts.h"
#include "picturefiles/StoredPicture.h"

#include <QFile>
#include <QScopeGuard>

#include <tbb/parallel_pipeline.h>
#include <tbb/task_arena.h>

#include <jerror.h>

namespace {

// Each pass takes time even where it tells nothing, and no program writes nearly as many.
constexpr int mostPasses = 500;

struct Stopped { };

// libjpeg reads all passes in one call, which asks here after each row of blocks.
struct Progress : jpeg_progress_mgr {
    std::stop_token stop;

    static void check(j_common_ptr jpeg)
    {
        if (reinterpret_cast<j_decompress_ptr>(jpeg)->input_scan_number > mostPasses)
            throw JpegError{"too many passes"};
        if (static_cast<Progress*>(jpeg->progress)->stop.stop_requested())
            throw Stopped();
    }
};

// libjpeg goes on after most damage and paints the rest grey. Here any loss ends the reading.
class JpegReader {
public:
    explicit JpegReader(std::stop_token stop = {})
    {
        m_jpeg.err = jpeg_std_error(&m_errors);
        m_errors.error_exit = throwJpegError;
        m_errors.emit_message = [](j_common_ptr jpeg, int level) {
            if (level < 0 && isLoss(*reinterpret_cast<j_decompress_ptr>(jpeg)))
                throwJpegError(jpeg);
        };
        jpeg_create_decompress(&m_jpeg);
        m_jpeg.progress = &m_progress;
        m_progress.progress_monitor = Progress::check;
        m_progress.stop = std::move(stop);
    }
    ~JpegReader() { jpeg_destroy_decompress(&m_jpeg); }

    void readHeader(const QByteArray& data)
    {
        m_data = data;
        jpeg_mem_src(&m_jpeg, reinterpret_cast<const uchar*>(data.constData()), data.size());
        readHeader();
        if (m_jpeg.arith_code)
            addLastZeros();
    }
    void readHeader(FILE* file)
    {
        jpeg_stdio_src(&m_jpeg, file);
        readHeader();
    }

    jpeg_decompress_struct* operator->() { return &m_jpeg; }
    j_decompress_ptr get() { return &m_jpeg; }
    const QByteArray& data() const { return m_data; }

private:
    void readHeader()
    {
        jpeg_save_markers(&m_jpeg, JPEG_APP0 + 2, 0xffff); // the color profile
        jpeg_read_header(&m_jpeg, true);
    }

    // Arithmetic codes go without the zeros at their end. The decoder makes up as many as it asks
    // for, which are up to three in a whole file, and more where pixels are missing.
    void addLastZeros()
    {
        jpeg_source_mgr& source = *m_jpeg.src;
        m_data = m_data.last(qsizetype(source.bytes_in_buffer)) + QByteArray(3, '\0');
        source.next_input_byte = reinterpret_cast<const uchar*>(m_data.constData());
        source.bytes_in_buffer = m_data.size();
    }

    static bool isLoss(const jpeg_decompress_struct& jpeg)
    {
        switch (jpeg.err->msg_code) {
        case JWRN_HIT_MARKER:
        case JWRN_HUFF_BAD_CODE:
        case JWRN_ARITH_BAD_CODE:
        case JWRN_MUST_RESYNC:
            return true;
        case JWRN_JPEG_EOF:
            return !lacksOnlyEndMark(jpeg);
        default:
            return false;
        }
    }

    // Some cameras forget the end mark. Passes that refine others may be missing with it.
    static bool lacksOnlyEndMark(const jpeg_decompress_struct& jpeg)
    {
        const bool isInHeader = jpeg.input_scan_number == 0;
        if (isInHeader || jpeg.progressive_mode)
            return false;
        const bool isWithinPass = jpeg.input_iMCU_row < jpeg.total_iMCU_rows;
        const auto hasPass = [](const jpeg_component_info& color) { return color.quant_table; };
        return !(jpeg.arith_code && isWithinPass)
            && std::all_of(jpeg.comp_info, jpeg.comp_info + jpeg.num_components, hasPass);
    }

    jpeg_decompress_struct m_jpeg{};
    jpeg_error_mgr m_errors{};
    Progress m_progress{};
    QByteArray m_data;
};

}

static QByteArray readProfile(JpegReader& jpeg)
{
    JOCTET* data = nullptr;
    unsigned size = 0;
    if (!jpeg_read_icc_profile(jpeg.get(), &data, &size))
        return {};
    const QByteArray icc(reinterpret_cast<const char*>(data), int(size));
    free(data);
    return icc;
}

static int colorsOf(const jpeg_decompress_struct& jpeg)
{
    switch (jpeg.jpeg_color_space) {
    case JCS_GRAYSCALE:
        return 1;
    case JCS_CMYK:
    case JCS_YCCK:
        return 4;
    default:
        return 3;
    }
}

// Eighths, quarters and halves are decoded much sooner than the full picture.
static int eighthsFor(const jpeg_decompress_struct& jpeg, int leastLongerSide)
{
    const auto longerSide = std::max(jpeg.image_width, jpeg.image_height);
    int eighths = 8;
    while (leastLongerSide > 0 && eighths > 1
        && longerSide * eighths / 16 >= unsigned(leastLongerSide))
        eighths /= 2;
    return eighths;
}

static void readRows(JpegReader& jpeg, cv::Mat pixels, const std::stop_token& stop)
{
    while (!pixels.empty() && !stop.stop_requested()) {
        JSAMPROW rows[16];
        const int count = std::min(pixels.rows, 16);
        for (int row = 0; row < count; ++row)
            rows[row] = pixels.ptr(row);
        const int read = int(jpeg_read_scanlines(jpeg.get(), rows, count));
        pixels = pixels.rowRange(read, pixels.rows);
    }
}

static void readWhole(JpegReader& jpeg, const cv::Mat& pixels, const std::stop_token& stop)
{
    jpeg_start_decompress(jpeg.get());
    readRows(jpeg, pixels, stop);
    if (!stop.stop_requested())
        jpeg_finish_decompress(jpeg.get());
}

static void readPart(const QByteArray& file, int linesBefore, JpegReader& whole,
    const cv::Mat& pixels, const std::stop_token& stop)
{
    JpegReader jpeg;
    jpeg.readHeader(file);
    jpeg->out_color_space = whole->out_color_space;
    jpeg->scale_num = whole->scale_num;
    jpeg->scale_denom = whole->scale_denom;
    jpeg_start_decompress(jpeg.get());
    jpeg_skip_scanlines(jpeg.get(), linesBefore);
    readRows(jpeg, pixels, stop);
}

static std::atomic<int> filesInWork;

// Finding the parts is additional work, which many files at once had better not have.
static bool hasFreeCores() { return 2 * filesInWork <= tbb::this_task_arena::max_concurrency(); }

// On all cores. False where the file has to be read as a whole, to see what is wrong with it.
static bool readParts(JpegReader& jpeg, const cv::Mat& pixels, const std::stop_token& stop)
{
    JpegParts parts(*jpeg.get(), jpeg.data());
    const auto next = [&](tbb::flow_control& flow) {
        if (!parts.isAtEnd() && !stop.stop_requested())
            return parts.next();
        flow.stop();
        return JpegParts::Part();
    };
    const auto read = [&](const JpegParts::Part& part) {
        const auto scaled = [&](int line) { return int((line * jpeg->scale_num + 7) / 8); };
        const cv::Range rows(scaled(part.firstLine), scaled(part.firstLine + part.lines));
        readPart(parts.fileOf(part), scaled(part.linesBefore), jpeg, pixels.rowRange(rows), stop);
    };
    using tbb::filter_mode;
    try {
        tbb::parallel_pipeline(2 * tbb::this_task_arena::max_concurrency(),
            tbb::make_filter<void, JpegParts::Part>(filter_mode::serial_in_order, next)
                & tbb::make_filter<JpegParts::Part, void>(filter_mode::parallel, read));
        return true;
    } catch (const JpegError&) {
        return false;
    }
}

static Result<StoredPicture> decodedJpeg(JpegReader& jpeg, const ReadRequest& request)
{
    StoredPicture picture;
    picture.colors = colorsOf(*jpeg.get());
    picture.icc = readProfile(jpeg);
    picture.size = QSize(int(jpeg->image_width), int(jpeg->image_height));
    if (!request.needsPixels)
        return picture;
    const int bytesOfCoefficients = jpeg_has_multiple_scans(jpeg.get()) ? 2 * picture.colors : 0;
    if (const auto fits = checkMemory(picture, bytesOfCoefficients); !fits)
        return fits.error();

    jpeg->out_color_space = picture.colors == 4 ? JCS_CMYK
        : picture.colors == 1                   ? JCS_GRAYSCALE
                                                : JCS_RGB;
    jpeg->scale_num = eighthsFor(*jpeg.get(), request.leastLongerSide);
    jpeg->scale_denom = 8;
    jpeg_calc_output_dimensions(jpeg.get());
    picture.pixels.create(int(jpeg->output_height), int(jpeg->output_width), picture.type());
    const bool isCut = hasFreeCores() && JpegParts::canCut(*jpeg.get());
    if (!isCut || !readParts(jpeg, picture.pixels, request.stop))
        readWhole(jpeg, picture.pixels, request.stop);
    if (request.stop.stop_requested())
        return cancelledFailure();
    if (picture.colors == 4
        && jpeg->saw_Adobe_marker) // the numbers tell the paper that remains, not the ink
        cv::bitwise_not(picture.pixels, picture.pixels);
    return picture;
}

template <class Content>
static Result<StoredPicture> decodeContent(const Content& content, const ReadRequest& request)
{
    JpegReader jpeg(request.stop);
    ++filesInWork;
    const auto isDone = qScopeGuard([] { --filesInWork; });
    try {
        jpeg.readHeader(content);
        return decodedJpeg(jpeg, request);
    } catch (const Stopped&) {
        return cancelledFailure();
    } catch (const JpegError& error) {
        return damagedFailure(error.text);
    }
}

Result<StoredPicture> decodeJpeg(const ReadRequest& request)
{
    if (request.needsPixels)
        return decodeJpegData(request.data().bytes, request);
    // The header may be long, but most of the file needn't be touched.
    const std::unique_ptr<FILE, int (*)(FILE*)> file(
        std::fopen(QFile::encodeName(request.path), "rb"), std::fclose);
    return file ? decodeContent(file.get(), request) : damagedFailure(qt_error_string());
}

Result<StoredPicture> decodeJpegData(const QByteArray& data, const ReadRequest& request)
{
    return decodeContent(data, request);
}
