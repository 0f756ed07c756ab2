#include "pictures/MaskPixels.h"

#include <opencv2/imgproc.hpp>
#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>

#include <array>
#include <atomic>
#include <cstring>
#include <mutex>

static constexpr int blockLevels = 8; // how often a block can be halved
static constexpr int blockSide = 1 << blockLevels;

static quint64 nextRevision()
{
    static std::atomic<quint64> last = 0;
    return ++last;
}

static cv::Rect inside(QRect rect, QPoint origin)
{
    return {rect.x() - origin.x(), rect.y() - origin.y(), rect.width(), rect.height()};
}

static bool isUniform(const cv::Mat& pixels) // continuous
{
    const auto* first = pixels.ptr<quint16>();
    return std::memcmp(first, first + 1, (pixels.total() - 1) * sizeof *first) == 0;
}

// A square of the mask, smaller at the right and bottom edge. Immutable.
class MaskPixels::Block {
public:
    explicit Block(quint16 value)
        : m_value(value)
    {
    }
    explicit Block(const cv::Mat& pixels)
        : m_value(pixels.at<quint16>(0, 0))
    {
        if (!isUniform(pixels))
            m_levels[0] = pixels;
    }

    bool isOneValue() const { return m_levels[0].empty(); }
    bool holds(const cv::Mat& pixels) const
    {
        const size_t bytes = pixels.total() * pixels.elemSize();
        return isOneValue() ? pixels.at<quint16>(0, 0) == m_value && isUniform(pixels)
                            : std::memcmp(pixels.data, m_levels[0].data, bytes) == 0;
    }
    quint16 value() const { return m_value; }

    // Each pixel the mean of a square of 2^level pixels.
    const cv::Mat& reduced(int level) const
    {
        if (level > 0)
            std::call_once(m_reduction, [this] { reduce(); });
        return m_levels[level];
    }

private:
    void reduce() const
    {
        for (int level = 1; level <= blockLevels; ++level) {
            cv::Mat even = m_levels[level - 1];
            if (even.cols % 2 || even.rows % 2)
                cv::copyMakeBorder(
                    even, even, 0, even.rows % 2, 0, even.cols % 2, cv::BORDER_REPLICATE);
            cv::resize(even, m_levels[level], even.size() / 2, 0, 0, cv::INTER_AREA);
        }
    }

    quint16 m_value; // of all pixels where there is no picture
    mutable std::array<cv::Mat, blockLevels + 1> m_levels;
    mutable std::once_flag m_reduction;
};

MaskPixels::MaskPixels(QSize size, double value)
    : m_size(size)
    , m_revision(nextRevision())
{
    m_blocks.assign(columns() * reducedSize(blockLevels).height(),
        std::make_shared<const Block>(cv::saturate_cast<quint16>(value * 65535)));
}

MaskPixels MaskPixels::fromPlane(const cv::Mat& plane)
{
    MaskPixels pixels(QSize(plane.cols, plane.rows), 0);
    cv::Mat values = plane;
    if (plane.depth() == CV_32F)
        plane.convertTo(values, CV_16U, 65535);
    pixels.write({}, values);
    return pixels;
}

QSize MaskPixels::reducedSize(int level) const
{
    const int roundUp = (1 << level) - 1;
    return {(m_size.width() + roundUp) >> level, (m_size.height() + roundUp) >> level};
}

int MaskPixels::columns() const { return reducedSize(blockLevels).width(); }

bool MaskPixels::isFilledWith(quint16 value) const
{
    return std::all_of(m_blocks.begin(), m_blocks.end(),
        [=](const auto& block) { return block->isOneValue() && block->value() == value; });
}

MaskPixels MaskPixels::scaledTo(QSize size) const
{
    if (size == m_size)
        return *this;
    cv::Mat scaled;
    cv::resize(plane(), scaled, {size.width(), size.height()}, 0, 0, cv::INTER_AREA);
    return fromPlane(scaled);
}

MaskPixels MaskPixels::inverted() const
{
    MaskPixels pixels = *this;
    if (exist())
        pixels.change(rect(), [](QPoint, cv::Mat& part) { cv::bitwise_not(part, part); });
    return pixels;
}

cv::Mat MaskPixels::read(QRect rect) const { return readReduced(rect, 0); }

cv::Mat MaskPixels::readReduced(QRect wanted, int level) const
{
    const QRect rect = wanted & QRect(QPoint(), reducedSize(level));
    cv::Mat values(rect.height(), rect.width(), CV_16UC1);

    const int shift = blockLevels - level;
    for (int row = rect.top() >> shift; row <= rect.bottom() >> shift; ++row)
        for (int column = rect.left() >> shift; column <= rect.right() >> shift; ++column) {
            const QRect square(column << shift, row << shift, 1 << shift, 1 << shift);
            const QRect part = square & rect;
            cv::Mat target = values(inside(part, rect.topLeft()));
            const Block& block = *m_blocks[row * columns() + column];
            if (block.isOneValue())
                target.setTo(block.value());
            else
                block.reduced(level)(inside(part, square.topLeft())).copyTo(target);
        }

    if (rect != wanted)
        cv::copyMakeBorder(values, values, rect.top() - wanted.top(),
            wanted.bottom() - rect.bottom(), rect.left() - wanted.left(),
            wanted.right() - rect.right(), cv::BORDER_REPLICATE);
    return values;
}

void MaskPixels::write(QPoint origin, const cv::Mat& values)
{
    change({origin, QSize(values.cols, values.rows)}, [&](QPoint place, cv::Mat& part) {
        values(inside({place, QSize(part.cols, part.rows)}, origin)).copyTo(part);
    });
}

void MaskPixels::change(QRect rect, const std::function<void(QPoint, cv::Mat&)>& work)
{
    const int left = rect.left() >> blockLevels, top = rect.top() >> blockLevels;
    const int across = (rect.right() >> blockLevels) - left + 1;
    const int down = (rect.bottom() >> blockLevels) - top + 1;
    const auto changeBlock = [&](int index) {
        const int column = left + index % across, row = top + index / across;
        const QRect square
            = QRect(QPoint(column, row) * blockSide, QSize(blockSide, blockSide)) & this->rect();
        const QRect part = square & rect;
        cv::Mat pixels = read(square);
        cv::Mat changed = pixels(inside(part, square.topLeft()));
        work(part.topLeft(), changed);
        std::shared_ptr<const Block>& block = m_blocks[row * columns() + column];
        if (!block->holds(pixels)) // else it stays shared
            block = std::make_shared<const Block>(pixels);
    };
    // While this thread waits for others, it takes no work that may need a lock of the caller.
    tbb::this_task_arena::isolate([&] { tbb::parallel_for(0, across * down, changeBlock); });
    m_revision = nextRevision();
}
