#include "files/zip/newArchive.h"

#include <cerrno>
#include <cstdio>
#include <string>
#include <utility>
#include <vector>

namespace {

struct WrittenFile {
    std::string path;
    std::vector<char> block{}; // outlives the open file
    FILE* file = nullptr;
    zip_error_t error{};

    zip_int64_t fail(int code)
    {
        zip_error_set(&error, code, errno);
        return -1;
    }
};

}

static bool begin(WrittenFile& written)
{
    written.file = std::fopen(written.path.c_str(), "wbx");
    if (!written.file)
        return false;
    written.block.resize(1 << 20);
    std::setvbuf(written.file, written.block.data(), _IOFBF, written.block.size());
    return true;
}

static bool end(WrittenFile& written) { return std::fclose(std::exchange(written.file, {})) == 0; }

static zip_int64_t answer(void* to, void* data, zip_uint64_t size, zip_source_cmd_t command)
{
    auto& written = *static_cast<WrittenFile*>(to);
    switch (command) {
    case ZIP_SOURCE_SUPPORTS:
        return ZIP_SOURCE_SUPPORTS_WRITABLE;
    case ZIP_SOURCE_STAT:
        errno = ENOENT; // there is nothing to be read before
        return written.fail(ZIP_ER_READ);
    case ZIP_SOURCE_BEGIN_WRITE:
        return begin(written) ? 0 : written.fail(ZIP_ER_TMPOPEN);
    case ZIP_SOURCE_WRITE:
        return std::fwrite(data, 1, size, written.file) == size ? zip_int64_t(size)
                                                                : written.fail(ZIP_ER_WRITE);
    case ZIP_SOURCE_SEEK_WRITE: {
        const auto& [offset, whence] = *static_cast<const zip_source_args_seek_t*>(data);
        return fseeko(written.file, offset, whence) == 0 ? 0 : written.fail(ZIP_ER_SEEK);
    }
    case ZIP_SOURCE_TELL_WRITE:
        return ftello(written.file);
    case ZIP_SOURCE_COMMIT_WRITE:
        return end(written) ? 0 : written.fail(ZIP_ER_WRITE);
    case ZIP_SOURCE_ROLLBACK_WRITE:
        if (written.file) // else it was its end that failed
            end(written);
        return std::remove(written.path.c_str());
    case ZIP_SOURCE_ERROR:
        return zip_error_to_data(&written.error, data, size);
    case ZIP_SOURCE_FREE:
        delete &written;
        return 0;
    default:
        errno = EOPNOTSUPP;
        return written.fail(ZIP_ER_OPNOTSUPP);
    }
}

zip_t* newArchive(const char* path)
{
    zip_source_t* source = zip_source_function_create(answer, new WrittenFile{path}, nullptr);
    zip_t* archive = zip_open_from_source(source, ZIP_CREATE, nullptr);
    if (!archive)
        zip_source_free(source);
    return archive;
}
