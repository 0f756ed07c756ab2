#include "picturefiles/KXImageUtils.h"

#include "picturefiles/PictureMetadata.h"

#include <QFile>
#include <QtEndian>

// The tags of a DNG file that make up its camera profile. Both kinds of files name them alike.
static const std::set<int> profileTags{
    50708, // the camera
    50721, 50722, 50778, 50779, 50964, 50965, // colors under two lamps
    50932, 50936, 50941, 50942, // name and rights
    50937, 50938, 50939, 51107, // table for hues
    50981, 50982, 51108, // table for the look
    50940, 51109, 51110, // tone
};

template <class Number> static void appendLow(QByteArray& data, Number number)
{
    const Number ordered = qToLittleEndian(number);
    data.append(reinterpret_cast<const char*>(&ordered), sizeof ordered);
}

static QByteArray bytesOf(const Exiv2::Exifdatum& tag)
{
    QByteArray value(int(tag.size()), '\0');
    tag.copy(reinterpret_cast<Exiv2::byte*>(value.data()), Exiv2::littleEndian);
    return value;
}

// Built like a TIFF file with one directory: short values stand in it, long ones behind it.
static QByteArray profileFile(const std::map<int, const Exiv2::Exifdatum*>& tags)
{
    QByteArray file("IIRC\x08\0\0\0", 8), values;
    const qsizetype start = file.size() + 2 + 12 * qsizetype(tags.size()) + 4;
    appendLow(file, quint16(tags.size()));
    for (const auto& [number, tag] : tags) {
        const QByteArray value = bytesOf(*tag);
        appendLow(file, quint16(number));
        appendLow(file, quint16(tag->typeId()));
        appendLow(file, quint32(tag->count()));
        if (value.size() <= 4) {
            file += value.leftJustified(4, '\0');
        } else {
            appendLow(file, quint32(start + values.size()));
            values += value;
            if (values.size() % 2)
                values.append('\0');
        }
    }
    appendLow(file, quint32(0)); // no other directory
    return file + values;
}

bool KXImageUtils::extractDcpFromDng(const QString& path, const QString& andSaveAtPath)
{
    const auto metadata = PictureMetadata::fromFile(path);
    std::map<int, const Exiv2::Exifdatum*> tags;
    for (const Exiv2::Exifdatum& tag : metadata.exif)
        if (tag.groupName() == "Image" && profileTags.count(tag.tag()))
            tags[tag.tag()] = &tag;
    constexpr int colorMatrix = 50721;
    if (!tags.count(colorMatrix))
        return false;

    QFile file(andSaveAtPath);
    if (!file.open(QFile::WriteOnly | QFile::NewOnly))
        return false;
    const QByteArray profile = profileFile(tags);
    const bool isWritten = file.write(profile) == profile.size() && file.flush();
    if (!isWritten)
        file.remove();
    return isWritten;
}
