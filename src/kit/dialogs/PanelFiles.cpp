#include "dialogs/PanelFiles.h"

#include "dialogs/packages.h"

#include <QFileSystemModel>

static constexpr int kThumbnailSide = 320; // pixels: enough for a large cell on a fine screen

PanelFiles::PanelFiles(CanChoose canChoose, ThumbnailReader reader, QObject* parent)
    : QSortFilterProxyModel(parent)
    , m_canChoose(std::move(canChoose))
    , m_thumbnails(std::move(reader), kThumbnailSide, [this](const QString& path) {
        const QModelIndex index = mapFromSource(files()->index(path));
        Q_EMIT dataChanged(index, index, {Qt::DecorationRole});
    })
{
}

const QFileSystemModel* PanelFiles::files() const
{
    return static_cast<const QFileSystemModel*>(sourceModel());
}

QVariant PanelFiles::data(const QModelIndex& index, int role) const
{
    if (role != Qt::DecorationRole || index.column() > 0)
        return QSortFilterProxyModel::data(index, role);
    const QString path = index.data(QFileSystemModel::FilePathRole).toString();
    const bool isFolder = files()->isDir(mapToSource(index)) && !m_canChoose(path);
    return isFolder ? m_thumbnails.iconOfFolder() : m_thumbnails.iconOfFile(path);
}

// The source model sorts better: folders come first and sizes are numbers.
void PanelFiles::sort(int column, Qt::SortOrder order) { sourceModel()->sort(column, order); }

bool PanelFiles::filterAcceptsRow(int row, const QModelIndex& folder) const
{
    const QString path = files()->filePath(files()->index(row, 0, folder));
    return !isPackage(path) || m_canChoose(path);
}
