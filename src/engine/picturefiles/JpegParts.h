#pragma once

#include "picturefiles/JpegCodes.h"

#include <map>

// Cuts a JPEG file into files of some rows each, which can be decoded side by side. Many files have
// marks between their pixels, where decoding starts anew. In the others the pixels are one long
// chain, in which a row is only found by reading all before it; but that takes a third of the time
// of decoding them.
class JpegParts {
public:
    // The header has just been read from this data, which stays as long as the parts.
    JpegParts(const jpeg_decompress_struct& jpeg, const QByteArray& data);
    static bool canCut(const jpeg_decompress_struct& jpeg); // and whether that's worth it

    struct Part;
    bool isAtEnd() const { return m_row == m_rowCount; }
    // Both throw a JpegError where the file has to be read as a whole, since it is damaged or has
    // codes for too little.
    Part next();
    QByteArray fileOf(const Part& part) const; // any thread

private:
    using Lights = std::array<int, MAX_COMPS_IN_SCAN>;
    struct Row {
        JpegBitReader bits;
        Lights lights{}; // of the last blocks before it
    };
    struct Block {
        int color = 0;
        const JpegLights* lights = nullptr;
        const JpegDetails* details = nullptr;
    };

    void readCodes(const jpeg_decompress_struct& jpeg);
    void findRow();
    void readRow();
    const uchar* leadTo(const Row& row, QByteArray& file) const;

    std::map<int, JpegLights> m_lights; // by the numbers of their tables
    std::map<int, JpegDetails> m_details;
    std::vector<Block> m_blocks; // of each unit
    QByteArray m_header;
    qsizetype m_placeOfHeight = 0; // in the header
    int m_height = 0, m_linesOfRow = 0;
    int m_unitsOfRow = 0;
    int m_rowsReachingIn = 0; // at each end of a part, where its colors have fewer lines
    int m_marksOfRow = 0; // each row ends with one then, and may be several rows of units
    const uchar* m_end = nullptr;
    int m_row = 0, m_rowCount = 0;
    std::vector<Row> m_rows; // that were found
};

struct JpegParts::Part {
    int firstLine = 0, lines = 0; // of the picture
    int linesBefore = 0; // that its file has in addition
    Row start;
    JpegBitReader end;
};
