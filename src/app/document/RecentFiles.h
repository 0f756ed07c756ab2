#pragma once

#include <QList>
#include <QUrl>

// What was opened last, for all copies of the program. The newest comes first.
class RecentFiles {
public:
    struct Entry {
        QUrl url; // a document or a photograph, by which the entry is called
        QList<QUrl> exposures{}; // of a merged picture, the one above among them

        QList<QUrl> urls() const { return exposures.isEmpty() ? QList<QUrl>{url} : exposures; }
        bool operator==(const Entry&) const = default;
    };

    void note(const Entry& entry);
    bool isEmpty() const; // without asking a disk, which may sleep
    QList<Entry> entries() const; // without files that have gone
    void clear();
};
