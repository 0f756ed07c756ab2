#include "files/KXFileManager.h"
#include "files/KXFileWrapper.h"
#include "files/ZipModule.h"
#include "files/replacing.h"
#include "files/zip/newArchive.h"
#include "resources/KXSLocalization.h"

#include <filesystem>

#include <sys/stat.h>
#include <zip.h>

namespace {

struct Closing {
    void operator()(zip_t* archive) const { zip_discard(archive); }
    void operator()(zip_file_t* file) const { zip_fclose(file); }
};
using Archive = std::unique_ptr<zip_t, Closing>;
using PackedFile = std::unique_ptr<zip_file_t, Closing>;

}

// Packing checks names, too, so that every packed document can be opened again. On Windows a
// backslash separates folders.
static bool staysInFolder(const QString& name)
{
    const QStringList components = name.split('/');
    return !name.contains('\\')
        && std::all_of(components.begin(), components.end(), KXFileManager::isPlainName);
}

// Most of a document are pictures, which hardly get smaller, and camera files take long.
static int methodFor(const QByteArray& name)
{
    return name.endsWith(".plist") ? ZIP_CM_DEFLATE : ZIP_CM_STORE;
}

// The archive reads it when it's closed.
static zip_source_t* sourceOf(zip_t* archive, const KXFileWrapper& file)
{
    if (const QString path = file.pathOnDisk(); !path.isEmpty())
        return zip_source_file(archive, QFile::encodeName(path), 0, -1);
    const QByteArray contents = file.contents(); // shared with the file, which outlives the archive
    return zip_source_buffer(archive, contents.constData(), contents.size(), 0);
}

static bool addFile(zip_t* archive, const KXFileWrapper& file, const QByteArray& name)
{
    zip_source_t* source = sourceOf(archive, file);
    const zip_int64_t index = zip_file_add(archive, name, source, ZIP_FL_ENC_UTF_8);
    if (index < 0) {
        zip_source_free(source);
        return false;
    }
    constexpr int effort = 6; // the most, 9, takes five times as long for a fifteenth less
    return zip_set_file_compression(archive, index, methodFor(name), effort) == 0;
}

static Result<> addFolder(zip_t* archive, const KXFileWrapper& folder, const QString& place)
{
    for (const QString& each : folder.names()) {
        const KXFileWrapper& item = *folder.fileNamed(each);
        const QString name = place + each;
        if (!staysInFolder(name))
            return Failure{localized("“%1” can't be packed.").arg(name)};
        const bool isAdded = item.isDirectory()
            ? zip_dir_add(archive, name.toUtf8(), ZIP_FL_ENC_UTF_8) >= 0
            : addFile(archive, item, name.toUtf8());
        if (!isAdded)
            return Failure{zip_strerror(archive)};
        if (const Result<> added = addFolder(archive, item, name + '/'); !added)
            return added;
    }
    return {};
}

static Result<> pack(const KXFileWrapper& document, const QString& path)
{
    Archive archive(newArchive(QFile::encodeName(path)));
    if (!archive)
        return savingFailure(path, qt_error_string());
    if (const Result<> added = addFolder(archive.get(), document, {}); !added)
        return savingFailure(path, added.error().text);
    if (zip_close(archive.get()) != 0)
        return savingFailure(path, zip_strerror(archive.get()));
    archive.release(); // zip_close() has freed the archive
    return {};
}

static bool hasRoom(zip_t* archive, const QString& folder)
{
    std::error_code error;
    zip_uint64_t room
        = std::filesystem::space(QFile::encodeName(folder).constData(), error).available;
    const zip_uint64_t count = zip_get_num_entries(archive, 0);
    for (zip_uint64_t index = 0; index < count; ++index) {
        zip_stat_t entry;
        if (error || zip_stat_index(archive, index, 0, &entry) != 0 || entry.size > room)
            return false;
        room -= entry.size;
    }
    return true;
}

// What a failing disk can't give now may be there another time, so that is no damage.
static bool couldBeRead(zip_file_t* packed)
{
    const int code = zip_error_code_zip(zip_file_get_error(packed));
    return code != ZIP_ER_READ && code != ZIP_ER_SEEK && code != ZIP_ER_EOF;
}

