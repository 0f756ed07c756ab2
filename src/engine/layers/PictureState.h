#pragma once

#include "crop/HWNCropDescription.h"
#include "effects/Effect.h"
#include "pictures/MaskPixels.h"

#include <QMap>
#include <QTransform>
#include <QVariantMap>

#include <memory>
#include <variant>
#include <vector>

struct CloneState;
class Source;

// Snapshots of a picture and its parts. Immutable; parts that did not change are the same objects
// in two snapshots, and everything that renders or remembers a picture works on them.
//
// "unknown" is what a later version of the program has stored with a part, under the same keys. It
// is stored again as long as the part lives.

struct EffectState {
    const EffectKind* kind = nullptr;
    EffectValues values;
    QString selectedPresetId;
    QVariantMap unknown{};
};

// What a control has drawn into a mask and can still change, in the numbers that KXMask takes.
struct LinearGradient {
    double height = 0;
    QPointF point{};
    double rotation = 0;
    bool subtract = false;
};
struct RadialGradient {
    QPointF point{};
    double rotation = 0, innerRadius = 0, outerRadius = 0, aspectRatio = 1;
    bool invert = false;
};
struct OpenGradient {
    MaskPixels below{}; // may be none
    bool isInverted = false; // together with what lies below it
    std::variant<LinearGradient, RadialGradient> shape{};
};

struct MaskState {
    MaskPixels pixels; // may be none
    std::shared_ptr<const OpenGradient> gradient{}; // the last thing in them; not stored
    bool isEnabled = true;
    bool paintingStarted = false;
    double density = 0; // 0 to 100
    double feather = 0; // pixels of the full-size picture
    QVariantMap unknown{};

    bool isUsed() const { return isEnabled && pixels.exist(); }
};

// What a look has changed in the development, to be taken back when the next one comes.
struct ValueOfLook {
    QString effect; // idForPreset
    EffectValues::Value before, given; // given: at the present strength of the look
    EffectValues::Value whole{}; // at the strength with which the look was saved

    bool operator==(const ValueOfLook&) const = default;
};

struct LayerState {
    using Ref = std::shared_ptr<const LayerState>;

    quint64 id = 0; // of the live layer; the same in copies and through the history
    QString identifier; // kind of filter, empty for top-level layers
    QString name;
    bool isEnabled = true;
    bool isHidden = false;
    bool isAdjustmentLayer = false; // works on what lies below
    double amount = 1, effectsAmount = 1;
    QString blendMode = "Normal";
    bool blendModeModified = false;
    std::shared_ptr<const MaskState> mask; // never null
    std::vector<std::shared_ptr<const EffectState>> effects;
    std::vector<Ref> subLayers; // in processing order
    QVariantMap unknown; // its "Effects" have empty places where the known ones stood

    // Top-level layers.
    QString presetUUID, workspaceIdentifier;
    std::vector<ValueOfLook> developedByLook;
    double savedLookAmount = 1; // strength from which on the look develops the whole way
    QMap<QString, double> openedLens; // values of the lens correction when it was opened
    std::shared_ptr<const Source> source; // null: no picture of its own
    QString textureName; // file in the history's resources; empty for the photograph itself
    int textureScaleMode = 1;
    bool isTextureUpright = false; // by its own orientation, not by that of the canvas
    std::optional<QTransform> affineTransform; // layer pixels to canvas pixels, y up
    bool worksAtOutputSize = false; // radii count pixels of the result, whatever its size

    bool operator==(const LayerState&) const = default; // with the same objects as parts
};

// How the picture of a layer is turned to be looked at, when the canvas is turned by the other one;
// both EXIF.
int orientationOf(const LayerState& layer, int ofCanvas);

// Whether any of these pictures is light of a scene, or shows such light.
bool showScene(const std::vector<LayerState::Ref>& layers);

inline constexpr int smallSide = 1700; // the longer one of what is rendered small, never enlarged

struct PictureState {
    using Ref = std::shared_ptr<const PictureState>;

    std::vector<LayerState::Ref> layers; // bottom first
    int activeLayer = 0;
    int orientation = 1;
    QSize canvasSize;
    std::optional<HWNCropDescription> crop;
    std::shared_ptr<const CloneState> cloning; // of the clone tool, in a history of its own
    LayerState::Ref photograph; // as it was opened; null while the first layer is that one
    QVariantMap unknown;

    const LayerState& openedPhotograph() const
    {
        return photograph ? *photograph : *layers.front();
    }

    QSizeF croppedSize() const; // the canvas without a crop
    QTransform croppedFromCanvas() const; // between pixels, both with a top left origin
};
