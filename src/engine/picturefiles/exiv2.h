#pragma once

#include <QByteArray>

#include <exiv2/exiv2.hpp>

// What Exiv2 0.28 does in another way than 0.27.
#if EXIV2_TEST_VERSION(0, 28, 0)
inline void enableHeif() { } // always is
inline QByteArray bytesOf(const Exiv2::DataBuf& data)
{
    return {data.c_str(), qsizetype(data.size())};
}
inline QByteArray profileOf(const Exiv2::Image& image) { return bytesOf(image.iccProfile()); }
#else
inline void enableHeif() { Exiv2::enableBMFF(); }
inline QByteArray bytesOf(const Exiv2::DataBuf& data)
{
    return {reinterpret_cast<const char*>(data.pData_), data.size_};
}
inline QByteArray profileOf(Exiv2::Image& image) { return bytesOf(*image.iccProfile()); }
#endif
