#pragma once

#include <libraw/libraw.h>

#include <memory>

// LibRaw, but for sensors with six by six colors, which it interpolates on one core: 24 megapixels
// would take twelve seconds.
class CameraRaw : public LibRaw {
public:
    CameraRaw();

    std::unique_ptr<LibRaw_abstract_datastream> stream; // the open file

    bool isUnpacking() const { return imgdata.rawdata.raw_alloc; }
    void countError() { ++libraw_internal_data.unpacker_data.data_error; }

private:
    void interpolateInStrips();
    void interpolateStrip(ushort (*pixels)[4], int height);
};
