#include "merging/keptLight.h"

#include "files/PictureFile.h"
#include "files/PictureWriter.h"

#include <QFile>

#include <cstdio>

bool keepMergedLight(const cv::Mat& light, const QString& path)
{
    WrittenPicture picture;
    picture.pixels = light;
    const QString part = path + ".part";
    if (writeTiff(picture, part)
        && std::rename(QFile::encodeName(part), QFile::encodeName(path)) == 0)
        return true;
    QFile::remove(part);
    return false;
}

cv::Mat keptMergedLight(const QString& path)
{
    if (!QFile::exists(path))
        return {};
    const auto file = readPictureFile(path);
    return file && file->pixels.type() == CV_32FC3 ? file->pixels : cv::Mat();
}
