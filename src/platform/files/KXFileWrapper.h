#pragma once

#include "basics/Result.h"

#include <QStringList>

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <variant>

class QCborStreamWriter;
class QCborValue;

// A file, or a folder with all that it holds, as a value. Files that lie on the disk stay there
// until they are written or asked for.
class KXFileWrapper {
public:
    static KXFileWrapper directory();
    static KXFileWrapper regularFile(const QByteArray& contents);
    static KXFileWrapper fileAtPath(const QString& path); // a missing one fails when it is written
    static Result<KXFileWrapper> read(const QString& path); // a file or a whole folder; no links

    // One block of bytes for the whole tree; empty when a file can't be read.
    static Result<KXFileWrapper> fromSerializedRepresentation(const QByteArray& data);
    QByteArray serializedRepresentation() const;

    bool isDirectory() const;
    QString pathOnDisk() const; // of a file that lies there; else empty
    QByteArray contents() const; // empty when it can't be read
    QStringList names() const; // sorted
    const KXFileWrapper* fileNamed(const QString& name) const; // null when absent
    Result<> addFile(const QString& name, const KXFileWrapper& file); // replaces
    void removeFile(const QString& name);

    // Both leave everything as it was when they fail. The folder around the path must exist.
    Result<> writeToPath(const QString& path) const; // replaces what is there
    Result<> mergeToDirrectory(const QString& path) const; // adds and replaces, removes nothing

private:
    using Files = std::map<QString, std::shared_ptr<const KXFileWrapper>>;
    struct FileOnDisk {
        QString path;
    };

    std::optional<QByteArray> load() const; // none for a folder and what can't be read
    static Result<KXFileWrapper> fromItem(const QCborValue& item);
    bool serialize(QCborStreamWriter& writer) const;
    std::function<Result<>(const QString&)> maker(const QString& target) const;
    // The path must be free. A failure tells only the reason, without the path.
    Result<> makeAtPath(const QString& path) const;

    std::variant<Files, QByteArray, FileOnDisk> m_content;
};
