#pragma once

#include "pictures/ColorProfile.h"

#include <QSizeF>
#include <QVariantMap>

// One set of choices for an export.
struct KXExportSheetInfo {
    QString name{}; // proposed for the file, without extension
    QStringList originals{}; // the photographs of which the picture is made
    QVariantMap properties{}; // of the photograph, then with what was chosen for the file
    QSizeF size{}; // of the picture as it is seen, then of the one in the file

    QString uti{}; // type identifier; empty: that of the time before
    int depth = 16;
    int colorspace = 0; // as in ColorProfile::withCode
    ColorProfile::Ref profile{}; // instead of that, if there is one
    int sharpenLevel = 0; // 1 low, 2 medium, 3 high
    int resizeType = 0; // as in KXExportHelper
    QSizeF constrainingSize{};
};
