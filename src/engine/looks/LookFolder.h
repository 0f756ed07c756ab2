#pragma once

#include "looks/KXPreset.h"

#include <QDateTime>
#include <QFileInfo>

#include <map>

// The looks in a folder, each a file. What the user or another copy of the program changes there is
// seen at the next call. Any thread.
class LookFolder {
public:
    using Preset = std::shared_ptr<KXPreset>;

    LookFolder(const QString& path, const QString& groupIdentifier);

    QString path() const { return m_path; }
    KXPresets looks(); // by name; the same objects for the whole run

    static QString fileName(const QString& name); // of a look
    static bool isUsable(const QString& name); // for a look
    bool isTaken(const QString& name) const;
    Result<Preset> add(const QString& name, const Look& look);
    Result<> store(const KXPreset& preset); // over its file
    Result<> rename(KXPreset& preset, const QString& name);
    Result<> remove(const KXPreset& preset);

private:
    struct Entry {
        Preset preset; // null for a damaged file
        QDateTime time;
        qint64 size = -1;
    };

    Result<> allow(const QString& name) const; // for a new file
    QString pathOf(const QString& name) const;
    void read(const QFileInfo& file, Entry& entry) const;

    const QString m_path, m_groupIdentifier;
    std::recursive_mutex m_lock;
    std::map<QString, Entry> m_entries; // by file name
};
