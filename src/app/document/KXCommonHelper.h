#pragma once

#include <QStringList>

// Extensions of the files that the program opens, as resources/Info.plist declares them.
class KXCommonHelper {
public:
    // Of one kind, as kImageType; without a name of all.
    static QStringList extensionsForDocumentType(const QString& name = {});
    static QStringList imageExtensions();

    static QString documentExtension(); // of the editor's own documents
    static bool isAllowedDocumentExtension(const QString& extension); // minds the letter case
};
