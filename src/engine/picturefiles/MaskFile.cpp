#include "picturefiles/MaskFile.h"

#include <QFile>

Result<MaskPixels> readMask(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return Failure{file.errorString()};
    return maskFromData(file.readAll());
}
