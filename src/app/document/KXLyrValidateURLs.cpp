#include "document/KXLyrValidateURLs.h"

#include "document/KXContentValidationService.h"
#include "document/RWCommon.h"
#include "picturefiles/PictureHeader.h"
#include "picturefiles/Shot.h"
#include "resources/KXSLocalization.h"
#include "resources/application.h"
#include "time/threads.h"

#include <tbb/parallel_for.h>

#include <QFileInfo>
#include <QPointer>

using Headers = std::vector<std::optional<PictureHeader>>;

// Side by side: half of the time goes into waiting for the disk.
static Headers headersOfFiles(const QList<QUrl>& urls)
{
    Headers headers(urls.size());
    tbb::parallel_for(size_t(0), headers.size(),
        [&](size_t i) { headers[i] = PictureHeader::fromFile(urls[i].toLocalFile()); });
    return headers;
}

// The first one that is not like the first of all.
template <class Property>
static std::optional<size_t> firstOther(const Headers& headers, Property property)
{
    for (size_t i = 1; i < headers.size(); ++i) {
        if ((*headers[i]).*property != (*headers[0]).*property)
            return i;
    }
    return {};
}

static KXAlert alertDifferentSize(const Headers& headers, size_t other)
{
    const QSize first = headers.front()->size, second = headers[other]->size;
    return {localized("First image is %1x%2 but image #%3 is %4x%5.")
                .arg(first.width())
                .arg(first.height())
                .arg(other + 1)
                .arg(second.width())
                .arg(second.height()),
        localized("Images do not have the same width and height.")};
}

// Only names tell the user what kind of file it is: a PNG file under the name of a JPEG file merges
// as well. What a sensor saw doesn't merge with developed pictures, whatever the name.
static bool areOfDifferentKinds(const QList<QUrl>& urls, const Headers& headers)
{
    if (!firstOther(headers, &PictureHeader::format))
        return false;
    const auto extension
        = [](const QUrl& url) { return QFileInfo(url.fileName()).suffix().toLower(); };
    const auto isLikeFirst = [&](const QUrl& url) { return extension(url) == extension(urls[0]); };
    return !std::ranges::all_of(urls, isLikeFirst)
        || std::ranges::any_of(
            urls, [](const QUrl& url) { return isCameraFile(url.toLocalFile()); });
}

static KXAlert errorAlert(const QString& text) { return {localized("Error"), text}; }

KXAlert KXLyrValidateURLs::alertFileCouldNotBeOpened(const QUrl& url)
{
    const QString message = localized("The file \"%1\" could not be opened.").arg(url.fileName());
    if (!QFileInfo::exists(url.toLocalFile()))
        return {message, localized("It is no longer there.")};
    if (!QFileInfo(url.toLocalFile()).isReadable())
        return {message, localized("You don't have permission to read it.")};
    if (const auto fits = checkMemoryForFiles({url.toLocalFile()}); !fits)
        return {message, fits.error().text};
    return {message,
        localized("It may be damaged or use a file format that %1 doesn’t recognize.")
            .arg(applicationName())};
}

static std::optional<KXAlert> problemWithHeaders(const QList<QUrl>& urls, const Headers& headers)
{
    for (qsizetype i = 0; i < urls.size(); ++i) {
        if (!headers[i])
            return KXLyrValidateURLs::alertFileCouldNotBeOpened(urls[i]);
    }
    if (areOfDifferentKinds(urls, headers))
        return errorAlert(localized("All images should have the same file extension."));
    if (const auto other = firstOther(headers, &PictureHeader::size))
        return alertDifferentSize(headers, *other);
    if (firstOther(headers, &PictureHeader::orientation))
        return errorAlert(localized("Images do not have the same orientation"));
    if (firstOther(headers, &PictureHeader::depth))
        return errorAlert(localized("Images do not have the same number of bits per channel."));
    return {};
}

std::optional<KXAlert> KXLyrValidateURLs::problemWithURLs(const QList<QUrl>& urls)
{
    return problemWithHeaders(urls, headersOfFiles(urls));
}

std::optional<KXAlert> KXLyrValidateURLs::problemWithURLsToEdit(const QList<QUrl>& urls)
{
    const Headers headers = headersOfFiles(urls);
    const std::optional<KXAlert> problem = problemWithHeaders(urls, headers);
    if (!problem && !checkMemoryForFiles({urls.front().toLocalFile()})) // of a set not all may stay
        return alertFileCouldNotBeOpened(urls.front());
    if (problem || KXContentValidationService::isValidImageSize(headers.front()->size))
        return problem;
    return KXAlert{
        RWCommon::messageTextForMinImageSize(), RWCommon::informativeTextForMinImageSize()};
}

void KXLyrValidateURLs::validateURLs(
    const QList<QUrl>& urls, QWidget* window, std::function<void(bool isValid)> completion)
{
    performBackgroundBlock([=] { return problemWithURLs(urls); },
        [=, window = QPointer(window)](const std::optional<KXAlert>& problem) {
            if (!problem)
                return completion(true);
            KXDialogs::shared().alert(
                *problem, window, [=](const KXAlertAnswer&) { completion(false); });
        });
}
