#pragma once

#include <QFileIconProvider>
#include <QSortFilterProxyModel>

#include <functional>

// A document may be a folder. To the photographer it is one thing, like a file: a picture that got
// inside would be gone as soon as the document is saved again.
bool isPackage(const QString& path);

// Makes packages look like files in a file panel. Asked on another thread.
class PackageIcons : public QFileIconProvider {
public:
    PackageIcons();

    using QFileIconProvider::icon;
    QIcon icon(const QFileInfo& item) const override;
    QString type(const QFileInfo& item) const override;

private:
    const QIcon m_icon;
    const QString m_type;
};

// The files of a file panel without the packages that can't be chosen there.
class FilesWithoutPackages : public QSortFilterProxyModel {
public:
    FilesWithoutPackages(std::function<bool(const QString& path)> canChoose, QObject* parent);

    void sort(int column, Qt::SortOrder order) override;

protected:
    bool filterAcceptsRow(int row, const QModelIndex& folder) const override;

private:
    const std::function<bool(const QString& path)> m_canChoose;
};
