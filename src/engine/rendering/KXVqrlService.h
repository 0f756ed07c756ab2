#pragma once

#include <QString>

class RenderCache;

// How many processors renders may use and how much they may remember.
class KXVqrlProcessorConfigManager {
public:
    // JSON with "threads" and "cacheMegabytes". What is missing keeps its default, which fits the
    // machine. False and a reason for a file that can't be read; an empty path is none.
    static bool loadFromFile(const QString& path, QString* error = nullptr);
};

class KXVqrlService {
public:
    // Once, before the first processor, with the folder of the program's resources.
    static void vqrlInitWithResourcePath(const QString& path);
};

RenderCache& sharedRenderCache(); // of all pictures
