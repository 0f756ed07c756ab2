#pragma once

#include "basics/Result.h"
#include "pictures/MaskPixels.h"

#include <QByteArray>

// Masks as 16-bit grey TIFF, in files of the history and on the clipboard. Any thread.
Result<QByteArray> maskData(const MaskPixels& pixels);
Result<MaskPixels> maskFromData(const QByteArray& data);

Result<QByteArray> readMaskData(const QString& path);
Result<MaskPixels> readMask(const QString& path);
