#pragma once

#include <QString>

#include <cstdio>
#include <new>

#include <jpeglib.h>

#include <jerror.h>

// Thrown where libjpeg would end the program, unless the memory was the reason.
struct JpegError {
    QString text;
};

[[noreturn]] inline void throwJpegError(j_common_ptr jpeg)
{
    if (jpeg->err->msg_code == JERR_OUT_OF_MEMORY)
        throw std::bad_alloc();
    char text[JMSG_LENGTH_MAX];
    jpeg->err->format_message(jpeg, text);
    throw JpegError{text};
}
