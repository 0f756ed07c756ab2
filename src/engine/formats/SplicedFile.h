#pragma once

#include <QFile>

#include <OpenImageIO/filesystem.h>

// A picture file as OpenImageIO sees it: parts of the real one, with other bytes in between. That
// library trusts the lengths in color profiles and in the layers of Photoshop files, where one
// damaged byte would end the program, so it gets to see neither.
class SplicedFile : public OIIO::Filesystem::IOProxy {
public:
    explicit SplicedFile(const QString& path);

    QFile file;
    QByteArray icc; // what was left out

    void add(const QByteArray& bytes);
    void addFromFile(qint64 start, qint64 end);
    bool isEmpty() const { return m_parts.empty(); }

    const char* proxytype() const override { return "spliced"; }
    size_t size() const override { return size_t(m_size); }
    size_t read(void* data, size_t size) override;
    size_t pread(void* data, size_t size, int64_t offset) override;

private:
    struct Part {
        qint64 start = 0, size = 0;
        QByteArray bytes; // empty: in the file,
        qint64 place = 0; // here
    };

    std::vector<Part> m_parts;
    qint64 m_size = 0;
};

// Fill an empty one, as far as there is something to leave out, or to say what a TIFF file leaves
// unsaid. False for damaged files, and for colors that can't be read.
bool splicePng(SplicedFile&);
void spliceTiff(SplicedFile&);
bool splicePhotoshop(SplicedFile&);

// False where a value in its header claims to be longer than the file: the library would fill the
// memory with it.
bool isSoundOpenExr(QFile&);

// False where it claims more pixels than it has room for, or to be packed in a way that they can't
// be: the library would fill the memory or end the program.
bool isSoundBitmap(QFile&);
