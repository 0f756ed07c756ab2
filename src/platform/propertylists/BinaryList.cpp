#include "propertylists/BinaryList.h"

#include "resources/XmlList.h"

#include <plist/plist.h>

#include <algorithm>
#include <cstdlib>

namespace {

// libplist follows the objects of a list by recursion and copies those that are shared, so that a
// few hostile bytes could exhaust the stack or the memory. The guard goes the same way first and
// adds up the cost. Whether the objects are sound is left to libplist.
class BinaryListGuard {
public:
    explicit BinaryListGuard(const QByteArray& data)
        : m_data(data)
    {
    }

    bool isHarmless() { return isHarmless(number(m_end - 16, 8), 0); }

private:
    bool isHarmless(quint64 object, int depth)
    {
        quint64 position = number(m_offsets + object * m_offsetSize, m_offsetSize);
        const quint64 marker = number(position++, 1);
        quint64 count = marker & 0xF;
        if (count == 0xF) { // the count follows as an integer
            const quint64 size = 1 << (number(position++, 1) & 0xF);
            count = number(position, size);
            position += size;
        }
        if (depth > deepestList || count > m_end)
            return false;
        m_memory -= 200 + depth + 4 * qint64(count); // bytes in libplist's tree and in the XML
        if (m_memory < 0)
            return false;

        const quint64 type = marker >> 4;
        const bool isArray = type == 0xA || type == 0xC;
        const quint64 references = type == 0xD ? 2 * count : isArray ? count : 0;
        for (quint64 i = 0; i < references; ++i) {
            if (!isHarmless(number(position + i * m_referenceSize, m_referenceSize), depth + 1))
                return false;
        }
        return true;
    }

    // Big-endian; what lies outside the data reads as nothing.
    quint64 number(quint64 position, quint64 size) const
    {
        quint64 value = 0;
        for (const quint64 end = std::min(position + size, m_end); position < end; ++position)
            value = value << 8 | quint8(m_data[qsizetype(position)]);
        return value;
    }

    const QByteArray m_data;
    const quint64 m_end = quint64(m_data.size());
    const quint64 m_offsetSize = number(m_end - 26, 1);
    const quint64 m_referenceSize = number(m_end - 25, 1);
    const quint64 m_offsets = number(m_end - 8, 8);
    qint64 m_memory = 1'000'000'000 - m_data.size(); // bytes that libplist may still take
};

} // namespace

QByteArray xmlFromBinaryList(const QByteArray& data)
{
    plist_t list = nullptr;
    if (BinaryListGuard(data).isHarmless())
        plist_from_bin(data.constData(), uint32_t(data.size()), &list);
    if (!list)
        return {};

    char* text = nullptr;
    uint32_t length = 0;
    plist_to_xml(list, &text, &length);
    std::replace_if(
        text, text + length, [](char sign) { return !isXmlSign(quint8(sign)); }, ' ');
    const QByteArray xml(text, length);
    std::free(text);
    plist_free(list);
    return xml;
}
