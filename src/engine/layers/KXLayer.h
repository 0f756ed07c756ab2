#pragma once

#include "layers/KXBlendMode.h"
#include "layers/KXImageEffect.h"
#include "layers/PictureChange.h"
#include "layers/PictureState.h"
#include "layers/filters.h"
#include "light/whiteBalance.h"

class KXCancelable;
class KXHistoryManager;
class KXImage;
class KXLayer;
class KXMask;
class KXWorkspace;
struct KXExifInfo;
class LayerOwner;
class TextureCache;

inline constexpr char kKXLayerDidChangeNameNotification[] = "kKXLayerDidChangeNameNotification";
inline constexpr char kKXImageLayerEnableStateDidChange[] = "kKXImageLayerEnableStateDidChange";
inline constexpr char kKXImageLayerAmountDidChange[] = "kKXImageLayerAmountDidChange";
inline constexpr char kKXImageLayerEffectsAmountDidChange[] = "kKXImageLayerEffectsAmountDidChange";
inline constexpr char kKXImageLayerBlendModeDidChange[] = "kKXImageLayerBlendModeDidChange";
inline constexpr char KXLayerMaskDidChangeEnabledStateNotification[]
    = "KXLayerMaskDidChangeEnabledStateNotification";

// The first: a value of an effect changed. The second: hasChanges or blendModeModified changed.
inline constexpr char kKXLayerEffectDidChanged[] = "kKXLayerEffectDidChanged";
inline constexpr char kKXLayerDidUpdateStateNotification[] = "kKXLayerDidUpdateStateNotification";

// The parent posts these when sub-layers came, went, moved, or were hidden or shown. The first one
// tells the layer that was removed, else null.
inline constexpr Notice<std::shared_ptr<KXLayer>> KXLayerDidChangeSublayersNotification{
    "KXLayerDidChangeSublayersNotification"};
inline constexpr char kKXImageLayerPositionDidChange[] = "kKXImageLayerPositionDidChange";

inline constexpr char KXLayerPresetDidSet[] = "KXLayerPresetDidSet";
inline constexpr char KXLayerPresetDidReset[] = "KXLayerPresetDidReset";
inline constexpr char KXLayerWorkspaceDidChangeNotification[]
    = "KXLayerWorkspaceDidChangeNotification";

inline constexpr char kKXLayerDidChangeTransformNotification[]
    = "kKXLayerDidChangeTransformNotification";
inline constexpr char kKXLayerDidChangeScaleTextureNotification[]
    = "kKXLayerDidChangeScaleTextureNotification";
inline constexpr char KXLayerDidAddTextureNotification[] = "KXLayerDidAddTextureNotification";
inline constexpr char KXLayerDidDeleteTextureNotification[] = "KXLayerDidDeleteTextureNotification";
inline constexpr char kKXLayerDidConfigureWithImageNotification[]
    = "kKXLayerDidConfigureWithImageNotification"; // the photograph itself has come

// One panel asks another to edit the name of this layer.
inline constexpr char KXLayerShouldBeRenamedNotification[] = "KXLayerShouldBeRenamedNotification";

// Options of serializeWithOptions.
inline constexpr char kKXSerializationOptionsSaveDCPKey[] = "kKXSerializationOptionsSaveDCPKey";

// How strongly a look works.
struct LookAmount {
    double present = 1; // 0 to 1
    double saved = 1; // with which the look was saved: from there on it develops the whole way
};

// A node of the picture's tree: a layer, a filter in it, or a step inside a filter. Filters and
// steps have an identifier.
class KXLayer : public std::enable_shared_from_this<KXLayer> {
public:
    using Ref = std::shared_ptr<KXLayer>;
    using Refs = std::vector<Ref>;

    // A new layer, or one as it was. Its filters work on its own picture, else on the given one.
    explicit KXLayer(const LayerState::Ref& state = {}, const PictureInfo& picture = {});
    // A new filter at its defaults.
    KXLayer(const FilterKind& kind, const Refs& subLayers, const PictureInfo& picture);
    ~KXLayer();
    KXLayer(const KXLayer&) = delete;
    KXLayer& operator=(const KXLayer&) = delete;

    // Who holds this layer or the one around it. Null while it stands alone.
    LayerOwner* owner() const;
    void setOwner(LayerOwner* owner); // of a top-level layer
    std::shared_ptr<KXHistoryManager> historyManager() const; // or null
    std::shared_ptr<TextureCache> copiedFiles() const; // null without a history

    LayerState::Ref snapshot() const; // the same while nothing has changed
    // Brings back a snapshot of this layer. What still exists stays the same object. Notices tell
    // what changed; the state change is left to the caller.
    void restore(const LayerState::Ref& state);

    quint64 id() const { return m_state.id; } // the same in copies and through the history
    QString identifier() const { return m_state.identifier; }
    const FilterKind& kind() const; // an empty one for top-level layers
    QString name() const { return m_state.name; }
    void setName(const QString& name);
    // Of a step of the history that would not say enough without the name: "Glow: On".
    QString stepName(const QString& change) const;

