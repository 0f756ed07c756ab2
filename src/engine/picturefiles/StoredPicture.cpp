#include "picturefiles/StoredPicture.h"

#include "resources/KXSLocalization.h"

#include <QFile>

#include <unistd.h>

QByteArray ReadRequest::data() const
{
    QFile file(path);
    constexpr int header = 4096;
    return file.open(QFile::ReadOnly) ? file.read(needsPixels ? file.size() : header)
                                      : QByteArray();
}

int StoredPicture::type() const
{
    return CV_MAKETYPE(depth == 8 ? CV_8U : depth == 16 ? CV_16U : CV_32F, colors + hasAlpha);
}

Result<> checkMemory(QSize size, int bytesOfPixel)
{
    static const double memory = double(sysconf(_SC_PHYS_PAGES)) * double(sysconf(_SC_PAGESIZE));
    if (size.isEmpty())
        return noPixelsFailure();
    if (double(size.width()) * size.height() * bytesOfPixel > memory / 2)
        return Failure{localized("The picture is too large for this computer: %1 × %2 pixels")
                           .arg(size.width())
                           .arg(size.height())};
    return {};
}

Failure noPixelsFailure() { return damagedFailure(localized("it holds no pixels")); }

Failure damagedFailure(const QString& reason)
{
    return {localized("The picture is damaged: %1").arg(reason)};
}
