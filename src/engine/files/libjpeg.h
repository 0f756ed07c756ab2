#pragma once

#include <QString>

#include <cstdio>

#include <jpeglib.h>

// Thrown where libjpeg would end the program.
struct JpegError {
    QString text;
};

[[noreturn]] inline void throwJpegError(j_common_ptr jpeg)
{
    char text[JMSG_LENGTH_MAX];
    jpeg->err->format_message(jpeg, text);
    throw JpegError{text};
}
