#include "dialogs/packages.h"

static bool isPlugin(const QString& path)
{
    return path.endsWith(".plugin") && QFileInfo::exists(path + "/manifest.json");
}

bool isPackage(const QString& path)
{
    return QFileInfo::exists(path + "/Contents/PkgInfo") || isPlugin(path);
}

QString extensionOf(const QString& name, const QStringList& types)
{
    for (const QString& type : types) {
        if (name.endsWith('.' + type, Qt::CaseInsensitive))
            return name.right(type.size() + 1);
    }
    return {};
}

bool isPlainFolder(const QString& path, const QStringList& documentTypes)
{
    return QFileInfo(path).isDir() && !isPackage(path)
        && extensionOf(path, documentTypes).isEmpty();
}

QString PackageTypes::type(const QFileInfo& item) const
{
    const QString path = item.filePath();
    return isPlugin(path) ? m_plugin : isPackage(path) ? m_document : QFileIconProvider::type(item);
}
