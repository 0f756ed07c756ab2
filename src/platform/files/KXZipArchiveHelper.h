#pragma once

#include "basics/Result.h"

#include <QUrl>

class KXFileWrapper;

// Packs and unpacks on any thread. An archive comes from outside: one that holds links, files
// outside its own folder or more than it announces is refused, and nothing of it remains.
class KXZipArchiveHelper {
public:
    // Turns a saved document, which is a folder, into one file of the same name.
    static Result<> zipDocumentAtURL(const QUrl& url);

    // The same for a document that isn't on the disk yet; replaces what is at the path.
    static Result<> zipDocument(const KXFileWrapper& document, const QString& path);

    // The folder of such a document, in the temporary directory. The file stays as it is.
    static Result<QUrl> unzipDocumentAtURL(const QUrl& url);

    // One small file of an archive, at most 16 MB, without unpacking the others. Empty where it
    // isn't.
    static QByteArray fileInArchive(const QString& path, const QString& name);

    // Adds to the destination and replaces files there. The folder around it must exist. Damaged
    // files have the archive refused; whoever asks for their names gets what is left of them.
    static Result<> unzipFileAtPath(
        const QString& path, const QString& toDestination, QStringList* damaged = nullptr);
};
