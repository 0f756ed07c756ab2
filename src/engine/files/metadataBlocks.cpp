/*
 * Packs metadata into the bytes that picture files embed. The first three functions encode EXIF,
 * XMP and IPTC with Exiv2 and give an empty array where there is nothing, so callers can leave
 * that block out; photoshopBlock wraps such bytes for a Photoshop file.
 */
#include "files/metadataBlocks.h"

QByteArray exifBlock(const PictureMetadata& metadata)
{
    if (metadata.exif.empty())
        return {};
    Exiv2::Blob blob;
    Exiv2::ExifParser::encode(blob, Exiv2::littleEndian, metadata.exif);
    return {reinterpret_cast<const char*>(blob.data()), qsizetype(blob.size())};
}

QByteArray xmpBlock(const PictureMetadata& metadata)
{
    std::string packet;
    // Without entries the packet stays empty; encoding would otherwise produce an empty shell.
    if (!metadata.xmp.empty())
        Exiv2::XmpParser::encode(packet, metadata.xmp);
    return QByteArray::fromStdString(packet);
}

QByteArray iptcBlock(const PictureMetadata& metadata)
{
    if (metadata.iptc.empty())
        return {};
    const Exiv2::DataBuf data = Exiv2::IptcParser::encode(metadata.iptc);
    return {reinterpret_cast<const char*>(data.pData_), data.size_};
}

QByteArray photoshopBlock(quint16 identifier, const QByteArray& data)
{
    QByteArray block = "8BIM";
    append(block, identifier);
    append(block, quint16(0)); // no name
    append(block, quint32(data.size()));
    block += data;
    // Blocks start at even places. The length written above leaves the filling byte out: 5 bytes
    // of data are told as 5 but take 6.
    if (data.size() % 2)
        block.append('\0');
    return block;
}
