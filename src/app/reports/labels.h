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

namespace KXTrackedToolName {
inline constexpr char gradienMask[] = "Gradient Mask";
inline constexpr char radialMask[] = "Radial Mask";
inline constexpr char maskingBrush[] = "Masking Brush";
inline constexpr char luminosityMaskCreation[] = "Create Luminosity Mask";
inline constexpr char transform[] = "Transform";
inline constexpr char lensCorrection[] = "Lens Correction";
}

namespace KXTrackedPluginName {
inline constexpr char veltrix[] = "Veltrix";
inline constexpr char pyrelle[] = "Pyrelle";
inline constexpr char gravane[] = "Gravane";
inline constexpr char mendrik[] = "Mendrik";
inline constexpr char zentaro[] = "Zentaro";
inline constexpr char nearfoldPro[] = "Nearfold Pro";
inline constexpr char stilmere[] = "Stilmere";
}

namespace KXTrackedExportName {
inline constexpr char exportedToImage[] = "Exported To Image";
inline constexpr char shareToMail[] = "Share to Mail";
inline constexpr char shareToMessages[] = "Share to Messages";
inline constexpr char shareToTwitter[] = "Share to Twitter";
inline constexpr char shareToFacebook[] = "Share to Facebook";
inline constexpr char shareToFlickr[] = "Share to Flickr";
inline constexpr char shareToSmugMug[] = "Share to SmugMug";
inline constexpr char shareTo500px[] = "Share to 500px";
}

namespace KXTrackedEventLabel {
inline constexpr char raw[] = "RAW";
inline constexpr char nonRAW[] = "non-RAW";
inline constexpr char processed[] = "Processed";
inline constexpr char canceled[] = "Canceled";
inline constexpr char openSampleImage[] = "Open Sample Image";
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
