#include "document/turning.h"

#include "document/KXDocument.h"
#include "document/KXMode.h"
#include "hosts/KXSPluginModeManager.h"

bool canTurnPicture(KXDocument& document)
{
    return document.appState()->isCurrentMode({KXModeBrush, KXModeHand, KXModeCrop})
        && !KXSPluginModeManager::sharedManager().needsSameSize();
}
