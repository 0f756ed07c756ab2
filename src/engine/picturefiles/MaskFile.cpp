#include "picturefiles/MaskFile.h"

#include "basics/isSmallFile.h"
#include "resources/KXSLocalization.h"

#include <QFile>

Result<QByteArray> readMaskData(const QString& path)
{
    constexpr qint64 most = 1 << 30; // bytes; one of 100 megapixels has a fifth at most
    QFile file(path);
    if (file.exists() && !isSmallFile(path, most))
        return Failure{localized("The file is no mask.")};
    if (!file.open(QIODevice::ReadOnly))
        return Failure{file.errorString()};
    return file.readAll();
}

Result<MaskPixels> readMask(const QString& path)
{
    const Result<QByteArray> data = readMaskData(path);
    return data ? maskFromData(*data) : data.error();
}
