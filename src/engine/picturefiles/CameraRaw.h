#pragma once

#include <QtGlobal>

#include <libraw/libraw.h>

#include <memory>

// LibRaw, but for sensors with six by six colors, which it interpolates on one core: 24 megapixels
// would take twelve seconds.
class CameraRaw : public LibRaw {
public:
    CameraRaw();

    std::unique_ptr<LibRaw_abstract_datastream> stream; // the open file
    bool isCutOff = false; // it ended before all pixels had come

    bool isUnpacking() const { return imgdata.rawdata.raw_alloc; }
    qint64 previewStart() const { return libraw_internal_data.internal_data.toffset; }

private:
    void interpolateInStrips();
    void interpolateStrip(ushort (*pixels)[4], int height);
};
