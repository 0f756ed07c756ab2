#include "picturefiles/StoredPicture.h"

#include "pictures/FreeMemory.h"
#include "resources/KXSLocalization.h"

#include <QFile>

FileData ReadRequest::data() const
{
    QFile file(path);
    constexpr qint64 header = 4096, columns = 4096;
    if (!file.open(QFile::ReadOnly | QFile::Unbuffered))
        return {};
    const qint64 size = needsPixels ? file.size() : std::min(file.size(), header);
    if (needsPixels && !FreeMemory::now().holds(double(size)))
        throw std::bad_alloc();
    FileData data{cv::Mat(int((size + columns - 1) / columns), int(columns), CV_8U), {}};
    char* const start = data.memory.ptr<char>();
    data.bytes = QByteArray::fromRawData(start, std::max(file.read(start, size), qint64(0)));
    return data;
}

int StoredPicture::type() const
{
    return CV_MAKETYPE(depth == 8 ? CV_8U : depth == 16 ? CV_16U : CV_32F, colors + hasAlpha);
}

Result<> checkMemory(const StoredPicture& picture, double bytesOfDecoder)
{
    const double bytes = picture.depth / 8., stored = CV_ELEM_SIZE(picture.type());
    if (picture.colors == 4) // inks are numbers of 16 bits before they become colors
        return checkMemory(picture.size, stored + std::max(bytesOfDecoder, (4 + 3) * 2.));
    const int colors = 3 + picture.hasAlpha; // also of a grey picture
    const double copied = picture.colors < 3 || picture.hasAlpha ? stored : 0;
    const double smallerForms = colors * std::max(bytes, 2.) / 3;
    return checkMemory(picture.size,
        std::max(stored + bytesOfDecoder, colors * bytes + std::max(copied, smallerForms)));
}

Result<> checkMemory(QSize size, double bytesOfPixel)
{
    if (size.isEmpty())
        return noPixelsFailure();
    if (FreeMemory::now().holds(bytesOfPixel * size.width() * size.height()))
        return {};
    return Failure{localized("There is not enough free memory for a picture of %1 × %2 pixels.")
                       .arg(size.width())
                       .arg(size.height())};
}

Failure noPixelsFailure() { return damagedFailure(localized("it holds no pixels")); }

Failure damagedFailure(const QString& reason)
{
    return {localized("The picture is damaged: %1").arg(reason)};
}
