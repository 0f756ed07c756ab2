#include "files/openjpeg.h"

#include <QThread>

void prepareCodec(opj_codec_t* codec, QString& failure)
{
    opj_set_error_handler(
        codec,
        [](const char* text, void* reason) {
            if (auto& first = *static_cast<QString*>(reason); first.isEmpty())
                first = QString(text).trimmed();
        },
        &failure);
    opj_codec_set_threads(codec, QThread::idealThreadCount());
}
