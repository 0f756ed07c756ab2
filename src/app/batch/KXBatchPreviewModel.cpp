#include "batch/KXBatchPreviewModel.h"

#include "batch/bracketsOf.h"
#include "batch/finishedPictures.h"
#include "batch/foundPictures.h"
#include "document/Exposure.h"
#include "document/KXLyrValidateURLs.h"
#include "picturefiles/exposures.h"
#include "time/threads.h"

#include <QFileInfo>

KXBatchPreviewModel::KXBatchPreviewModel()
{
    m_observers.add(KXBatchCellSelected, {}, [this](const BatchCellClick& click) {
        if (click.isSelected && m_urls.contains(click.url))
            m_selectedURLs.insert(click.url);
        else
            m_selectedURLs.remove(click.url);
    });
}

KXBatchPreviewModel::~KXBatchPreviewModel()
{
    m_stop.request_stop();
    clearMetadataCache();
}

void KXBatchPreviewModel::change()
{
    ++m_changes;
    if (const auto report = didChange)
        report();
}

QList<QList<QUrl>> KXBatchPreviewModel::brackets() const
{
    QList<QList<QUrl>> brackets;
    for (const Bracket& bracket : m_brackets)
        brackets << bracket.urls;
    return brackets;
}

QList<QList<QUrl>> KXBatchPreviewModel::items() const
{
    if (useBrackets)
        return brackets();
    QList<QList<QUrl>> items;
    for (const QUrl& url : m_urls)
        items << QList{url};
    return items;
}

QList<QUrl> KXBatchPreviewModel::selectionWith(const QUrl& url) const
{
    return m_selectedURLs.contains(url) ? m_selectedURLs.values() : QList{url};
}

// ---- what comes and goes

void KXBatchPreviewModel::addURLs(const QList<QUrl>& urls, bool includeSubfolders)
{
    m_additions.push_back({urls, includeSubfolders});
    if (!m_isReading)
        readNext();
}

void KXBatchPreviewModel::readNext()
{
    m_isReading = !m_additions.empty();
    m_isGrouping = !m_isReading;
    change();
    if (!m_isReading)
        return group();

    PictureSearch search{.urls = m_additions.front().urls,
        .includesSubfolders = m_additions.front().includesSubfolders,
        .refusesCameraFiles = bool(unsupportedRawHandler)};
    m_additions.pop_front();
    for (const QUrl& url : std::as_const(m_urls))
        search.knownPaths << QFileInfo(url.toLocalFile()).canonicalFilePath();
    performBackgroundBlock([=, stop = m_stop.get_token()] { return foundPictures(search, stop); },
        m_guard([this](const FoundPictures& found) {
            m_urls += found.urls;
            if (!found.invalidPaths.isEmpty() && foundInvalidFiles)
                foundInvalidFiles(found.invalidPaths);
            if (!found.cameraFiles.isEmpty() && unsupportedRawHandler)
                unsupportedRawHandler(found.cameraFiles);
            readNext();
            if (didFinishLoadURLs)
                didFinishLoadURLs();
        }));
}

void KXBatchPreviewModel::removeURLs(const QList<QUrl>& urls)
{
    for (const QUrl& url : urls) {
        m_selectedURLs.remove(url);
        m_urls.removeOne(url);
    }
    takeFromBrackets(urls);
    removeEmptyBrackets();
    change();
}

// ---- sets

void KXBatchPreviewModel::group()
{
    QList<QUrl> others = m_urls;
    for (const Bracket& bracket : std::as_const(m_brackets))
        if (bracket.isArranged)
            others.removeIf([&](const QUrl& url) { return bracket.urls.contains(url); });
    const auto arrange = [=, order = m_urls, stop = m_stop.get_token()]() mutable {
        sortURLsByExtensionAndTime(order);
        return Arrangement{bracketsOf(others, finishedPictures(order), stop), order};
    };
    performBackgroundBlock(arrange, m_guard([this, changes = m_changes](const Arrangement& found) {
        if (m_isReading)
            return; // at its end all are grouped
        if (changes != m_changes)
            return group();
        m_isGrouping = false;
        takeBrackets(found);
    }));
}

