#include "dialogs/packages.h"

#include "resources/KXSLocalization.h"

#include <QFileSystemModel>

bool isPackage(const QString& path) { return QFileInfo::exists(path + "/Contents/PkgInfo"); }

// ---- looks

PackageIcons::PackageIcons()
    : m_icon(icon(File))
    , m_type(localized("Document"))
{
}

QIcon PackageIcons::icon(const QFileInfo& item) const
{
    return isPackage(item.filePath()) ? m_icon : QFileIconProvider::icon(item);
}

QString PackageIcons::type(const QFileInfo& item) const
{
    return isPackage(item.filePath()) ? m_type : QFileIconProvider::type(item);
}

// ---- what is shown

FilesWithoutPackages::FilesWithoutPackages(
    std::function<bool(const QString& path)> canChoose, QObject* parent)
    : QSortFilterProxyModel(parent)
    , m_canChoose(std::move(canChoose))
{
}

// The source model sorts better: folders come first and sizes are numbers.
void FilesWithoutPackages::sort(int column, Qt::SortOrder order)
{
    sourceModel()->sort(column, order);
}

bool FilesWithoutPackages::filterAcceptsRow(int row, const QModelIndex& folder) const
{
    const auto* files = static_cast<const QFileSystemModel*>(sourceModel());
    const QString path = files->filePath(files->index(row, 0, folder));
    return !isPackage(path) || m_canChoose(path);
}
