#include "picturefiles/misfitPattern.h"

#include <QDataStream>
#include <QFile>

#include <set>

// One directory of a file that is built like TIFF, and the places of others that it names.
static bool hasMisfitPattern(QDataStream& stream, quint32 directory, std::vector<quint32>& others)
{
    bool isSixBySix = false, has36Colors = false;
    quint16 count = 0;
    if (!stream.device()->seek(directory))
        return false;
    stream >> count;
    for (int i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
        quint16 tag = 0, kind = 0;
        quint32 length = 0, value = 0;
        stream >> tag >> kind >> length >> value;
        if (tag == 33421) // how the colors repeat: two words, alike in both byte orders
            isSixBySix = length <= 2 && value == 0x00060006;
        else if (tag == 33422)
            has36Colors = length == 36;
        else if (tag == 330 && length == 1) // further pictures
            others.push_back(value);
        else if (tag == 330) {
            const qint64 next = stream.device()->pos();
            stream.device()->seek(value);
            for (quint32 place = 0; length-- > 0 && others.size() < 64;) {
                stream >> place;
                others.push_back(place);
            }
            stream.device()->seek(next);
        }
    }
    quint32 next = 0;
    stream >> next;
    others.push_back(next);
    return has36Colors && !isSixBySix;
}

bool hasMisfitPattern(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return false;
    const QByteArray order = file.peek(2);
    if (order != "II" && order != "MM")
        return false;

    QDataStream stream(&file);
    stream.setByteOrder(order == "II" ? QDataStream::LittleEndian : QDataStream::BigEndian);
    file.seek(4);
    quint32 first = 0;
    stream >> first;
    std::vector<quint32> directories{first};
    std::set<quint32> seen;
    for (size_t i = 0; i < directories.size() && i < 64; ++i) {
        stream.resetStatus();
        if (directories[i] && seen.insert(directories[i]).second
            && hasMisfitPattern(stream, directories[i], directories))
            return true;
    }
    return false;
}
