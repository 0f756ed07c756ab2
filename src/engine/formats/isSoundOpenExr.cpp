#include "formats/SplicedFile.h"

#include <QDataStream>

// Ends with zero and is short.
static QByteArray nextWord(QFile& file)
{
    const QByteArray start = file.peek(256);
    const QByteArray word = start.left(start.indexOf('\0'));
    file.skip(word.size() + 1);
    return word;
}

// A header is a list of names, each with a kind, the length of its value and the value. An empty
// name ends it, and another one the headers of a file with several pictures.
bool isSoundOpenExr(QFile& file)
{
    QDataStream stream(&file);
    stream.setByteOrder(QDataStream::LittleEndian);
    quint32 mark = 0, version = 0, length = 0;
    stream >> mark >> version;
    bool mayEnd = !(version & 0x1000); // a single picture
    while (!file.atEnd()) {
        const bool isEnd = nextWord(file).isEmpty();
        if (isEnd && mayEnd)
            return true;
        mayEnd = isEnd || !(version & 0x1000);
        if (isEnd)
            continue;
        nextWord(file);
        stream >> length;
        if (length > quint64(file.bytesAvailable()))
            return false;
        file.skip(length);
    }
    return false;
}
