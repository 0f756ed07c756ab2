#pragma once

#include <QDateTime>
#include <QFileInfo>

#include <map>
#include <memory>
#include <mutex>

// What was read from files, for as long as somebody uses it: while a slider moves, the work of an
// effect is prepared again and again from the same file.
template <class T> class SharedFiles {
public:
    // Reads only what is new or has changed on disk. Null when read() says so.
    template <class F> std::shared_ptr<const T> get(const QString& path, F read)
    {
        const QFileInfo info(path);
        const Version version{info.lastModified(), info.size()};
        const std::lock_guard lock(m_lock);
        std::erase_if(m_files, [](const auto& file) { return file.second.content.expired(); });
        File& file = m_files[path];
        std::shared_ptr<const T> content = file.content.lock();
        if (!content || file.version != version) {
            content = read();
            file = {version, content};
        }
        return content;
    }

    void add(const QString& path, const std::shared_ptr<const T>& content)
    {
        const QFileInfo info(path);
        const std::lock_guard lock(m_lock);
        m_files[path] = {{info.lastModified(), info.size()}, content};
    }

private:
    using Version = std::pair<QDateTime, qint64>;
    struct File {
        Version version;
        std::weak_ptr<const T> content;
    };

    std::mutex m_lock;
    std::map<QString, File> m_files;
};
