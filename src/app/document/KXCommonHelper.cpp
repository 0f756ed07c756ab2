#include "document/KXCommonHelper.h"

#include "document/KXDocument.h"
#include "resources/KXBundle.h"

QStringList KXCommonHelper::extensionsForDocumentType(const QString& name)
{
    QStringList extensions;
    for (const QVariant& entry : appBundle().infoDictionary()["CFBundleDocumentTypes"].toList()) {
        const QVariantMap type = entry.toMap();
        if (name.isEmpty() || type["CFBundleTypeName"] == name)
            extensions += type["CFBundleTypeExtensions"].toStringList();
    }
    return extensions;
}

QStringList KXCommonHelper::imageExtensions() { return extensionsForDocumentType(kImageType); }

QString KXCommonHelper::documentExtension()
{
    return extensionsForDocumentType(kDocumentType).value(0);
}

bool KXCommonHelper::isAllowedDocumentExtension(const QString& extension)
{
    return extensionsForDocumentType(kDocumentType).contains(extension.toLower());
}
