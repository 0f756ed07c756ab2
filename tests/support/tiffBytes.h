#pragma once

#include <QByteArray>
#include <QDataStream>
#include <QIODevice>

#include <map>
#include <vector>

// Small files of TIFF entries, as cameras write them: photographs and color profiles.

struct TiffEntry {
    enum Kind { Byte = 1, Text = 2, Word = 3, Number = 4, Fraction = 5, Signed = 10, Float = 11 };

    Kind kind = Word;
    std::vector<double> values;

    QByteArray bytes() const
    {
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        stream.setByteOrder(QDataStream::LittleEndian);
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        for (const double value : values) {
            if (kind == Byte || kind == Text)
                stream << quint8(value);
            else if (kind == Word)
                stream << quint16(value);
            else if (kind == Number)
                stream << quint32(value);
            else if (kind == Float)
                stream << float(value);
            else
                stream << qint32(std::lround(value * 10000)) << qint32(10000);
        }
        return bytes;
    }
};

using TiffEntries = std::map<quint16, TiffEntry>;

inline TiffEntry tiffText(const QByteArray& text)
{
    return {TiffEntry::Text, std::vector<double>(text.begin(), text.end() + 1)};
}

// The pixels, if any, are one strip.
inline QByteArray tiffBytes(TiffEntries entries, const QByteArray& pixels = {}, quint16 magic = 42)
{
    if (!pixels.isEmpty()) {
        entries[273] = {TiffEntry::Number, {8}};
        entries[279] = {TiffEntry::Number, {double(pixels.size())}};
    }
    QByteArray file;
    QDataStream stream(&file, QIODevice::WriteOnly);
    stream.setByteOrder(QDataStream::LittleEndian);
    const quint32 directory = 8 + pixels.size();
    stream << quint16(0x4949) << magic << directory;
    stream.writeRawData(pixels.constData(), pixels.size());

    QByteArray beyond; // what doesn't fit into its entry
    const quint32 beyondAt = directory + 2 + 12 * quint32(entries.size()) + 4;
    stream << quint16(entries.size());
    for (const auto& [tag, entry] : entries) {
        QByteArray bytes = entry.bytes();
        stream << tag << quint16(entry.kind) << quint32(entry.values.size());
        if (bytes.size() > 4) {
            stream << beyondAt + quint32(beyond.size());
            beyond += bytes;
        } else {
            stream.writeRawData(bytes.leftJustified(4, '\0').constData(), 4);
        }
    }
    stream << quint32(0);
    return file + beyond;
}