    // Tree. Sub-layers stand in the order in which they work.
    Ref parent() const; // null for top-level layers
    const Refs& subLayers() const { return m_subLayers; }
    Refs visibleLayers() const; // those that are not hidden
    void setLayers(const Refs& layers); // without a step, for thumbnails
    void resetState(); // takes setLayers() back
    // In place of the present filters; the values of a develop filter among them go into that of
    // the picture, after those of the look before went back. With a workspace the filters are shown
    // as by showWorkspace().
    void applyLook(const Refs& layers, const QString& uuid, LookAmount amount = {},
        const std::shared_ptr<KXWorkspace>& workspace = {});
    // The look was made of this layer, which has its development from it from now on.
    void adoptLook(const Refs& layers, const QString& uuid);
    void addLayer(const Ref& layer);
    void addLayer(const Ref& layer, const Ref& afterLayer);
    void insertLayer(const Ref& layer, qsizetype atIndex);
    void removeLayer(Ref layer); // may come out of the list that changes
    void moveLayer(const Ref& layer, qsizetype toIndex);
    bool belongsTo(const Ref& layer) const; // is this layer or lies inside it

    const std::vector<std::shared_ptr<KXImageEffect>>& effects() const { return m_effects; }

    // Lens, perspective and development of a layer with a picture: the first call makes the filter,
    // in front of the others. Null for adjustment layers.
    Ref developLayer();
    bool containsDevelop() const;
    // A photograph has just been opened: resets of its development lead back to this lens
    // correction, and to the camera profile that the user has chosen for the camera.
    void keepOpenedLens();
    bool isLayerWithLens() const; // has such a filter, or will have
    std::shared_ptr<const KXExifInfo> exifInfo() const; // of its picture; null without
    bool isRaw() const; // a camera file
    bool hasVeltrixDefaultDCP() const; // developed with the built-in profile
    const PictureInfo& pictureInfo() const; // of the picture that the filters work on

    bool isAdjustmentLayer() const { return m_state.isAdjustmentLayer; } // works on what lies below
    void setIsAdjustmentLayer(bool isAdjustmentLayer);

    // Appearance.
    bool isEnabled() const { return m_state.isEnabled; }
    void setEnabled(bool enabled);
    bool isActive() const; // false for an image layer whose picture is missing
    bool isHidden() const { return m_state.isHidden; } // off and not listed
    void setHidden(bool hidden);
    double amount() const { return m_state.amount; } // opacity, 0 to 1
    void setAmount(double amount);
    // Strength of all filters in it, and of what a look gave its development.
    double effectsAmount() const { return m_state.effectsAmount; }
    void setEffectsAmount(double amount);
    KXBlendMode blendMode() const
    {
        return KXBlendMode::blendModeWithIdentifier(m_state.blendMode);
    }
    void setBlendMode(const KXBlendMode& blendMode);
    bool blendModeModified() const { return m_state.blendModeModified; } // for the filter's header
    void setBlendModeModified(bool modified);

    bool changesPicture() const; // of a filter: it is on, and something in it does anything
    bool canReset() const; // of a filter: resetAll() would change it
    // To a filter of a new picture: its values, mask, mixing and switch. The develop filter becomes
    // what it was when the photograph was opened.
    void resetAll();

    // These concern values and data, but no masks, amounts and blend modes unless said.
    bool hasChanges() const; // a parameter in it differs from its default
    bool hasUnknownEffects() const { return m_state.unknown.contains("Effects"); }
    void resetEffects(); // of its own effects, without the unknown ones
    // resetAll on every filter. Lens and perspective of photographs other than camera files are no
    // filters and stay; their development only loses what a look gave it.
    void resetAdjustmentLayers();
    void copyProcessorFromLayer(const Ref& layer); // enabled, amount, blend mode and mask
    void copyParamsFromLayer(const Ref& layer);

    // White balance that makes a color neutral, in sRGB and as it was before: kelvin, and the tint
    // in units of WhitePoint. False: none does, and the values are untouched.
    bool getTemperature(float& temperature, float& tint, const QColor& color) const;
    std::optional<WhitePoint> whitePointFor(Color light) const; // the same for linear light

    // Look and workspace.
    QString presetUUID() const { return m_state.presetUUID; } // empty: none
    void setPresetUUID(const QString& uuid); // without a step: the picture stays as it is
    bool isDevelopedByLook() const { return !m_state.developedByLook.empty(); }
    QString workspaceIdentifier() const { return m_state.workspaceIdentifier; } // or empty
    // Replaces the filters but for the develop filter. Null only forgets the name.
    void setWorkspace(const std::shared_ptr<KXWorkspace>& workspace);
    // Shows the filters of the workspace, and still those that the user has changed: the picture
    // looks as before.
    void showWorkspace(const std::shared_ptr<KXWorkspace>& workspace);
    QVariantMap serialize() const { return serializeWithOptions({}); } // as a look
    QVariantMap serializeWithOptions(const QVariantMap& options) const;

