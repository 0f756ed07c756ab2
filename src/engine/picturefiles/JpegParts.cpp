#include "picturefiles/JpegParts.h"

#include <numeric>

static constexpr int linesOfPart = 384;

static bool hasCodeForNothing(JHUFF_TBL* const* tables, int number)
{
    if (number >= NUM_HUFF_TBLS || !tables[number])
        return false;
    const JHUFF_TBL& table = *tables[number];
    const auto* end = table.huffval + std::accumulate(table.bits + 1, std::end(table.bits), 0);
    return std::find(table.huffval, end, 0) != end;
}

bool JpegParts::canCut(const jpeg_decompress_struct& jpeg)
{
    const bool isChain = !jpeg.progressive_mode && !jpeg.arith_code && jpeg.restart_interval == 0
        && jpeg.comps_in_scan == jpeg.num_components;
    const bool hasUnits
        = jpeg.num_components > 1 || (jpeg.max_h_samp_factor == 1 && jpeg.max_v_samp_factor == 1);
    const auto hasCodes = [&](const jpeg_component_info* component) {
        return hasCodeForNothing(jpeg.dc_huff_tbl_ptrs, component->dc_tbl_no)
            && hasCodeForNothing(jpeg.ac_huff_tbl_ptrs, component->ac_tbl_no);
    };
    return isChain && hasUnits && jpeg.image_height > 2 * linesOfPart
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
    , m_linesOfRow(8 * jpeg.max_v_samp_factor)
{
    const int columns = 8 * jpeg.max_h_samp_factor;
    m_unitsOfRow = (int(jpeg.image_width) + columns - 1) / columns;
    m_rowCount = (m_height + m_linesOfRow - 1) / m_linesOfRow;
    for (int i = 0; i < jpeg.comps_in_scan; ++i) {
        const jpeg_component_info& info = *jpeg.cur_comp_info[i];
        const int light = info.dc_tbl_no, detail = info.ac_tbl_no;
        const Block block{i,
            &m_lights.try_emplace(light, *jpeg.dc_huff_tbl_ptrs[light]).first->second,
            &m_details.try_emplace(detail, *jpeg.ac_huff_tbl_ptrs[detail]).first->second};
        m_blocks.insert(m_blocks.end(), info.h_samp_factor * info.v_samp_factor, block);
    }
    const auto* start = reinterpret_cast<const uchar*>(data.constData());
    m_header = data.left(jpeg.src->next_input_byte - start);
    m_placeOfHeight = placeOfHeight(jpeg, m_header);
    m_rows.push_back({JpegBitReader(jpeg.src->next_input_byte, start + data.size())});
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
    const size_t end = std::min(m_row + 1, m_rowCount);
    while (m_rows.size() <= end)
        readRow();
    const int firstLine = first * m_linesOfRow;
    return {
        .firstLine = firstLine,
        .lines = std::min(m_row * m_linesOfRow, m_height) - firstLine,
        .linesBefore = first > 0 ? 2 * m_linesOfRow : 0,
        .start = m_rows[std::max(first - 1, 0)],
        .end = m_rows[end].bits,
    };
}

QByteArray JpegParts::fileOf(const Part& part) const
{
    QByteArray file = m_header;
    const int lines = m_height - part.firstLine + part.linesBefore;
    file[m_placeOfHeight] = char(lines >> 8);
    file[m_placeOfHeight + 1] = char(lines);
    const uchar* start = part.start.bits.place().byte;
    if (part.firstLine > 0)
        start = leadTo(part.start, file);
    return file.append(reinterpret_cast<const char*>(start), part.end.end() - start);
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
