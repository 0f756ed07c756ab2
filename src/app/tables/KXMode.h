#pragma once

#include <QtGlobal>

// The modes of a document's window, one at a time: what the canvas shows and which tool has the
// pointer. The numbers are stored and sent, so they never change; rules and logs know each mode by
// the name it has here.
enum KXMode : quint64 {
    KXModeUnknown = 0, // a document that has just been made

    // Tools
    KXModeBrush = 1,
    KXModeHand = 2, // the resting mode, in which filters and layers are edited
    KXModeClone = 3,
    KXModeTransform = 4,
    KXModeErase = 5,
    KXModeDenoise = 6,
    KXModeCrop = 7,
    KXModeGradient = 9,
    KXModeRadial = 10,

    // The window works or waits
    KXModeOnboarding = 99,
    KXModeLoad = 100, // the start screen, then the picture on its way
    KXModeHDRMerge = 200,
    KXModeDocumentSwitch = 300,
    KXModeTransit = 500, // on the way from one mode to the next

    // Controls that a filter puts on the canvas
    KXModeVingette = 1001,
    KXModeBiColor = 1002,
    KXModeDodgeBurn = 1003,
    KXModeAdjGradient = 1005,
    KXModePipette = 1006,
    KXModeFilterLensCorrection = 1007,
    KXModeFilterTransform = 1008,
    KXModeSunLightRays = 1009,
};
