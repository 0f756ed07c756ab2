#include "Picture.h"

#include <stdexcept>

#include <tiffio.h>

Picture::Picture(const char* path)
    : m_file(TIFFOpen(path, "r+"), TIFFClose)
{
    uint32_t width = 0, height = 0;
    uint16_t bits = 0, channels = 0;
    const bool isFitting = m_file && TIFFGetField(m_file.get(), TIFFTAG_IMAGEWIDTH, &width)
        && TIFFGetField(m_file.get(), TIFFTAG_IMAGELENGTH, &height)
        && TIFFGetField(m_file.get(), TIFFTAG_BITSPERSAMPLE, &bits)
        && TIFFGetField(m_file.get(), TIFFTAG_SAMPLESPERPIXEL, &channels) && bits == 16
        && channels == 3;
    if (!isFitting)
        throw std::runtime_error("This is no picture of the editor.");
    pixels.create(int(height), int(width), CV_16UC3);
    if (!forEachStrip(TIFFReadEncodedStrip))
        throw std::runtime_error("The picture can't be read.");
}

template <class Transfer> bool Picture::forEachStrip(Transfer transfer)
{
    uint32_t rows = 0;
    TIFFGetFieldDefaulted(m_file.get(), TIFFTAG_ROWSPERSTRIP, &rows);
    for (uint32_t row = 0, strip = 0; row < uint32_t(pixels.rows); row += rows, ++strip) {
        const tsize_t size = TIFFVStripSize(m_file.get(), std::min(rows, pixels.rows - row));
        if (transfer(m_file.get(), strip, pixels.ptr(int(row)), size) != size)
            return false;
    }
    return true;
}

std::string Picture::profile() const
{
    uint32_t size = 0;
    const char* data = nullptr;
    TIFFGetField(m_file.get(), TIFFTAG_ICCPROFILE, &size, &data);
    return {data, size};
}

bool Picture::save() { return forEachStrip(TIFFWriteEncodedStrip) && TIFFFlush(m_file.get()); }
