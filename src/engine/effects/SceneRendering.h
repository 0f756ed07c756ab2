#pragma once

#include "effects/Effect.h"

// How the light of a scene becomes display values.

// As the camera would show it. A camera profile's own tone curve takes the place of ours: display
// light, 0 to 1, for evenly spaced light from 0 to 1; nothing lies beyond.
TileWork plainRendering(const PictureInfo& picture, std::vector<float> toneCurve = {});

// Brings scenes of any range onto the display: large differences shrink, detail stays. Takes scene
// light or display values, as the picture has them. What has any exposure is changed much more and
// gets its brightness here.
TileWork toneMapping(const EffectInput& input, bool hasAnyExposure);

// A single photograph as its camera or its photographer made it: deep shadows open and detail grows
// a little. White and black stay, and so does the brightness of the whole.
TileWork toneOfPhotograph(const EffectInput& input);
