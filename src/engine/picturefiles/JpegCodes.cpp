#include "picturefiles/JpegCodes.h"

#include <bit>

static JpegCodes codesOf(const JHUFF_TBL& table)
{
    JpegCodes codes;
    const UINT8* symbol = table.huffval;
    quint32 bits = 0;
    for (int length = 1; length <= 16; ++length, bits *= 2)
        for (int i = 0; i < table.bits[length] && bits < 1u << length; ++i)
            codes[*symbol++] = {bits++, length};
    return codes;
}

// Calls with all that 16 bits can be when they begin with the code.
template <class Use> static void forEachContinuation(const JpegCode& code, Use use)
{
    const int others = 16 - code.length;
    if (code.length > 0)
        for (quint32 i = 0; i < 1u << others; ++i)
            use((code.bits << others) + i);
}

JpegLights::JpegLights(const JHUFF_TBL& table)
    : m_codes(codesOf(table))
    , m_numbers(1 << 16)
{
    for (int length = 0; length < 16; ++length)
        forEachContinuation(m_codes[length], [&](quint32 bits) {
            m_numbers[bits] = {quint8(m_codes[length].length), quint8(length)};
        });
}

static constexpr int greatestLight = 0x7fff; // far more than any picture holds

bool JpegLights::read(JpegBitReader& bits, int& light) const
{
    const quint32 next = bits.next32();
    const Number number = m_numbers[next >> 16];
    if (number.length > 0) {
        const int value = int(next << number.codeLength >> (32 - number.length));
        const bool isPositive = value >> (number.length - 1);
        light += isPositive ? value : value - (1 << number.length) + 1;
    }
    bits.skip(number.codeLength + number.length);
    return number.codeLength > 0 && std::abs(light) <= greatestLight;
}

int JpegLights::write(JpegBitWriter& bits, int difference) const
{
    int length = std::bit_width(unsigned(std::abs(difference)));
    while (length > 0 && m_codes[length].length == 0)
        --length;
    const int greatest = (1 << length) - 1;
    const int written = std::clamp(difference, -greatest, greatest);
    bits.write(m_codes[length].bits, m_codes[length].length);
    bits.write(written < 0 ? written + greatest : written, length);
    return written;
}

JpegDetails::JpegDetails(const JHUFF_TBL& table)
    : m_codes(codesOf(table))
    , m_steps(1 << 16)
{
    for (int symbol = 0; symbol < 256; ++symbol) {
        const int length = symbol % 16, zeros = symbol / 16;
        const bool isEnd = length == 0 && zeros < 15;
        const Step step{quint8(m_codes[symbol].length + length), quint8(isEnd ? 64 : zeros + 1)};
        forEachContinuation(m_codes[symbol], [&](quint32 bits) { m_steps[bits].one = step; });
    }
    for (quint32 bits = 0; bits < m_steps.size(); ++bits)
        m_steps[bits].all = allOf(quint16(bits));
}

JpegDetails::Step JpegDetails::allOf(quint16 bits) const
{
    Step all = m_steps[bits].one;
    while (all.places < 64 && all.bits < 16) {
        const Step next = m_steps[quint16(bits << all.bits)].one;
        const bool isWhole = next.bits > 0 && all.bits + next.bits <= 16;
        if (!isWhole || (next.places < 64 && all.places + next.places >= 64))
            break;
        all = {quint8(all.bits + next.bits), quint8(all.places + next.places)};
    }
    return all;
}

bool JpegDetails::skip(JpegBitReader& bits) const
{
    for (int place = 1; place < 64;) {
        const Steps& steps = m_steps[bits.next32() >> 16];
        const bool isWithinBlock = place + steps.all.places % 64 < 64; // a full one has no end mark
        const Step step = isWithinBlock ? steps.all : steps.one;
        if (step.bits == 0)
            return false;
        bits.skip(step.bits);
        place += step.places;
    }
    return true;
}

void JpegDetails::fill(JpegBitWriter& bits, int bitsOfLastByte) const
{
    for (int symbol = 1; symbol < 128; ++symbol) {
        const JpegCode& code = m_codes[symbol];
        const int length = symbol % 16;
        if (code.length == 0 || length == 0 || (code.length + length) % 2 == 0)
            continue;
        while ((bits.bitsOfLastByte() + m_codes[0].length) % 8 != bitsOfLastByte) {
            bits.write(code.bits, code.length);
            bits.write(0, length);
        }
        return writeNone(bits);
    }
    throw JpegError{"no code of this length"};
}
