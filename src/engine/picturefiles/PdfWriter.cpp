#include "picturefiles/PictureWriter.h"
#include "picturefiles/libjpeg.h"
#include "picturefiles/metadataBlocks.h"

namespace {

// The objects of a PDF file, which its end lists by their places.
class PdfFile {
public:
    void add(const QByteArray& dictionary, const QByteArray& stream = {})
    {
        m_places.push_back(m_data.size());
        m_data += QByteArray::number(m_places.size()) + " 0 obj\n<< " + dictionary;
        if (stream.isEmpty())
            m_data += " >>\nendobj\n";
        else
            m_data += " /Length " + QByteArray::number(stream.size()) + " >>\nstream\n" + stream
                + "\nendstream\nendobj\n";
    }

    QByteArray finished() const
    {
        const QByteArray count = QByteArray::number(m_places.size() + 1);
        QByteArray end = "xref\n0 " + count + "\n0000000000 65535 f \n";
        for (const qsizetype place : m_places)
            end += QByteArray::number(place).rightJustified(10, '0') + " 00000 n \n";
        end += "trailer\n<< /Size " + count + " /Root 1 0 R >>\nstartxref\n"
            + QByteArray::number(m_data.size()) + "\n%%EOF\n";
        return m_data + end;
    }

private:
    QByteArray m_data = "%PDF-1.4\n%\xe2\xe3\xcf\xd3\n"; // the second line tells that it isn't text
    std::vector<qsizetype> m_places;
};

}

// These files have no place for EXIF data but as XMP.
static QByteArray xmpOf(PictureMetadata metadata)
{
    Exiv2::copyExifToXmp(metadata.exif, metadata.xmp);
    for (const auto& [tag, name] : {std::pair("Exif.Photo.LensModel", "Xmp.aux.Lens"),
             std::pair("Exif.Photo.BodySerialNumber", "Xmp.aux.SerialNumber")}) // left out by it
        if (const QString text = metadata.text(tag); !text.isEmpty())
            metadata.xmp[name] = text.toStdString();
    return xmpBlock(metadata);
}

// One page of the picture's size.
static QByteArray pdfOf(const WrittenPicture& picture)
{
    WrittenPicture jpeg = picture;
    jpeg.metadata = {};
    jpeg.icc = {};
    const double points = 72 / (picture.density.x > 0 ? picture.density.dotsPerInch() : 300);
    const QByteArray width = QByteArray::number(picture.pixels.cols * points, 'f', 3);
    const QByteArray height = QByteArray::number(picture.pixels.rows * points, 'f', 3);
    const bool isGrey = picture.pixels.channels() == 1;
    const QByteArray colors = isGrey ? "/DeviceGray" : "[/ICCBased 7 0 R]";

    PdfFile file;
    file.add("/Type /Catalog /Pages 2 0 R /Metadata 6 0 R");
    file.add("/Type /Pages /Kids [3 0 R] /Count 1");
    file.add("/Type /Page /Parent 2 0 R /MediaBox [0 0 " + width + ' ' + height
        + "] /Contents 4 0 R /Resources << /XObject << /Picture 5 0 R >> >>");
    file.add({}, width + " 0 0 " + height + " 0 0 cm /Picture Do");
    file.add("/Type /XObject /Subtype /Image /Width " + QByteArray::number(picture.pixels.cols)
            + " /Height " + QByteArray::number(picture.pixels.rows)
            + " /BitsPerComponent 8 /Filter /DCTDecode /ColorSpace " + colors,
        encodedJpeg(jpeg));
    file.add("/Type /Metadata /Subtype /XML", xmpOf(picture.metadata));
    if (!isGrey)
        file.add("/N 3 /Alternate /DeviceRGB", picture.icc);
    return file.finished();
}

Result<> writePdf(const WrittenPicture& picture, const QString& path)
{
    try {
        return writeData(pdfOf(picture), path);
    } catch (const JpegError& error) {
        return Failure{error.text};
    }
}
