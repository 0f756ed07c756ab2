#include "picturefiles/JpegParts.h"

#include <numeric>

static constexpr int linesOfPart = 256;

static bool hasCodeForNothing(JHUFF_TBL* const* tables, int number)
{
    if (number >= NUM_HUFF_TBLS || !tables[number])
        return false;
    const JHUFF_TBL& table = *tables[number];
    const auto* end = table.huffval + std::accumulate(table.bits + 1, std::end(table.bits), 0);
    return std::find(table.huffval, end, 0) != end;
}

// Units are the smallest pieces of a picture that have all its colors.
static int unitsOfRow(const jpeg_decompress_struct& jpeg)
{
    const int columns = 8 * jpeg.max_h_samp_factor;
    return (int(jpeg.image_width) + columns - 1) / columns;
}

// Of as many rows of units as lie between marks that begin a row, or of one without marks.
static int linesOfRow(const jpeg_decompress_struct& jpeg)
{
    const int units = int(jpeg.restart_interval);
    const int rows = units > 0 ? units / std::gcd(units, unitsOfRow(jpeg)) : 1;
    return rows * 8 * jpeg.max_v_samp_factor;
}

bool JpegParts::canCut(const jpeg_decompress_struct& jpeg)
{
    const bool hasOnePass
        = !jpeg.progressive_mode && !jpeg.arith_code && jpeg.comps_in_scan == jpeg.num_components;
    const bool hasUnits
        = jpeg.num_components > 1 || (jpeg.max_h_samp_factor == 1 && jpeg.max_v_samp_factor == 1);
    const auto hasCodes = [&](const jpeg_component_info* component) {
        return hasCodeForNothing(jpeg.dc_huff_tbl_ptrs, component->dc_tbl_no)
            && hasCodeForNothing(jpeg.ac_huff_tbl_ptrs, component->ac_tbl_no);
    };
    return hasOnePass && hasUnits && jpeg.image_height > 2 * linesOfPart
        && linesOfRow(jpeg) <= linesOfPart
        && std::all_of(jpeg.cur_comp_info, jpeg.cur_comp_info + jpeg.comps_in_scan, hasCodes);
}

static qsizetype placeOfHeight(const jpeg_decompress_struct& jpeg, const QByteArray& header)
{
    const int height = int(jpeg.image_height), width = int(jpeg.image_width);
    const int colors = jpeg.num_components;
    const char frame[] = {0, char(8 + 3 * colors), 8, char(height >> 8), char(height),
        char(width >> 8), char(width), char(colors)};
    return header.lastIndexOf(QByteArray(frame, sizeof frame)) + 3;
}

JpegParts::JpegParts(const jpeg_decompress_struct& jpeg, const QByteArray& data)
    : m_height(int(jpeg.image_height))
    , m_linesOfRow(linesOfRow(jpeg))
    , m_unitsOfRow(unitsOfRow(jpeg))
    , m_rowsReachingIn(jpeg.max_v_samp_factor > 1 ? 1 : 0)
    , m_end(reinterpret_cast<const uchar*>(data.constEnd()))
    , m_rowCount((m_height + m_linesOfRow - 1) / m_linesOfRow)
{
    if (const int units = int(jpeg.restart_interval); units > 0)
        m_marksOfRow = m_unitsOfRow / std::gcd(units, m_unitsOfRow);
    else
        readCodes(jpeg);
    const uchar* start = jpeg.src->next_input_byte;
    m_header = data.chopped(m_end - start);
    m_placeOfHeight = placeOfHeight(jpeg, m_header);
    m_rows.push_back({JpegBitReader(start, m_end)});
}

void JpegParts::readCodes(const jpeg_decompress_struct& jpeg)
{
    for (int i = 0; i < jpeg.comps_in_scan; ++i) {
        const jpeg_component_info& info = *jpeg.cur_comp_info[i];
        const int light = info.dc_tbl_no, detail = info.ac_tbl_no;
        const Block block{i,
            &m_lights.try_emplace(light, *jpeg.dc_huff_tbl_ptrs[light]).first->second,
            &m_details.try_emplace(detail, *jpeg.ac_huff_tbl_ptrs[detail]).first->second};
        m_blocks.insert(m_blocks.end(), info.h_samp_factor * info.v_samp_factor, block);
    }
}

