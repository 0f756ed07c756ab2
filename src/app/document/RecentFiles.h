#pragma once

#include <QList>
#include <QUrl>

// What was opened last, for all copies of the program. The newest comes first.
class RecentFiles {
public:
    void noteNewRecentDocumentURL(const QUrl& url);
    QList<QUrl> recentDocumentURLs() const; // those that still exist
    void clearRecentDocuments();
};
