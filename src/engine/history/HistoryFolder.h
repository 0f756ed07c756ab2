#pragma once

#include <QString>

// The files of one history, below the user's data. They go with it; a run that was broken off
// leaves them to removeThoseOfEarlierRuns(). Any thread.
class HistoryFolder {
public:
    HistoryFolder();
    ~HistoryFolder() { remove(); }
    HistoryFolder(const HistoryFolder&) = delete;
    HistoryFolder& operator=(const HistoryFolder&) = delete;

    QString folder(const QString& name) const; // made when missing
    void remove();

    static void removeThoseOfEarlierRuns();

private:
    const QString m_path;
};