template <class Byte> static Byte* nextMarker(Byte* place, Byte* end)
{
    return std::adjacent_find(place, end,
        [](uchar ones, uchar next) { return ones == 0xff && next != 0 && next != 0xff; });
}

// Marks count from 0 to 7, over and over.
static uchar markOf(int number) { return uchar(JPEG_RST0 + number % 8); }

void JpegParts::findRow()
{
    const uchar* place = m_rows.back().bits.end();
    const int marksBefore = int(m_rows.size() - 1) * m_marksOfRow;
    const bool isLast = int(m_rows.size()) == m_rowCount;
    for (int i = 0; i < m_marksOfRow; ++i) {
        place = nextMarker(place, m_end);
        if (place == m_end || place[1] != markOf(marksBefore + i)) {
            if (isLast)
                break;
            throw JpegError{"another mark than expected"};
        }
        place += 2;
    }
    m_rows.push_back({JpegBitReader(place, m_end)});
}

void JpegParts::readRow()
{
    Row row = m_rows.back();
    for (int unit = 0; unit < m_unitsOfRow; ++unit)
        for (const Block& block : m_blocks)
            if (!block.lights->read(row.bits, row.lights[block.color])
                || !block.details->skip(row.bits))
                throw JpegError{"unknown code"};
    if (row.bits.isBehindEnd())
        throw JpegError{"end within the pixels"};
    m_rows.push_back(row);
}

JpegParts::Part JpegParts::next()
{
    const int first = m_row;
    m_row = std::min(first + linesOfPart / m_linesOfRow, m_rowCount);
    const size_t end = std::min(m_row + m_rowsReachingIn, m_rowCount);
    while (m_rows.size() <= end)
        m_marksOfRow > 0 ? findRow() : readRow();
    const int firstLine = first * m_linesOfRow;
    const int rowsBefore = first == 0 ? 0 : m_rowsReachingIn + (m_marksOfRow > 0 ? 0 : 1);
    return {
        .firstLine = firstLine,
        .lines = std::min(m_row * m_linesOfRow, m_height) - firstLine,
        .linesBefore = rowsBefore * m_linesOfRow,
        .start = m_rows[std::max(first - m_rowsReachingIn, 0)],
        .end = m_rows[end].bits,
    };
}

// As a decoder expects it of the marks in each file.
static void countFromZero(uchar* mark, uchar* end)
{
    for (int number = 0; (mark = nextMarker(mark, end)) != end; mark += 2)
        mark[1] = markOf(number++);
}

QByteArray JpegParts::fileOf(const Part& part) const
{
    QByteArray file = m_header;
    const int lines = m_height - part.firstLine + part.linesBefore;
    file[m_placeOfHeight] = char(lines >> 8);
    file[m_placeOfHeight + 1] = char(lines);
    const uchar* start = part.start.bits.place().byte;
    if (part.firstLine > 0 && m_marksOfRow == 0)
        start = leadTo(part.start, file);
    const qsizetype pixels = file.size();
    file.append(reinterpret_cast<const char*>(start), part.end.end() - start);
    if (m_marksOfRow > 0) {
        auto* bytes = reinterpret_cast<uchar*>(file.data());
        countFromZero(bytes + pixels, bytes + file.size());
    }
    return file;
}

// Each light is told by its difference from the one before, and a file begins with none. So a part
// has another row at its top, of plain blocks that lead to the lights before its own. Gives the
// first byte of the row that can follow as it is.
const uchar* JpegParts::leadTo(const Row& row, QByteArray& file) const
{
    const auto [byte, bitsBefore] = row.bits.place();
    JpegBitWriter bits(file);
    Lights reached{};
    for (int unit = 0; unit < m_unitsOfRow; ++unit)
        for (const Block& block : m_blocks) {
            int& light = reached[block.color];
            light += block.lights->write(bits, row.lights[block.color] - light);
            if (unit == m_unitsOfRow - 1 && &block == &m_blocks.back())
                block.details->fill(bits, bitsBefore);
            else
                block.details->writeNone(bits);
        }
    if (reached != row.lights)
        throw JpegError{"no codes for such differences"};
    if (bitsBefore == 0)
        return byte;
    bits.write(*byte & (0xff >> bitsBefore), 8 - bitsBefore);
    return byte + (*byte == 0xff ? 2 : 1);
}
