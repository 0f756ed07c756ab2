#pragma once

#include "files/replacing.h"

#include <QDirIterator>

#include <map>
#include <string>

// A folder as a test sees it: every path in it with the contents of the file. Folders end in "/".
using Tree = std::map<std::string, std::string>;

inline Tree treeAt(const QString& folder)
{
    Tree tree;
    for (QDirIterator items(folder, allItems, QDirIterator::Subdirectories); items.hasNext();) {
        QFile file(items.next());
        const std::string path = QDir(folder).relativeFilePath(file.fileName()).toStdString();
        if (items.fileInfo().isDir())
            tree[path + '/'];
        else if (file.open(QIODevice::ReadOnly))
            tree[path] = file.readAll().toStdString();
    }
    return tree;
}

inline void makeTree(const QString& folder, const Tree& tree)
{
    for (const auto& [name, contents] : tree) {
        const QString path = folder + '/' + QString::fromStdString(name);
        QDir().mkpath(path.section('/', 0, -2));
        QFile file(path);
        if (!path.endsWith('/') && file.open(QIODevice::WriteOnly))
            file.write(contents.data(), contents.size());
    }
}
