#pragma once

#include <QVariantMap>

#include <functional>
#include <mutex>

QString newFilePath(const QString& folder, const QString& extension); // free

// Copies of pictures, LUTs and profiles that a document uses, so that it can do without the files
// themselves. Any thread.
class TextureCache {
public:
    explicit TextureCache(std::function<QString()> folder)
        : m_folder(std::move(folder))
    {
    }

    QString folder() const { return m_folder(); }
    QString newPath(const QString& extension) const { return newFilePath(folder(), extension); }

    // Path of the copy of a file, empty when there is none. A file in the folder is its own copy.
    QString cachedPath(const QString& path) const;
    QString readablePath(const QString& path) const; // of the file as it was when it was copied
    QString update(const QString& path); // copies when it has to; empty for an unreadable file

    QVariantMap files() const; // path to name of the copy
    // Names of copies that a document can do without, because the same is still in the files
    // themselves. May read both, so it's not for the main thread.
    QStringList dispensable() const;
    void add(const QVariantMap& files);
    void clear();

private:
    const std::function<QString()> m_folder;
    std::mutex m_copying;
    mutable std::mutex m_lock;
    QVariantMap m_files;
};
