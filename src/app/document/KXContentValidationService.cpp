#include "document/KXContentValidationService.h"

#include "document/KXLyrValidateURLs.h"
#include "document/RWCommon.h"
#include "files/KXImageUtils.h"
#include "sheets/KXFileOpenResultsWindow.h"
#include "time/threads.h"

bool KXContentValidationService::isValidImageSize(QSizeF size)
{
    constexpr int least = 50;
    return size.width() >= least && size.height() >= least;
}

bool KXContentValidationService::isContentValidAtURL(const QUrl& url, Reason& reason)
{
    const QSizeF size = KXImageUtils::sizeForImageWithPath(url.toLocalFile());
    reason = size.isEmpty() ? Unreadable : isValidImageSize(size) ? Valid : TooSmall;
    return reason == Valid;
}

bool KXContentValidationService::isContentValidAtURL(const QUrl& url)
{
    Reason reason = Valid;
    if (isContentValidAtURL(url, reason))
        return true;
    performMainThreadBlock(m_guard([=, this] {
        m_invalidContent.push_back({url, reason});
        m_telling.start(0.5, [this] { tellOfInvalidContent(); });
    }));
    return false;
}

void KXContentValidationService::tellOfInvalidContent()
{
    const auto invalid = std::exchange(m_invalidContent, {});
    if (invalid.size() == 1) {
        const KXAlert tooSmall{
            RWCommon::messageTextForMinImageSize(), RWCommon::informativeTextForMinImageSize()};
        const bool isReadable = invalid.front().reason == TooSmall;
        const KXAlert alert = isReadable
            ? tooSmall
            : KXLyrValidateURLs::alertFileCouldNotBeOpened(invalid.front().url);
        return KXDialogs::shared().alert(alert, nullptr, [](const KXAlertAnswer&) {});
    }
    QStringList names;
    for (const InvalidContent& content : invalid)
        names << content.url.fileName();
    (new KXFileOpenResultsWindow(names))->showInWindow(QApplication::activeWindow());
}
