#include "dialogs/packages.h"

static bool isPlugin(const QString& path)
{
    return path.endsWith(".plugin") && QFileInfo::exists(path + "/manifest.json");
}

bool isPackage(const QString& path)
{
    return QFileInfo::exists(path + "/Contents/PkgInfo") || isPlugin(path);
}

QString PackageTypes::type(const QFileInfo& item) const
{
    const QString path = item.filePath();
    return isPlugin(path) ? m_plugin : isPackage(path) ? m_document : QFileIconProvider::type(item);
}
