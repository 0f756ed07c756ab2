#pragma once

#include "picturefiles/JpegBits.h"
#include "picturefiles/libjpeg.h"

#include <array>
#include <vector>

// Codes stand for symbols, short ones for the frequent. The lowest four bits of a symbol tell how
// many bits of a number follow its code.
struct JpegCode {
    quint32 bits = 0;
    int length = 0; // 0: the file has none for this symbol
};
using JpegCodes = std::array<JpegCode, 256>;

// The mean light of a block, told by its difference from that of the block before.
class JpegLights {
public:
    explicit JpegLights(const JHUFF_TBL& table);
    bool read(JpegBitReader& bits, int& light) const; // false: the file is damaged
    int write(JpegBitWriter& bits, int difference) const; // as much of it as has a code

private:
    struct Number {
        quint8 codeLength = 0, length = 0;
    };
    JpegCodes m_codes;
    std::vector<Number> m_numbers; // by the next 16 bits
};

// All else of a block, which can only be read over: in steps of several numbers, since files have
// millions of them.
class JpegDetails {
public:
    explicit JpegDetails(const JHUFF_TBL& table);
    bool skip(JpegBitReader& bits) const; // false: the file is damaged
    // None, or some that nobody will see, so that the last byte has this many bits.
    void writeNone(JpegBitWriter& bits) const { bits.write(m_codes[0].bits, m_codes[0].length); }
    void fill(JpegBitWriter& bits, int bitsOfLastByte) const;

private:
    struct Step {
        quint8 bits = 0;
        quint8 places = 0; // in the block, of 64; it ends with a step of 64 and more
    };
    struct Steps {
        Step one, all; // as many as the bits hold in full
    };
    Step allOf(quint16 bits) const;

    JpegCodes m_codes;
    std::vector<Steps> m_steps; // by the next 16 bits
};
