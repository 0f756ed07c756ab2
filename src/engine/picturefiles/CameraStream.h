#pragma once

#include "picturefiles/CameraRaw.h"

#include <QString>

// The file from which LibRaw reads. One that is damaged, copied only in part or on a lost disk ends
// the reading, where LibRaw by itself could end the program or go on for hours.
class CameraStream : public LibRaw_bigfile_datastream {
public:
    CameraStream(const QString& path, CameraRaw& raw);

    int seek(INT64 offset, int whence) override;
    int read(void* to, size_t size, size_t count) override;
    int eof() override;
    INT64 size() override;

private:
    bool isLost() const;
    bool isOfCanon() const;
    bool isOfFujifilm() const;

    CameraRaw& m_raw;
    int m_jumps = 0; // before it unpacks
};
