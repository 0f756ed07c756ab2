#pragma once

#include <QByteArray>
#include <QtEndian>

// The pixels of a JPEG file as bits. A zero follows each byte of ones there, so that none of them
// looks like a marker.
class JpegBitReader {
public:
    JpegBitReader() = default; // of nothing
    JpegBitReader(const uchar* start, const uchar* end)
        : m_next(start)
        , m_end(end)
    {
    }

    quint32 next32() // the first one highest; zeros behind the end
    {
        if (m_count < 32)
            fill();
        return quint32(m_bits >> 32);
    }
    void skip(int count) // at most 32 that were seen
    {
        m_bits <<= count;
        m_count -= count;
    }

    bool isBehindEnd() const { return m_missing > m_count; }
    const uchar* end() const { return m_next; } // of all that was read, and up to 8 bytes more

    // The byte that has the next bit, behind others of it that were read.
    struct Place {
        const uchar* byte = nullptr;
        int bitsBefore = 0;
    };
    Place place() const
    {
        const int waiting = m_count - m_missing;
        const uchar* byte = m_next;
        for (int count = waiting; count > 0; count -= 8)
            byte -= byte[-1] == 0 && byte[-2] == 0xff ? 2 : 1;
        return {byte, -waiting & 7};
    }

private:
    void fill()
    {
        if (m_end - m_next >= 4) {
            const auto four = qFromBigEndian<quint32>(m_next);
            const bool hasByteOfOnes = (~four - 0x01010101) & four & 0x80808080;
            if (!hasByteOfOnes) {
                m_bits |= quint64(four) << (32 - m_count);
                m_count += 32;
                m_next += 4;
                return;
            }
        }
        while (m_count <= 56)
            addByte();
    }

    void addByte()
    {
        const bool isOfOnes = m_next < m_end && *m_next == 0xff;
        if (m_next == m_end || (isOfOnes && (m_next + 1 == m_end || m_next[1] != 0)))
            m_missing += 8;
        else {
            m_bits |= quint64(*m_next) << (56 - m_count);
            m_next += isOfOnes ? 2 : 1;
        }
        m_count += 8;
    }

    const uchar* m_next = nullptr;
    const uchar* m_end = nullptr;
    quint64 m_bits = 0;
    int m_count = 0; // of the bits that wait
    int m_missing = 0; // of bits that the file doesn't have
};

class JpegBitWriter {
public:
    explicit JpegBitWriter(QByteArray& data)
        : m_data(data)
    {
    }

    void write(quint32 bits, int count) // the lowest ones, at most 32
    {
        m_bits = m_bits << count | bits;
        m_count += count;
        while (m_count >= 8) {
            m_count -= 8;
            const char byte = char(m_bits >> m_count);
            m_data.append(byte);
            if (byte == '\xff')
                m_data.append('\0');
        }
    }
    int bitsOfLastByte() const { return m_count; } // that isn't full yet

private:
    QByteArray& m_data;
    quint64 m_bits = 0;
    int m_count = 0;
};
