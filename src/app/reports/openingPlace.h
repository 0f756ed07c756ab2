#pragma once

class KXTrackUserAction;

// Pictures are opened and batches begun in several places. From now on both are reported under the
// place of this event.
void reportOpeningUnderPlaceOf(const KXTrackUserAction& event);
