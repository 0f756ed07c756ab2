#include "picturefiles/metadataBlocks.h"

// Leaves out a block that Exiv2 can't write because a camera or another program wrote nonsense.
template <class Encode> static QByteArray encoded(Encode encode)
{
    try {
        return encode();
    } catch (const std::exception&) {
        return {};
    }
}

QByteArray exifBlock(const PictureMetadata& metadata)
{
    return encoded([&] {
        Exiv2::Blob blob;
        Exiv2::ExifData exif = metadata.exif; // Exiv2 drops tags from it that it can't write
        if (!exif.empty())
            Exiv2::ExifParser::encode(blob, Exiv2::littleEndian, exif);
        return QByteArray(reinterpret_cast<const char*>(blob.data()), qsizetype(blob.size()));
    });
}

QByteArray xmpBlock(const PictureMetadata& metadata)
{
    return encoded([&] {
        std::string packet;
        if (!metadata.xmp.empty())
            Exiv2::XmpParser::encode(packet, metadata.xmp);
        return QByteArray::fromStdString(packet);
    });
}

QByteArray iptcBlock(const PictureMetadata& metadata)
{
    return encoded([&] {
        if (metadata.iptc.empty())
            return QByteArray();
        return bytesOf(Exiv2::IptcParser::encode(metadata.iptc));
    });
}

QByteArray photoshopBlock(quint16 identifier, const QByteArray& data)
{
    QByteArray block = "8BIM";
    append(block, identifier);
    append(block, quint16(0)); // no name
    append(block, quint32(data.size()));
    block += data;
    if (data.size() % 2)
        block.append('\0');
    return block;
}
