#include "files/KXFileWrapper.h"

#include "files/KXFileManager.h"
#include "files/replacing.h"
#include "resources/KXSLocalization.h"

#include <QCborArray>
#include <QCborMap>
#include <QCborStreamWriter>
#include <QSaveFile>

KXFileWrapper KXFileWrapper::directory() { return {}; }

KXFileWrapper KXFileWrapper::regularFile(const QByteArray& contents)
{
    KXFileWrapper file;
    file.m_content = contents;
    return file;
}

KXFileWrapper KXFileWrapper::fileAtPath(const QString& path)
{
    KXFileWrapper file;
    file.m_content = FileOnDisk{path};
    return file;
}

Result<KXFileWrapper> KXFileWrapper::read(const QString& path)
{
    const QFileInfo info(path);
    if (info.isSymLink() || !(info.isFile() || info.isDir()) || !info.isReadable())
        return Failure{localized("“%1” can't be read.").arg(path)};
    if (info.isFile())
        return fileAtPath(path);

    KXFileWrapper folder;
    for (const QString& name : QDir(path).entryList(allItems)) {
        if (name.startsWith(unfinishedPrefix))
            continue;
        const Result<KXFileWrapper> file = read(path + '/' + name);
        if (!file)
            return file;
        if (const Result<> added = folder.addFile(name, *file); !added)
            return added.error();
    }
    return folder;
}

bool KXFileWrapper::isDirectory() const { return std::holds_alternative<Files>(m_content); }

QString KXFileWrapper::pathOnDisk() const
{
    const auto* onDisk = std::get_if<FileOnDisk>(&m_content);
    return onDisk ? onDisk->path : QString();
}

std::optional<QByteArray> KXFileWrapper::load() const
{
    if (const auto* contents = std::get_if<QByteArray>(&m_content))
        return *contents;
    QFile file(pathOnDisk());
    if (!file.open(QIODevice::ReadOnly))
        return {};
    const QByteArray contents = file.readAll();
    return file.error() == QFile::NoError ? std::optional(contents) : std::nullopt;
}

QByteArray KXFileWrapper::contents() const { return load().value_or(QByteArray()); }

QStringList KXFileWrapper::names() const
{
    QStringList names;
    if (const auto* files = std::get_if<Files>(&m_content))
        for (const auto& [name, file] : *files)
            names.append(name);
    return names;
}

const KXFileWrapper* KXFileWrapper::fileNamed(const QString& name) const
{
    const auto* files = std::get_if<Files>(&m_content);
    return files && files->contains(name) ? files->at(name).get() : nullptr;
}

Result<> KXFileWrapper::addFile(const QString& name, const KXFileWrapper& file)
{
    auto* files = std::get_if<Files>(&m_content);
    if (!files || !KXFileManager::isPlainName(name))
        return Failure{localized("“%1” can't be the name of a file here.").arg(name)};
    files->insert_or_assign(name, std::make_shared<const KXFileWrapper>(file));
    return {};
}

void KXFileWrapper::removeFile(const QString& name)
{
    if (auto* files = std::get_if<Files>(&m_content))
        files->erase(name);
}

Result<> KXFileWrapper::writeToPath(const QString& path) const
{
    return replaceItem(path, maker(path));
}

Result<> KXFileWrapper::mergeToDirrectory(const QString& path) const
{
    return mergeIntoFolder(path, maker(path));
}

std::function<Result<>(const QString&)> KXFileWrapper::maker(const QString& target) const
{
    return [this, target](const QString& item) -> Result<> {
        const Result<> made = makeAtPath(item);
        return made ? made : savingFailure(target, made.error().text);
    };
}

// Failures tell the system's own reason, because Qt calls a full disk an unknown error.
Result<> KXFileWrapper::makeAtPath(const QString& path) const
{
    if (const auto* onDisk = std::get_if<FileOnDisk>(&m_content))
        return copyFile(onDisk->path, path) ? Result<>() : Failure{qt_error_string()};
    if (const auto* contents = std::get_if<QByteArray>(&m_content)) {
        QSaveFile file(path); // commit() overlooks a disk that gets full while flushing
        if (file.open(QIODevice::WriteOnly) && file.write(*contents) == contents->size()
            && file.flush() && file.commit())
            return {};
        return Failure{qt_error_string()};
    }
    if (!QDir().mkdir(path))
        return Failure{qt_error_string()};
    for (const auto& [name, file] : std::get<Files>(m_content))
        if (const Result<> made = file->makeAtPath(path + '/' + name); !made)
            return made;
    return {};
}

// The serialized form is CBOR: an array of the version and the item. A folder is a map from names
// to items, a file a string of bytes.
static constexpr int version = 1;

QByteArray KXFileWrapper::serializedRepresentation() const
{
    QByteArray data;
    QCborStreamWriter writer(&data);
    writer.startArray(2);
    writer.append(version);
    if (!serialize(writer))
        return {};
    writer.endArray();
    return data;
}

bool KXFileWrapper::serialize(QCborStreamWriter& writer) const
{
    const auto* files = std::get_if<Files>(&m_content);
    if (!files) {
        const std::optional<QByteArray> contents = load();
        writer.append(contents.value_or(QByteArray()));
        return contents.has_value();
    }
    writer.startMap(files->size());
    for (const auto& [name, file] : *files) {
        writer.append(name);
        if (!file->serialize(writer))
            return false;
    }
    return writer.endMap();
}

static Failure damaged() { return {localized("The file is damaged or of another kind.")}; }

Result<KXFileWrapper> KXFileWrapper::fromSerializedRepresentation(const QByteArray& data)
{
    QCborParserError error;
    const QCborArray form = QCborValue::fromCbor(data, &error).toArray();
    if (error.error != QCborError::NoError || error.offset != data.size() || form.size() != 2
        || form[0] != version)
        return damaged();
    return fromItem(form[1]);
}

Result<KXFileWrapper> KXFileWrapper::fromItem(const QCborValue& item)
{
    if (item.isByteArray())
        return regularFile(item.toByteArray());
    if (!item.isMap())
        return damaged();

    KXFileWrapper folder;
    const QCborMap files = item.toMap();
    for (const auto [key, value] : files) {
        const QString name = key.toString();
        const Result<KXFileWrapper> file = fromItem(value);
        if (!file || folder.fileNamed(name) || !folder.addFile(name, *file))
            return damaged();
    }
    return folder;
}
