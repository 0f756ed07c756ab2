#include "picturefiles/TextureCache.h"

#include "files/KXFileManager.h"
#include "files/replacing.h"

#include <QUuid>

QString newFilePath(const QString& folder, const QString& extension)
{
    const QString name = QUuid::createUuid().toString(QUuid::WithoutBraces);
    const QString full = extension.isEmpty() ? name : name + '.' + extension;
    return folder + '/' + (KXFileManager::isPlainName(full) ? full : name);
}

QVariantMap TextureCache::files() const
{
    const std::lock_guard lock(m_lock);
    return m_files;
}

void TextureCache::add(const QVariantMap& files)
{
    const std::lock_guard lock(m_lock);
    m_files.insert(files);
}

void TextureCache::clear()
{
    const std::lock_guard lock(m_lock);
    m_files.clear();
}

QString TextureCache::cachedPath(const QString& path) const
{
    const QFileInfo file(path);
    if (file.path() == m_folder() && file.isFile())
        return path;
    const QString name = files()[path].toString();
    const QFileInfo copy(QDir(m_folder()), name);
    return !name.isEmpty() && copy.isFile() ? copy.filePath() : QString();
}

static bool isOutdated(const QFileInfo& copy, const QFileInfo& original)
{
    return copy.size() != original.size() || copy.lastModified() != original.lastModified();
}

QString TextureCache::readablePath(const QString& path) const
{
    const QString copy = cachedPath(path);
    const QFileInfo original(path);
    const bool isAsBefore
        = original.isFile() && (copy.isEmpty() || !isOutdated(QFileInfo(copy), original));
    return isAsBefore || copy.isEmpty() ? path : copy;
}

QString TextureCache::update(const QString& path)
{
    const std::lock_guard copying(m_copying); // a second caller waits and gets the same copy
    const QString present = cachedPath(path);
    const QFileInfo original(path);
    if (present == path || !original.isFile()
        || (!present.isEmpty() && !isOutdated(QFileInfo(present), original)))
        return present;

    const QString copy = present.isEmpty() ? newPath(original.suffix()) : present;
    const Result<> copied = replaceItem(copy, [&](const QString& item) -> Result<> {
        return copyFile(path, item) ? Result<>() : savingFailure(copy, qt_error_string());
    });
    if (!copied) {
        qWarning().noquote() << copied.error().text;
        return present;
    }
    const std::lock_guard lock(m_lock);
    m_files[path] = QFileInfo(copy).fileName();
    return copy;
}

static bool hasSameContent(const QString& path, const QString& other)
{
    QFile one(path), two(other);
    if (!one.open(QFile::ReadOnly) || !two.open(QFile::ReadOnly))
        return false;
    static constexpr qint64 block = 1 << 20;
    QByteArray read;
    do {
        read = one.read(block);
        if (read != two.read(block))
            return false;
    } while (!read.isEmpty());
    return one.atEnd() && two.atEnd(); // else they can't be read
}

QStringList TextureCache::dispensable() const
{
    QStringList names;
    for (const auto& [path, name] : files().asKeyValueRange()) {
        const QFileInfo original(path), copy(QDir(m_folder()), name.toString());
        const bool isSmall = copy.suffix().toLower() == "dcp"; // a profile of a camera
        if (isSmall || !original.isFile() || original.size() != copy.size())
            continue;
        // Documents in one file keep the time only roughly.
        if (!isOutdated(copy, original) || hasSameContent(copy.filePath(), path))
            names << copy.fileName();
    }
    return names;
}
