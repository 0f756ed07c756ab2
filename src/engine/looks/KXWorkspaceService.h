#pragma once

#include <QString>

// Named sets of filters.
class KXWorkspaceService {
public:
    static QString defaultWorkspaceIdentifier(); // what a new picture starts with
    static void saveDefaultWorkspaceByIdentifier(const QString& identifier);
};