// All stand in the order in which they were taken, by their first pictures.
void KXBatchPreviewModel::takeBrackets(const Arrangement& found)
{
    m_brackets.removeIf([](const Bracket& bracket) { return !bracket.isArranged; });
    for (const QList<QUrl>& urls : found.brackets)
        m_brackets << Bracket{urls};
    QHash<QUrl, qsizetype> places;
    for (const QUrl& url : found.order)
        places[url] = places.size();
    const auto placeOfFirst = [&](const Bracket& bracket) {
        const auto placeOf = [&](const QUrl& url) { return places[url]; };
        return placeOf(std::ranges::min(bracket.urls, {}, placeOf));
    };
    std::ranges::stable_sort(m_brackets, {}, placeOfFirst);
    change();
}

void KXBatchPreviewModel::takeFromBrackets(const QList<QUrl>& urls)
{
    for (Bracket& bracket : m_brackets)
        bracket.urls.removeIf([&](const QUrl& url) { return urls.contains(url); });
}

void KXBatchPreviewModel::removeEmptyBrackets()
{
    m_brackets.removeIf([](const Bracket& bracket) { return bracket.urls.isEmpty(); });
}

void KXBatchPreviewModel::arrangeBracketsOf(const QUrl& url)
{
    for (Bracket& bracket : m_brackets)
        bracket.isArranged = bracket.isArranged || bracket.urls.contains(url);
}

void KXBatchPreviewModel::moveURL(const QUrl& url, int toBracket, QWidget* window)
{
    if (toBracket < 0 || toBracket >= m_brackets.size() || m_brackets[toBracket].urls.contains(url))
        return;
    const QList<QUrl> present = m_brackets[toBracket].urls;
    KXLyrValidateURLs::validateURLs(present + QList{url}, window, m_guard([=, this](bool fits) {
        const auto target = std::ranges::find_if(m_brackets, [&](const Bracket& bracket) {
            return std::ranges::is_permutation(bracket.urls, present); // it may have been sorted
        });
        if (!fits || target == m_brackets.end() || !m_urls.contains(url))
            return;
        arrangeBracketsOf(url);
        takeFromBrackets({url});
        target->urls << url;
        target->isArranged = true;
        target->isSorted = false;
        removeEmptyBrackets();
        m_isSorting ? change() : sortNext();
    }));
}

// One set after the other. What has changed meanwhile is measured again.
void KXBatchPreviewModel::sortNext()
{
    const auto next = std::ranges::find(m_brackets, false, &Bracket::isSorted);
    m_isSorting = next != m_brackets.end();
    change();
    if (!m_isSorting)
        return;
    const auto sort
        = [urls = next->urls, stop = m_stop.get_token()] { return sortedByLight(urls, stop); };
    performBackgroundBlock(sort, m_guard([this, urls = next->urls](const QList<QUrl>& sorted) {
        const auto bracket = std::ranges::find(m_brackets, urls, &Bracket::urls);
        if (bracket != m_brackets.end()) {
            bracket->urls = sorted;
            bracket->isSorted = true;
        }
        sortNext();
    }));
}

void KXBatchPreviewModel::createBracketAbove(int index, const QUrl& withURL)
{
    if (index >= 0 && index < m_brackets.size())
        createBracketAtIndex(index, withURL);
}

void KXBatchPreviewModel::createBracketBelow(int index, const QUrl& withURL)
{
    if (index >= 0 && index < m_brackets.size())
        createBracketAtIndex(index + 1, withURL);
}

void KXBatchPreviewModel::createBracketAtIndex(int index, const QUrl& withURL)
{
    arrangeBracketsOf(withURL);
    takeFromBrackets({withURL});
    m_brackets.insert(index, {{withURL}, true});
    removeEmptyBrackets();
    change();
}
