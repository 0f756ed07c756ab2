#include "layers/filters.h"

#include <algorithm>

static FilterKind filter(const QString& shortIdentifier, const char* name, const char* category,
    const char* tooltip, QStringList effects, QStringList subLayers = {})
{
    return {.identifier = shortIdentifier + "AdjustmentLayer",
        .name = name,
        .effects = std::move(effects),
        .subLayers = std::move(subLayers),
        .categories = {category},
        .tooltip = tooltip,
        .picture = shortIdentifier.toLower()};
}

static std::vector<FilterKind> makeFilterKinds()
{
    const char *essential = "Essential", *fixers = "Issue Fixers", *professional = "Professional",
               *creative = "Creative";
    FilterKind develop = filter("Develop", "Develop", essential,
        "Lens, perspective and development", {"VQRLLensCorrectionEffect"},
        {"LensCorrectionAdjustmentSubLayer", "DevelopToneAdjustmentSubLayer"});
    develop.categories << "Develop";
    develop.rawName = "RAW Develop";
    develop.isDevelopment = true;
    FilterKind tone
        = filter("HDRBasic", "Tone", essential, "Exposure, contrast, highlights and shadows",
            {"VQRLToneEffect", "VQRLHighlightsEffect", "VQRLBlackWhiteEffect"});
    tone.staysOpen = true;
    FilterKind dodgeAndBurn = filter("DodgeBurn", "Dodge & Burn", professional,
        "Paint light and shade", {"VQRLDodgeBurnEffect"}, {"DodgeBurnGroupAdjustmentSubLayer"});
    dodgeAndBurn.isPainted = true;
    FilterKind focusBlur = filter("FocusBlur", "Focus Blur", creative,
        "Blurs the background: all but an oval that you place", {"VQRLFocusBlurEffect"});
    focusBlur.categories << "Veltrix 2019";
    FilterKind blackAndWhite = filter("BlackWhite", "Black & White", professional,
        "Black and white with colored filters", {"VQRLBWChannelsEffect"});
    blackAndWhite.isNeutral = false;

    return {
        tone,
        filter("WhiteBalance", "White Balance", essential,
            "Makes the light of the scene warmer, cooler or neutral", {"VQRLWhiteBalanceEffect"}),
        filter("Color", "Color", essential, "Stronger or calmer colors", {"VQRLColorEffect"}),
        filter("Denoise", "Denoise", fixers, "Removes grain and colored specks",
            {"VQRLDenoiseEffect", "VQRLDenoiseLaplacianEffect"}),
        filter("SkinSoftener", "Skin Softener", fixers,
            "Smooths skin and leaves eyes and hair crisp", {"VQRLSkinSoftenerEffect"}),
        filter("Structure", "Structure", essential, "Brings out or calms fine and medium detail",
            {"VQRLDetailsEffect"}),
        filter("Haze", "Haze", fixers, "Clears haze or adds mist", {"VQRLHazeEffect"}),
        filter("ColorRanges", "Color Ranges", professional,
            "Hue, saturation and lightness of single colors", {"VQRLColorRangesEffect"}),
        blackAndWhite,
        filter("Curves", "Curves", essential, "Tone curves for the picture and each channel",
            {"VQRLCurveEffect"}),
        filter("ColorBalance", "Color Balance", professional,
            "Tints shadows, midtones and highlights", {"VQRLColorBalanceEffect"}),
        filter("SplitToning", "Split Toning", professional,
            "One hue for highlights, another for shadows", {"VQRLSplitToningEffect"}),
        filter("PhotoFilter", "Photo Filter", creative, "A colored glass before the lens",
            {"VQRLPhotoFilterEffect"}),
        filter("LUTMapping", "LUT Mapping", professional, "Colors from a lookup table file",
            {"VQRLLUTMappingEffect"}),
        filter("AdjustableGradient", "Adjustable Gradient", professional,
            "Different settings above and below a line", {"VQRLAdjustableGraduatedEffect"}),
        filter("TopBottomLighting", "Top & Bottom Lighting", professional,
            "Brightens or darkens sky and ground", {"VQRLToolGraduatedNaturalDensityEffect"}),
        filter("BiColorToning", "Bi-Color Toning", creative, "Two colors that meet along a line",
            {"VQRLBiColorEffect"}),
        dodgeAndBurn,
        filter("TextureOverlay", "Texture Overlay", creative,
            "Lays a picture file over the photograph", {"VQRLTextureOverlayEffect"}),
        filter("SunRays", "Sunrays", creative, "Rays of light from a point that you place",
            {"VQRLSunLightRaysEffect"}),
        filter("Glow", "Glow", creative, "Soft light around bright places", {"VQRLGlowEffect"}),
        filter(
            "Vignette", "Vignette", essential, "Darker or lighter edges", {"VQRLVignetteEffect"}),
        filter("Grain", "Film Grain", creative, "The grain of film", {"VQRLGrainEffect"}),
        filter("Sharpen", "Sharpen", fixers, "Crisp edges, last of all", {"VQRLSharpenEffect"}),

        filter("SolidColor", "Solid Color", "Utility", "A plain color, for masks and blend modes",
            {"VQRLSolidColorEffect"}),
        focusBlur,
        develop,
        filter("StilmereEffect", "Noise Reduction", "Internal", "Used by the noise reduction tool",
            {"VQRLStilmereEffect"}),

        {.identifier = "DodgeBurnGroupAdjustmentSubLayer",
            .name = "Dodge & Burn",
            .effects = {},
            .subLayers = {"SolidColorAdjustmentLayer", "SolidColorAdjustmentLayer"},
            .startsEnabled = false}, // until something is painted
        {"LensCorrectionAdjustmentSubLayer", "Lens Correction", {"VQRLLensCorrectionEffect"}},
        {.identifier = "DevelopToneAdjustmentSubLayer",
            .name = "Develop",
            .effects = {"VQRLWhiteBalanceEffect", "VQRLDevelopCommonEffect"},
            .hasRawEffects = true},
    };
}

const std::vector<FilterKind>& filterKinds()
{
    static const std::vector<FilterKind> kinds = makeFilterKinds();
    return kinds;
}

std::span<const FilterKind> defaultFilters()
{
    const auto next = std::find_if(filterKinds().begin(), filterKinds().end(),
        [](const FilterKind& kind) { return kind.categories.contains("Utility"); });
    return {filterKinds().begin(), next};
}

const FilterKind* filterKind(const QString& identifier)
{
    const auto found = std::find_if(filterKinds().begin(), filterKinds().end(),
        [&](const FilterKind& kind) { return kind.identifier == identifier; });
    return found == filterKinds().end() ? nullptr : &*found;
}

const FilterKind& developmentFilter()
{
    static const FilterKind& kind
        = *std::ranges::find_if(filterKinds(), &FilterKind::isDevelopment);
    return kind;
}
