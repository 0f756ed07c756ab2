#pragma once

#include <QStringList>

// Extensions of the files that the program opens, most as resources/Info.plist declares them.
class KXCommonHelper {
public:
    // Of one kind, as kImageType; without a name of all.
    static QStringList extensionsForDocumentType(const QString& name = {});
    static QStringList imageExtensions();
    static QStringList lookupTableExtensions() { return {"cube", "3dl", "look", "csp"}; }

    static QString documentExtension(); // of the editor's own documents
    static bool isAllowedDocumentExtension(const QString& extension);
};
