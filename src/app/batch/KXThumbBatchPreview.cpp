#include "batch/KXThumbBatchPreview.h"

#include "notifications/KXNotification.h"
#include "picturefiles/KXImageUtils.h"
#include "time/threads.h"

static constexpr int longerSide = 300; // enough for a cell, also on a fine screen
static constexpr int mostAtOnce = 4;

std::optional<KXImage::Ref> KXThumbBatchPreview::imageForURL(const QUrl& url)
{
    if (const KXImage::Ref* known = m_images.object(url))
        return *known;
    m_wanted.removeOne(url);
    if (!m_running.contains(url))
        m_wanted << url;
    startNext();
    return {};
}

void KXThumbBatchPreview::removeURLs(const QList<QUrl>& urls)
{
    for (const QUrl& url : urls)
        m_wanted.removeOne(url);
}

void KXThumbBatchPreview::setGenerateThumbSuspended(bool isSuspended)
{
    m_isSuspended = isSuspended;
    startNext();
}

void KXThumbBatchPreview::startNext()
{
    while (!m_isSuspended && !m_wanted.isEmpty() && m_running.size() < mostAtOnce) {
        const QUrl url = m_wanted.takeLast();
        m_running.insert(url);
        performBackgroundBlock(
            [=] { return KXImageUtils::thumbCGImageWithPath(url.toLocalFile(), longerSide); },
            m_guard([=, this](const KXImage::Ref& image) {
                m_running.remove(url);
                const size_t bytes
                    = image ? image->pixels().total() * image->pixels().elemSize() : 1;
                m_images.insert(url, new KXImage::Ref(image), qsizetype(bytes));
                postNotificationName(KXBatchImageThumbReady, this, url);
                startNext();
            }));
    }
}
