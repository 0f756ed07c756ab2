#include "formats/SplicedFile.h"

#include <QtEndian>

#include <cmath>

// A packed byte stands for at most 128 pixels that are alike.
static bool hasRoomFor(double width, double height, const QFile& file)
{
    return width * std::abs(height) <= 128. * double(file.size());
}

bool isSoundBitmap(QFile& file)
{
    const QByteArray head = file.peek(34);
    const char* const bytes = head.constData();
    if (head.size() < 34)
        return true; // the library tells what is wrong
    if (qFromLittleEndian<quint32>(bytes + 14) == 12) // an old one, which is never packed
        return hasRoomFor(
            qFromLittleEndian<quint16>(bytes + 18), qFromLittleEndian<quint16>(bytes + 20), file);
    const int bits = qFromLittleEndian<quint16>(bytes + 28);
    const quint32 packing = qFromLittleEndian<quint32>(bytes + 30);
    return (packing != 1 || bits == 8) && (packing != 2 || bits == 4)
        && hasRoomFor(
            qFromLittleEndian<qint32>(bytes + 18), qFromLittleEndian<qint32>(bytes + 22), file);
}
