#include "dialogs/packages.h"

bool isPackage(const QString& path) { return QFileInfo::exists(path + "/Contents/PkgInfo"); }

QString PackageTypes::type(const QFileInfo& item) const
{
    return isPackage(item.filePath()) ? m_type : QFileIconProvider::type(item);
}
