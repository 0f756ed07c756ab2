#include "picturefiles/MaskFile.h"

#include "files/replacing.h"

#include <QSaveFile>

Result<> writeMask(const MaskPixels& pixels, const QString& path)
{
    QSaveFile file(path);
    const Result<QByteArray> data = maskData(pixels);
    if (!data)
        return data.error();
    if (!file.open(QIODevice::WriteOnly) || file.write(*data) != data->size() || !file.flush()
        || !file.commit())
        return savingFailure(path, qt_error_string());
    return {};
}

Result<MaskPixels> readMask(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return Failure{file.errorString()};
    return maskFromData(file.readAll());
}
