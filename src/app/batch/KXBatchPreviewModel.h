#pragma once

#include "basics/KXGuard.h"
#include "batch/KXBatchPreviewCell.h"
#include "notifications/KXObservers.h"

#include <QSet>

#include <deque>
#include <optional>
#include <stop_token>

// The pictures of a batch, one by one and arranged into sets of exposures. Main thread; what takes
// time happens elsewhere and is told when it is done.
class KXBatchPreviewModel {
public:
    KXBatchPreviewModel();
    ~KXBatchPreviewModel();

    QList<QUrl> URLs() const { return m_urls; }
    QList<QList<QUrl>> brackets() const;
    bool useBrackets = true; // else each picture stands for itself
    bool isToneMappingOn = false; // for those that do
    QList<QList<QUrl>> items() const; // what becomes a file each

    // Files and folders. One after the other, however fast they come.
    void addURLs(const QList<QUrl>& urls, bool includeSubfolders);
    void removeURLs(const QList<QUrl>& urls);
    bool parsingURLs() const { return m_isReading; }
    bool parsingBrackets() const { return m_isGrouping || m_isSorting; }

    // By hand, and it stays so when others come.
    void moveURL(const QUrl& url, int toBracket, QWidget* window); // says why when they don't fit
    void createBracketAbove(int index, const QUrl& withURL);
    void createBracketBelow(int index, const QUrl& withURL);

    QSet<QUrl> selectedURLs() const { return m_selectedURLs; }
    // All that are selected together with this one, else this one alone.
    QList<QUrl> selectionWith(const QUrl& url) const;

    std::function<void()> didChange;
    std::function<void()> didFinishLoadURLs; // those of one addition
    std::function<void(const QStringList& paths)> foundInvalidFiles;
    // With one, camera files are refused and handed to it.
    std::function<void(const QList<QUrl>& urls)> unsupportedRawHandler;

private:
    struct Bracket {
        QList<QUrl> urls;
        bool isArranged = false; // by hand
        bool isSorted = true; // from dark to bright
    };
    struct Arrangement {
        QList<QList<QUrl>> brackets;
        QList<QUrl> order; // in which all were taken
    };
    struct Addition {
        QList<QUrl> urls;
        bool includesSubfolders;
    };
    void readNext();
    void group();
    void takeBrackets(const Arrangement& found);
    void arrangeBracketsOf(const QUrl& url);
    void takeFromBrackets(const QList<QUrl>& urls);
    void removeEmptyBrackets();
    void createBracketAtIndex(int index, const QUrl& withURL);
    void sortNext();
    void change();

    QList<QUrl> m_urls;
    QList<Bracket> m_brackets;
    QSet<QUrl> m_selectedURLs;
    std::deque<Addition> m_additions; // still to be read
    bool m_isReading = false, m_isGrouping = false, m_isSorting = false;
    int m_changes = 0; // of pictures and sets
    std::stop_source m_stop;
    KXObservers m_observers;
    KXGuard m_guard;
};
