#pragma once

#include "resources/KXSLocalization.h"

#include <QFileIconProvider>

// A document may be a folder, and a plug-in always is one. To the photographer it is one thing,
// like a file: a picture that got inside would be gone as soon as the document is saved again.
bool isPackage(const QString& path);

// A folder to look into: neither a package nor a document of one of these types.
bool isPlainFolder(const QString& path, const QStringList& documentTypes);

// With its dot; empty when the name has none of these types.
QString extensionOf(const QString& name, const QStringList& types);

// Calls packages in a file panel what they are. Asked on another thread.
class PackageTypes : public QFileIconProvider {
public:
    QString type(const QFileInfo& item) const override;

private:
    const QString m_document = localized("Document"), m_plugin = localized("Plugin");
};
