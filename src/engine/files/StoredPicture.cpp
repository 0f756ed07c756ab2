/*
 * Holds what the decoders share: loading a file, refusing pictures that are too large, and wording
 * damage.
 */
#include "files/StoredPicture.h"

#include "resources/KXSLocalization.h"

#include <QFile>

#include <unistd.h>

// A file that can't be opened gives empty data, like an empty file; the decoder then has to fail.
QByteArray ReadRequest::data() const
{
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

Result<> checkMemory(qint64 width, qint64 height, int bytesOfPixel)
{
    // Asked once and kept. Doubles keep the product of large sides from overflowing; with 16 GB of
    // memory a picture may take 8 GB.
    static const double memory = double(sysconf(_SC_PHYS_PAGES)) * double(sysconf(_SC_PAGESIZE));
    if (width <= 0 || height <= 0)
        return damagedFailure(localized("it holds no pixels"));
    if (double(width) * double(height) * bytesOfPixel > memory / 2)
        return Failure{localized("The picture is too large for this computer: %1 × %2 pixels")
                           .arg(width)
                           .arg(height)};
    return {};
}

Failure damagedFailure(const QString& reason)
{
    return {localized("The picture is damaged: %1").arg(reason)};
}
