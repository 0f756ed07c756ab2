#pragma once

// Texts that tell apart the events of one key.

namespace KXTrackedAppLaunchMode {
inline constexpr char asStandalone[] = "as Standalone";
inline constexpr char asPluginPhotoshop[] = "as Plugin - Photoshop";
inline constexpr char asPluginPhotoshopElements[] = "PSElementsPlugin";
inline constexpr char asPluginPhotos[] = "as Plugin - Photos";
inline constexpr char asPluginLightroom[] = "as Plugin - Lightroom";
inline constexpr char asPluginAperture[] = "as Plugin - Aperture";
}

namespace KXTrackedEventLabel {
inline constexpr char exportedToImage[] = "Exported To Image";
inline constexpr char raw[] = "RAW";
inline constexpr char nonRAW[] = "non-RAW";
inline constexpr char processed[] = "Processed";
inline constexpr char apply[] = "Apply";
inline constexpr char cancel[] = "Cancel";
inline constexpr char resetAll[] = "Reset All";
}

namespace KXTrackedLayerName {
inline constexpr char adjustmentLayer[] = "New Adjustment Layer";
inline constexpr char imageLayer[] = "New Image Layer";
inline constexpr char originalImageLayer[] = "New Original Image Layer";
inline constexpr char hdrBrackerLayer[] = "New HDR Bracket Layer";
}
