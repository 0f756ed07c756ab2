#include "picturefiles/openjpeg.h"

#include <QThread>

void prepareCodec(opj_codec_t* codec, bool isLarge, QString& failure)
{
    opj_set_error_handler(
        codec,
        [](const char* text, void* reason) {
            if (auto& first = *static_cast<QString*>(reason); first.isEmpty())
                first = QString(text).trimmed();
        },
        &failure);
    if (isLarge)
        opj_codec_set_threads(codec, QThread::idealThreadCount());
}
