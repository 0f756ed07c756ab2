#include "picturefiles/PictureWriter.h"

#include <QFile>

Result<> writeData(const QByteArray& data, const QString& path)
{
    QFile file(path);
    const bool isWritten
        = file.open(QFile::WriteOnly) && file.write(data) == data.size() && file.flush();
    return isWritten ? Result<>() : Failure{qt_error_string()};
}
