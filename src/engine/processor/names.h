#pragma once

#include "layers/StateChange.h"
#include "notifications/Notice.h"

// Notifications with the processor as their object. Some names stand for the kind of a state
// change.

// After every change of the picture, once per call.
inline constexpr Notice<StateChange> kKXImageProcessorStateDidChange{
    "kKXImageProcessorStateDidChange"};

inline constexpr char kKXImageProcessorLoadStateDidChangeNotification[]
    = "kKXImageProcessorLoadStateDidChangeNotification";
inline constexpr char kKXImageProcessorImageDidLoad[] = "kKXImageProcessorImageDidLoad";
inline constexpr char kKXImageProcessorInitializedByDefaultState[]
    = "kKXImageProcessorInitializedByDefaultState"; // loaded without stored history
inline constexpr char kKXImageProcessorIninitialLayerUpdated[]
    = "kKXImageProcessorIninitialLayerUpdated";

inline constexpr char kKXImageProcessorDidUpdate[] = "kKXImageProcessorDidUpdate";
inline constexpr char KXImageProcessorDidStartProcessingNotification[]
    = "KXImageProcessorDidStartProcessingNotification";
inline constexpr char KXImageProcessorDidEndProcessingNotification[]
    = "KXImageProcessorDidEndProcessingNotification";

inline constexpr char kKXImageProcessorActiveLayerDidChange[]
    = "kKXImageProcessorActiveLayerDidChange";
inline constexpr char kKXImageProcessorEditedLayerWillChange[]
    = "kKXImageProcessorEditedLayerWillChange";
inline constexpr char kKXImageProcessorEditedLayerDidChange[]
    = "kKXImageProcessorEditedLayerDidChange";
inline constexpr char kKXImageProcessorLayersListDidChange[]
    = "kKXImageProcessorLayersListDidChange";
inline constexpr char kKXImageProcessorLayersArrangementDidChange[]
    = "kKXImageProcessorLayersArrangementDidChange";

inline constexpr char kKXImageProcessorCropDescriptionWillChange[]
    = "kKXImageProcessorCropDescriptionWillChange";
inline constexpr char kKXImageProcessorCropDescriptionDidChange[]
    = "kKXImageProcessorCropDescriptionDidChange";
inline constexpr char kKXImageProcessorImageOrientationDidChange[]
    = "kKXImageProcessorImageOrientationDidChange";
inline constexpr char kKXImageProcessorMaskVisibilityDidChange[]
    = "kKXImageProcessorMaskVisibilityDidChange";
