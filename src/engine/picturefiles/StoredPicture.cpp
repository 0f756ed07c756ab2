#include "picturefiles/StoredPicture.h"

#include "pictures/FreeMemory.h"
#include "resources/KXSLocalization.h"

#include <QFile>

QByteArray ReadRequest::data() const
{
    QFile file(path);
    constexpr int header = 4096;
    if (needsPixels && !FreeMemory::now().holds(double(file.size())))
        throw std::bad_alloc();
    return file.open(QFile::ReadOnly) ? file.read(needsPixels ? file.size() : header)
                                      : QByteArray();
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
