#include "screens/profileFile.h"

#include <QFile>
#include <QFileInfo>

QByteArray readProfileFile(const QString& path)
{
    QFile file(path);
    const bool isLikely = QFileInfo(path).isFile() && file.size() <= largestProfile;
    return isLikely && file.open(QFile::ReadOnly) ? file.read(largestProfile) : QByteArray();
}
