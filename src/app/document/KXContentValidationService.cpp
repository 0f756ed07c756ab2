#include "document/KXContentValidationService.h"

bool KXContentValidationService::isValidImageSize(QSizeF size)
{
    constexpr int least = 50;
    return size.width() >= least && size.height() >= least;
}
