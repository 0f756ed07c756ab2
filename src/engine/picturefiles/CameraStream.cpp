#include "picturefiles/CameraStream.h"

#include <QFile>

#include <sys/mman.h>

CameraStream::CameraStream(const QString& path, CameraRaw& raw)
    : LibRaw_bigfile_datastream(QFile::encodeName(path).constData())
    , m_raw(raw)
{
}

static void useLargePages(void* memory, size_t size)
{
    constexpr quintptr page = 4096;
    const quintptr start = (quintptr(memory) + page - 1) / page * page;
    const quintptr end = (quintptr(memory) + size) / page * page;
    if (end > start)
        madvise(reinterpret_cast<void*>(start), end - start, MADV_HUGEPAGE);
}

// LibRaw unpacks into fresh memory, and its small pages would take three quarters of the time. The
// memory is there when LibRaw seeks the place of the pixels, so large pages are asked for then.
int CameraStream::seek(INT64 offset, int whence)
{
    if (m_raw.isUnpacking())
        useLargePages(m_raw.imgdata.rawdata.raw_alloc,
            size_t(m_raw.imgdata.sizes.raw_pitch) * m_raw.imgdata.sizes.raw_height);
    else if (++m_jumps > 300000) // a header with one wrong bit can lead in a circle
        throw LIBRAW_EXCEPTION_IO_CORRUPT;
    return isLost() ? 0 : LibRaw_bigfile_datastream::seek(offset, whence);
}

// A lost disk takes its time for each try, and LibRaw would ask it thousands of times.
bool CameraStream::isLost() const { return ferror(f); }

// These decoders work on several threads, where an exception ends the program. They throw one
// themselves when the file ends too early, so it has no end for them.
bool CameraStream::isOfCanon() const
{
    return m_raw.isUnpacking() && !qstrcmp(m_raw.unpack_function_name(), "crxLoadRaw()");
}

bool CameraStream::isOfFujifilm() const
{
    return m_raw.isUnpacking()
        && !qstrcmp(m_raw.unpack_function_name(), "fuji_compressed_load_raw()");
}

// Some decoders don't notice that there is nothing more, and leave the rest black.
int CameraStream::read(void* to, size_t size, size_t count)
{
    const bool isPossible = count <= INT_MAX; // a wrong header leads to negative numbers
    const int found
        = isLost() || !isPossible ? 0 : LibRaw_bigfile_datastream::read(to, size, count);
    if (found > 0)
        return found;
    const bool isEndless = isOfCanon() || isOfFujifilm();
    if (isLost() && !isEndless)
        throw LIBRAW_EXCEPTION_IO_EOF;
    m_raw.isCutOff |= size * count > 0 && m_raw.isUnpacking();
    if (!isEndless || !isPossible)
        return 0;
    memset(to, 0xff, size * count); // the shortest code for each pixel
    return std::max(int(count), 1); // also to one that has run through its part of the file
}

INT64 CameraStream::size()
{
    constexpr INT64 beyond = 1 << 30;
    return LibRaw_bigfile_datastream::size() + (isOfCanon() || isOfFujifilm() ? beyond : 0);
}

// Asked when LibRaw has found a mistake, and at the end of the file that is an exception. The
// decoder of Canon asks when its threads are done, and would go on with half a header.
int CameraStream::eof()
{
    return isOfCanon() || (!isOfFujifilm() && LibRaw_bigfile_datastream::eof());
}
