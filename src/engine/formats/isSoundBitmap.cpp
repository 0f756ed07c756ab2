#include "formats/SplicedFile.h"

#include <QtEndian>

bool isSoundBitmap(QFile& file)
{
    const QByteArray head = file.peek(34);
    if (head.size() < 34 || qFromLittleEndian<quint32>(head.constData() + 14) < 40)
        return true; // an old one, which is never packed
    const int bits = qFromLittleEndian<quint16>(head.constData() + 28);
    const quint32 packing = qFromLittleEndian<quint32>(head.constData() + 30);
    return (packing != 1 || bits == 8) && (packing != 2 || bits == 4);
}