    // Picture of an image layer.
    std::shared_ptr<const Source> source() const { return m_state.source; } // or null
    void setSource(const std::shared_ptr<const Source>& source);
    // Reads a file of its own. The answer's codes: 1 unreadable, 2 below 50 x 50 pixels,
    // 3 no room for a copy.
    void setTextureFromURL(const QUrl& url, std::function<void(bool ok, int errorCode)> completion)
    {
        setTextureFromURL(url, true, std::move(completion));
    }
    // Original orientation: the picture stands upright by its own orientation. Else its pixels lie
    // as those of the canvas do.
    void setTextureFromURL(const QUrl& url, bool applyOriginalOrientation,
        std::function<void(bool ok, int errorCode)> completion);
    void deleteTexture();
    QSizeF imageSize() const;
    // 1 covers the cropped picture, 2 is stretched to it, 3 fits into it.
    int textureScaleMode() const { return m_state.textureScaleMode; }
    void setTextureScaleMode(
        int mode, bool adjustTransform = true, bool applyOriginalOrientation = false);
    QTransform affineTransform() const; // layer to canvas pixels, y up; unset: stretched to it
    void setAffineTransform(std::optional<QTransform> transform);
    void resetAffineTransform(); // as it lay when it came
    QTransform uprightTurn() const; // of its pixels, about the origin, as they are seen; y up
    QString historyTextureName() const { return m_state.textureName; } // in the history's resources
    void setHistoryTextureName(const QString& name);
    std::optional<HWNCropDescription> cropDescription() const; // of the whole picture
    std::shared_ptr<KXCancelable> imageLayerPreviewFitToSize(
        QSizeF size, std::function<void(std::shared_ptr<KXImage>)> completion) const;

    // Mask: the same object for the layer's life, also without pixels.
    std::shared_ptr<KXMask> mask() const { return m_mask; }
    std::shared_ptr<KXMask> getMask() const; // a copy, for applyMask
    bool hasMask() const;
    bool isMaskEmpty() const; // nothing above 0
    bool maskEnabled() const;
    void setMaskEnabled(bool enabled);
    void createMask() { createMaskAndFillWith(0, true); }
    void createMaskAndFillWith(double value, bool sync); // at once in any case
    void applyMask(const std::shared_ptr<KXMask>& mask, std::function<void()> withCallback = {});
    void obtainMaskPreviewAtRoi(QRectF rect, QSizeF size,
        std::function<void(std::shared_ptr<KXImage> image, std::shared_ptr<KXImage> lowRes,
            QSizeF size, QRectF rect)>
            completion,
        bool returnFilledIfMaskAbsent = false) const;

private:
    friend class KXImageEffect;

    PictureChange::Step step(
        const QString& name, const QString& stateKind, bool joins = false) const;
    template <class T>
    bool assign(
        PictureChange& change, T LayerState::*member, const T& value, const char* notice = nullptr)
    {
        if (m_state.*member == value)
            return false;
        change.begin();
        m_state.*member = value;
        if (notice)
            post(change, notice);
        return true;
    }
    void post(PictureChange& change, const char* notice);
    void postSubLayers(PictureChange& change, const Ref& removed = nullptr);
    void effectDidChange(PictureChange& change);
    void resetContents();
    void updateState(PictureChange& change); // of this layer and those around it

    void setTexture(
        const std::shared_ptr<const Source>& source, const QString& name, bool isUpright);
    void adaptFilters(PictureChange& change, const PictureInfo& former);
    QTransform placedTransform() const;

    std::shared_ptr<KXImageEffect> addEffect(const EffectKind& kind, const PictureInfo& picture);
    std::shared_ptr<KXImageEffect> effectWithPresetId(const QString& idForPreset) const; // or null
    std::shared_ptr<KXEffectParameter> cameraProfile() const; // null without development
    Ref makeDevelopLayer();
    Ref development(); // also of an adjustment layer, where looks develop what lies below
    Ref openedDevelopment(); // a new one
    // The number of sub-layers when it is none of them.
    qsizetype indexOf(const Ref& subLayer) const;
    void adopt(const Ref& subLayer);
    void setSubLayers(PictureChange& change, const Refs& layers);
    void replaceFilters(const Refs& filters);
    void developByLook(const Ref& filter);
    void developPartly();
    void keepDevelopment();
    std::shared_ptr<KXEffectParameter> parameterWith(const ValueOfLook& value) const;
    void forgetLook();
    Refs filtersOf(const KXWorkspace& workspace);

    void restoreEffects(PictureChange& change, const LayerState& state);
    void restoreSubLayers(PictureChange& change, const LayerState& state);
    void restoreAppearance(PictureChange& change, const LayerState& state);
    void restorePlace(PictureChange& change, const LayerState& state);

    LayerState m_state; // without effects and sub-layers, which live below
    KXLayer* m_parent = nullptr;
    std::weak_ptr<LayerOwner> m_owner;
    Refs m_subLayers;
    std::vector<std::shared_ptr<KXImageEffect>> m_effects;
    std::optional<Refs> m_replacedLayers; // until resetState()
    std::shared_ptr<KXMask> m_mask;
    bool m_hadChanges = false; // as last told to others
    mutable LayerState::Ref m_snapshot;
};
Q_DECLARE_METATYPE(std::shared_ptr<KXLayer>)
