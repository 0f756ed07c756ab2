#pragma once

#include "basics/KXGuard.h"
#include "notifications/Notice.h"
#include "pictures/KXImage.h"

#include <QCache>
#include <QSet>
#include <QUrl>

// A small picture is there; the object is the store.
inline constexpr Notice<QUrl> KXBatchImageThumbReady{"KXBatchImageThumbReady"};

// Small upright pictures for the cells of a batch. What was asked for last comes first, because
// that is what shows. Main thread only.
class KXThumbBatchPreview {
public:
    // Nothing while it is being made; a null picture for a file that has none.
    std::optional<KXImage::Ref> imageForURL(const QUrl& url);
    void removeURLs(const QList<QUrl>& urls); // nobody waits for them any more
    void setGenerateThumbSuspended(bool isSuspended);

private:
    void startNext();

    QCache<QUrl, KXImage::Ref> m_images{256 << 20}; // bytes
    QList<QUrl> m_wanted; // the latest at the end
    QSet<QUrl> m_running;
    bool m_isSuspended = false;
    KXGuard m_guard;
};