// Also false where a file is already, because then the archive holds two of that name.
static bool unpackFile(
    zip_t* archive, const zip_stat_t& entry, const QString& path, QStringList* damaged)
{
    const PackedFile packed(zip_fopen_index(archive, entry.index, 0));
    QFile file(path);
    if (!packed || !file.open(QFile::WriteOnly | QFile::NewOnly | QFile::Unbuffered))
        return false;

    QByteArray block(1 << 18, Qt::Uninitialized);
    zip_uint64_t room = entry.size; // nothing beyond what hasRoom() counted
    zip_int64_t size;
    while ((size = zip_fread(packed.get(), block.data(), block.size())) > 0) {
        const zip_int64_t fitting = std::min<zip_uint64_t>(size, room);
        if (file.write(block.constData(), fitting) != fitting)
            return false;
        if (fitting < size)
            break;
        room -= size;
    }
    file.setFileTime(QDateTime::fromSecsSinceEpoch(entry.mtime), QFile::FileModificationTime);
    const bool isWhole = size == 0 && room == 0;
    if (isWhole || !damaged || !couldBeRead(packed.get()))
        return isWhole;
    *damaged << QString::fromUtf8(entry.name);
    return true;
}

static bool unpackEntry(
    zip_t* archive, zip_uint64_t index, const QString& folder, QStringList* damaged)
{
    zip_stat_t entry;
    zip_uint32_t attributes = 0; // the upper half is the mode of a Unix file, or nothing
    if (zip_stat_index(archive, index, 0, &entry) != 0
        || zip_file_get_external_attributes(archive, index, 0, nullptr, &attributes) != 0)
        return false;

    QString name = QString::fromUtf8(entry.name);
    const bool isFolder = name.endsWith('/');
    if (isFolder)
        name.chop(1);
    const auto type = attributes >> 16 & S_IFMT;
    if (!staysInFolder(name) || (type != 0 && type != S_IFREG && type != S_IFDIR))
        return false;

    const QString path = folder + '/' + name;
    if (!QDir().mkpath(isFolder ? path : QFileInfo(path).path()))
        return false;
    return isFolder || unpackFile(archive, entry, path, damaged);
}

static Archive openArchive(const QString& path)
{
    return Archive(QFileInfo(path).isFile() // opening a pipe would wait for a writer
            ? zip_open(QFile::encodeName(path), ZIP_RDONLY, nullptr)
            : nullptr);
}

static Result<> unpack(const QString& path, const QString& folder, QStringList* damaged)
{
    const Archive archive = openArchive(path);
    if (!archive || !QDir().mkdir(folder))
        return Failure{localized("“%1” can't be opened as an archive.").arg(path)};
    if (!hasRoom(archive.get(), folder))
        return Failure{localized("“%1” needs more room than there is on the disk.").arg(path)};

    const zip_uint64_t count = zip_get_num_entries(archive.get(), 0);
    for (zip_uint64_t index = 0; index < count; ++index)
        if (!unpackEntry(archive.get(), index, folder, damaged))
            return Failure{localized("“%1” is damaged or not safe to unpack.").arg(path)};
    return {};
}

static QByteArray fileInArchive(const QString& path, const QString& name)
{
    constexpr zip_uint64_t largest = 1 << 24;
    const Archive archive = openArchive(path);
    zip_stat_t entry;
    if (!archive || zip_stat(archive.get(), name.toUtf8(), 0, &entry) != 0 || entry.size > largest)
        return {};
    const PackedFile packed(zip_fopen_index(archive.get(), entry.index, 0));
    QByteArray contents(qsizetype(entry.size), Qt::Uninitialized);
    const bool isWhole
        = packed && zip_fread(packed.get(), contents.data(), entry.size) == contents.size();
    return isWhole ? contents : QByteArray();
}

extern "C" Q_DECL_EXPORT const ZipModule content;
const ZipModule content{pack, unpack, fileInArchive};
