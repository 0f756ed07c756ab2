#pragma once

#include <QSizeF>

// Whether a picture can be edited.
class KXContentValidationService {
public:
    static bool isValidImageSize(QSizeF size); // 50 x 50 pixels are enough
};
