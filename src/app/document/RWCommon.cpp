#include "document/RWCommon.h"

#include "defaults/KXUserDefaults.h"
#include "document/BuildFeatures.h"
#include "document/KXCommonHelper.h"
#include "document/KXLyrValidateURLs.h"
#include "hosts/KXSPluginModeManager.h"
#include "layers/KXLayer.h"
#include "menus/styles.h"
#include "picturefiles/PictureHeader.h"
#include "popovers/KXSuperPopoverController.h"
#include "resources/KXBundle.h"
#include "resources/KXSLocalization.h"
#include "sliders/KXSingleSliderPopoverController.h"

// ---- texts

QString RWCommon::messageTextForMinImageSize() { return localized("Incorrect image size"); }

QString RWCommon::informativeTextForMinImageSize()
{
    return localized("The minimum image size is 50x50 pixels.");
}

// ---- values

double RWCommon::mappedValue(
    double value, double oldMin, double oldMax, double newMin, double newMax)
{
    return (value - oldMin) * (newMax - newMin) / (oldMax - oldMin) + newMin;
}

// ---- sliders

static std::shared_ptr<KXSingleSliderPopoverController> makeSlider(const SliderPopover& slider)
{
    auto content = std::make_shared<KXSingleSliderPopoverController>();
    content->minValue = content->fillFromValue = slider.values.min;
    content->maxValue = slider.values.max;
    content->defaultValue = slider.values.def;
    content->initialValue = slider.initialValue;
    content->valueDidChangeBlock = slider.valueDidChangeBlock;
    content->valueDidEndChangingBlock = slider.valueDidEndChangingBlock;
    return content;
}

static KXSuperMenuSettings sliderPopoverSettings(int additionalTopOffset)
{
    KXSuperMenuSettings settings = applicationToolBarStyle();
    settings.offsetsFromPositionView = {4, 7, 4, additionalTopOffset + 10};
    settings.contentEdgeInsets = {11, 7, 11, 8};
    settings.borderWidth = 0;
    return settings;
}

std::shared_ptr<KXSingleSliderPopoverController> RWCommon::createAndPresentSingleSliderPopover(
    QWidget* anchorView, const SliderPopover& slider)
{
    const auto content = makeSlider(slider);
    auto popover = std::make_shared<KXSuperPopoverController>(content, anchorView->window());
    popover->settings = sliderPopoverSettings(slider.additionalTopOffset);
    popover->selectedItemRectForSuperPopover
        = [slider = content.get()] { return slider->selectedItemRectForSuperPopover(); };
    // An open popover is held by its own callback, and ends once closing has called that.
    popover->closeCallback
        = [popover, button = QPointer(qobject_cast<QAbstractButton*>(anchorView)),
              report = slider.popoverDidCloseBlock] {
              if (button)
                  button->setChecked(false);
              if (report)
                  report();
              popover->closeCallback = nullptr;
          };
    constexpr int below = 128;
    popover->presentPopoverFromRect(anchorView->rect(), anchorView, below);
    return content;
}

// ---- filters

std::shared_ptr<KXImageEffect> RWCommon::effectWithEffectIdentifier(
    const QString& identifier, const Layer& forLayer)
{
    if (!forLayer)
        return nullptr;
    for (const auto& effect : forLayer->effects()) {
        if (effect->identifier() == identifier)
            return effect;
    }
    for (const Layer& subLayer : forLayer->subLayers()) {
        if (auto effect = effectWithEffectIdentifier(identifier, subLayer))
            return effect;
    }
    return nullptr;
}

std::shared_ptr<KXEffectParameter> RWCommon::effectParameterWithIdentifier(
    const QString& identifier, const QString& effect, const Layer& forLayer)
{
    const auto found = effectWithEffectIdentifier(effect, forLayer);
    return found ? found->parameterWithIdentifier(identifier) : nullptr;
}

// ---- lens correction

static std::shared_ptr<KXEffectParameter> lensSwitch(
    const char* identifier, const RWCommon::Layer& layer)
{
    const RWCommon::Layer develop = layer ? layer->developLayer() : nullptr;
    if (!develop)
        return nullptr;
    return develop->effects().front()->parameterWithIdentifier(identifier);
}

static bool isOn(const std::shared_ptr<KXEffectParameter>& parameter)
{
    return parameter && parameter->value() > 0;
}

static void setOn(const std::shared_ptr<KXEffectParameter>& parameter, bool isOn)
{
    if (parameter)
        parameter->setValue(isOn ? parameter->discreteValuesMultiplier() : 0);
}

static constexpr char distortion[] = "AutoLensCorrectionOn";
static constexpr char aberration[] = "ChromaticAberrationOn";
static constexpr char fringes[] = "DefringeOn";

bool RWCommon::fixLensDistortionEnabledForLayer(const Layer& layer)
{
    return isOn(lensSwitch(distortion, layer));
}

void RWCommon::setFixLensDistortionEnabled(bool isEnabled, const Layer& forLayer)
{
    setOn(lensSwitch(distortion, forLayer), isEnabled);
}

bool RWCommon::removeChromaticAberrationEnabledForLayer(const Layer& layer)
{
    return isOn(lensSwitch(aberration, layer));
}

void RWCommon::setRemoveChromaticAberrationEnabled(bool isEnabled, const Layer& forLayer)
{
    setOn(lensSwitch(aberration, forLayer), isEnabled);
}

bool RWCommon::defringeEnabledForLayer(const Layer& layer)
{
    return isOn(lensSwitch(fringes, layer));
}

void RWCommon::setDefringeEnabled(bool isEnabled, const Layer& forLayer)
{
    setOn(lensSwitch(fringes, forLayer), isEnabled);
}

// ---- the program

bool RWCommon::pluginsMenuAvailable()
{
    return BuildFeatures::shared().plugins && !KXSPluginModeManager::sharedManager().isPluginMode();
}

QString RWCommon::tiffHelperLaunchPath()
{
    return QCoreApplication::applicationDirPath() + "/ombrix";
}

// ---- files

bool RWCommon::isRawImage(const QString& path) { return isCameraFile(path); }

QString RWCommon::sampleImageFolderPath() { return appBundle().pathForResource("Sample Image"); }

bool RWCommon::isSampleImage(const QString& path)
{
    const QFileInfo folder(QFileInfo(path).path()), samples(sampleImageFolderPath());
    // Names are compared first, as the disk of the picture may sleep.
    return !path.isEmpty() && folder.fileName() == samples.fileName() && folder == samples;
}

static constexpr char textureKey[] = "KXCustomTextureDirURL"; // the one that was chosen last

void RWCommon::selectCustomTexture(
    QWidget* window, std::function<void(const QUrl& texture)> completion, const QUrl& folder)
{
    const auto panel = std::make_shared<KXFilePanel>();
    const QUrl last = KXUserDefaults::standardUserDefaults().URLForKey(textureKey);
    panel->directory = (last.isEmpty() ? folder : last.adjusted(QUrl::RemoveFilename))
                           .adjusted(QUrl::StripTrailingSlash)
                           .toLocalFile();
    panel->allowedFileTypes = KXCommonHelper::imageExtensions();
    KXDialogs::shared().filePanel(panel, window, [=, window = QPointer(window)](bool ok) {
        if (!ok)
            return completion({});
        const QUrl texture = panel->URLs.front();
        KXUserDefaults::standardUserDefaults().setObject(texture.toString(), textureKey);
        KXLyrValidateURLs::validateURLs(
            {texture}, window, [=](bool isValid) { completion(isValid ? texture : QUrl()); });
    });
}
