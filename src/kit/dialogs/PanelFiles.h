#pragma once

#include "dialogs/FileThumbnails.h"

#include <QSortFilterProxyModel>

class QFileSystemModel;

// The files of a file panel: pictures show what is in them, and packages that can't be chosen there
// are hidden.
class PanelFiles : public QSortFilterProxyModel {
public:
    using CanChoose = std::function<bool(const QString& path)>;
    PanelFiles(CanChoose canChoose, ThumbnailReader reader, QObject* parent);

    QVariant data(const QModelIndex& index, int role) const override;
    void sort(int column, Qt::SortOrder order) override;

protected:
    bool filterAcceptsRow(int row, const QModelIndex& folder) const override;

private:
    const QFileSystemModel* files() const;

    const CanChoose m_canChoose;
    mutable FileThumbnails m_thumbnails; // are read when they are asked for
};
