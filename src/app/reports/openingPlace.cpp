#include "reports/openingPlace.h"

#include "reports/events.h"

void reportOpeningUnderPlaceOf(const KXTrackUserAction& event)
{
    using namespace KXGenericAction;
    for (const UserEvent& opening : {openImageInRAWUndefined, batchProcessingProcessed}) {
        if (auto* appearance
            = KXTrackUserAction::appearanceForEventKeyed(opening().displayName())) {
            appearance->setScreen(event.screen());
            appearance->setCategory(event.category());
        }
    }
}
