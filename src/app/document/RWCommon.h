#pragma once

#include "sliders/SliderValues.h"

#include <QString>
#include <QUrl>

#include <functional>
#include <memory>

class KXEffectParameter;
class KXImageEffect;
class KXLayer;
class KXSingleSliderPopoverController;
class QWidget;

// What a popover with one slider shows and tells.
struct SliderPopover {
    SliderValues values{0, 100, 0};
    double initialValue = 0;
    int additionalTopOffset = -10; // points to move down
    std::function<void(double value)> valueDidChangeBlock = {}; // for each step
    std::function<void()> valueDidEndChangingBlock = {};
    std::function<void()> popoverDidCloseBlock = {};
};

// Small services that many rooms share.
class RWCommon {
public:
    using Layer = std::shared_ptr<KXLayer>;

    // ---- texts

    // A picture is smaller than 50 x 50 pixels.
    static QString messageTextForMinImageSize();
    static QString informativeTextForMinImageSize();

    // ---- values: one range onto another, also beyond its ends

    static double mappedValue(
        double value, double oldMin, double oldMax, double newMin, double newMax);

    // ---- sliders

    // Opens below a button, which is no longer pushed once the popover closes. What it answers can
    // move the slider meanwhile.
    static std::shared_ptr<KXSingleSliderPopoverController> createAndPresentSingleSliderPopover(
        QWidget* anchorView, const SliderPopover& slider);

    // ---- filters of a layer and of its sublayers; null when there is none

    static std::shared_ptr<KXImageEffect> effectWithEffectIdentifier(
        const QString& identifier, const Layer& forLayer);
    static std::shared_ptr<KXEffectParameter> effectParameterWithIdentifier(
        const QString& identifier, const QString& effect, const Layer& forLayer);

    // ---- switches of the lens correction. Without a picture of its own a layer has none: they are
    // off and stay so.

    static bool fixLensDistortionEnabledForLayer(const Layer& layer);
    static void setFixLensDistortionEnabled(bool isEnabled, const Layer& forLayer);
    static bool removeChromaticAberrationEnabledForLayer(const Layer& layer);
    static void setRemoveChromaticAberrationEnabled(bool isEnabled, const Layer& forLayer);
    static bool defringeEnabledForLayer(const Layer& layer);
    static void setDefringeEnabled(bool isEnabled, const Layer& forLayer);

    // ---- the program

    static bool pluginsMenuAvailable(); // not while a host program waits for the picture
    static QString tiffHelperLaunchPath(); // the program that finishes TIFF files

    // ---- files

    static bool isRawImage(const QString& path); // of a camera; reads its beginning; any thread
    static QString sampleImageFolderPath();
    static bool isSampleImage(const QString& path);

    // Asks for a picture to lay over another one. The search begins where the last one was found,
    // else in the folder. Answers with an empty URL when none was chosen or when it can't be read,
    // which the user has been told then.
    static void selectCustomTexture(QWidget* window,
        std::function<void(const QUrl& texture)> completion, const QUrl& folder = {});
};
