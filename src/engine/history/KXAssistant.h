#pragma once

#include "files/KXFileManager.h"

class KXAssistant {
public:
    // Where the editor keeps what lives from run to run.
    static QString kxAppContainerPath() { return KXFileManager::containerDirectory(); }
};
