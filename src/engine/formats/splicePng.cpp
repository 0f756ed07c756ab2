#include "formats/SplicedFile.h"

#include <QDataStream>

#include <zlib.h>

// A name that ends with zero, the kind of compression, and the compressed profile.
static QByteArray profileIn(const QByteArray& chunk)
{
    constexpr uLongf most = 16 << 20; // the profiles of printers have some megabytes
    const QByteArray compressed = chunk.mid(chunk.indexOf('\0') + 2);
    QByteArray profile(most, Qt::Uninitialized);
    uLongf size = most;
    const int error = uncompress(reinterpret_cast<Bytef*>(profile.data()), &size,
        reinterpret_cast<const Bytef*>(compressed.constData()), uLong(compressed.size()));
    return error == Z_OK ? profile.left(qsizetype(size)) : QByteArray();
}

// The profile stands in front of the pixels.
bool splicePng(SplicedFile& spliced)
{
    QFile& file = spliced.file;
    QDataStream stream(&file);
    qint64 kept = 0, place = 8;
    while (file.seek(place)) {
        quint32 length = 0;
        stream >> length;
        const QByteArray name = file.read(4);
        const qint64 end = place + 12 + length;
        if (name.size() < 4 || name == "IDAT")
            break;
        if (end > file.size())
            return false;
        if (name == "iCCP") {
            if (spliced.icc.isEmpty())
                spliced.icc = profileIn(file.read(length));
            spliced.addFromFile(kept, place);
            kept = end;
        }
        place = end;
    }
    if (kept > 0)
        spliced.addFromFile(kept, file.size());
    return true;
}
