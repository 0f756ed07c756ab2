#pragma once

#include <QString>

// Identifiers of effects that others than their own editors know.
class KXImageEffectID {
public:
    static QString textureOverlay() { return "VQRLTextureOverlayEffect"; }
    static QString lensCorrection() { return "VQRLLensCorrectionEffect"; }
    static QString whiteBalance() { return "VQRLWhiteBalanceEffect"; }
    static QString developCommon() { return "VQRLDevelopCommonEffect"; }
    static QString developCommonRaw() { return "VQRLRawDevelopCommonEffect"; }
    static QString denoise() { return "VQRLDenoiseEffect"; }
    static QString denoiseLaplacian() { return "VQRLDenoiseLaplacianEffect"; }
    static QString sharpen() { return "VQRLSharpenEffect"; }
    static QString details() { return "VQRLDetailsEffect"; }
};
