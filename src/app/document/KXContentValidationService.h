#pragma once

#include "basics/KXGuard.h"
#include "time/KXDelayedCall.h"

#include <QSizeF>
#include <QUrl>

#include <vector>

// Whether a file holds a picture that can be edited. An object also tells the user of those that
// don't: together, when half a second has passed without another one.
class KXContentValidationService {
public:
    enum Reason { Valid, TooSmall, Unreadable };

    static bool isValidImageSize(QSizeF size); // 50 x 50 pixels are enough
    static bool isContentValidAtURL(const QUrl& url, Reason& reason); // any thread

    bool isContentValidAtURL(const QUrl& url); // the same, any thread

private:
    struct InvalidContent {
        QUrl url;
        Reason reason;
    };
    void tellOfInvalidContent();

    std::vector<InvalidContent> m_invalidContent;
    KXDelayedCall m_telling;
    KXGuard m_guard;
};
