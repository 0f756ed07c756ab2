#include "formats/SplicedFile.h"

#include <unistd.h>

SplicedFile::SplicedFile(const QString& path)
    : file(path)
{
    if (file.open(QFile::ReadOnly))
        m_mode = Read;
}

void SplicedFile::add(const QByteArray& bytes)
{
    m_parts.push_back({m_size, bytes.size(), bytes});
    m_size += bytes.size();
}

void SplicedFile::addFromFile(qint64 start, qint64 end)
{
    m_parts.push_back({m_size, end - start, {}, start});
    m_size += end - start;
}

size_t SplicedFile::read(void* data, size_t size)
{
    const size_t count = pread(data, size, m_pos);
    m_pos += qint64(count);
    return count;
}

size_t SplicedFile::pread(void* data, size_t size, int64_t offset)
{
    size_t count = 0;
    for (const Part& part : m_parts) {
        const qint64 inside = offset + qint64(count) - part.start;
        const qint64 wanted = std::min(qint64(size - count), part.size - inside);
        if (inside < 0 || wanted <= 0)
            continue;
        char* const target = static_cast<char*>(data) + count;
        if (!part.bytes.isEmpty())
            std::copy_n(part.bytes.constData() + inside, wanted, target);
        else if (::pread(file.handle(), target, size_t(wanted), part.place + inside) != wanted)
            break;
        count += size_t(wanted);
    }
    return count;
}
