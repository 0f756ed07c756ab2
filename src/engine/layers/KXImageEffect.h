#pragma once

#include "layers/KXEffectParameter.h"
#include "layers/PictureChange.h"
#include "layers/PictureState.h"

class KXHistoryManager;
class KXLayer;
class TextureCache;

inline constexpr Notice<std::shared_ptr<KXEffectParameter>> kKXEffectParameterDidChange{
    "kKXEffectParameterDidChange"};
inline constexpr char kKXEffectResetParams[] = "kKXEffectResetParams";
inline constexpr char kKXEffectPresetDidChange[] = "kKXEffectPresetDidChange";
inline constexpr char KXEffectListDidChangeSublayersNotification[]
    = "KXEffectListDidChangeSublayersNotification";

using KXEffectParameters = std::vector<std::shared_ptr<KXEffectParameter>>;

// Parameters that the editor shows together.
struct KXEffectParametersGroup {
    QString name;
    KXEffectParameters parameters;
    bool selectedByDefault = false;
};
using KXEffectParametersGroups = std::vector<std::shared_ptr<const KXEffectParametersGroup>>;

struct KXEffectPreset {
    QString name; // "separator" for a line in the menu
    std::vector<double> parameters; // values in the order of those of the effect
};
using KXEffectPresets = std::vector<std::shared_ptr<const KXEffectPreset>>;

// One computation of a filter with its parameters. Lists hold the same objects at every call.
class KXImageEffect : public std::enable_shared_from_this<KXImageEffect> {
public:
    KXImageEffect(const EffectKind& kind, const PictureInfo& picture);
    ~KXImageEffect();
    KXImageEffect(const KXImageEffect&) = delete;
    KXImageEffect& operator=(const KXImageEffect&) = delete;

    QString identifier() const { return m_kind.identifier; }
    QString idForPreset() const { return m_kind.idForPreset; } // the same for every picture

    std::shared_ptr<KXLayer> parent() const;
    std::shared_ptr<KXHistoryManager> historyManager() const; // or null
    std::shared_ptr<TextureCache> copiedFiles() const; // null without a history

    const KXEffectParameters& parameters() const { return m_parameters; }
    std::shared_ptr<KXEffectParameter> parameterWithIdentifier(const QString& identifier) const;
    const KXEffectParametersGroups& groups() const { return m_groups; }
    const KXEffectParametersGroups& tabGroups() const { return m_tabGroups; }
    const KXEffectParametersGroups& popupMenuGroups() const { return m_popupMenuGroups; }
    QString groupsPopupMenuName() const { return m_kind.groupsPopupMenuName; }
    const KXEffectParameters& ungrouppedParameters() const { return m_ungrouppedParameters; }

    const KXEffectPresets& presets() const { return m_presets; }
    void activatePreset(const std::shared_ptr<const KXEffectPreset>& preset);
    // Whose values the effect has now; the first one of several, or null.
    std::shared_ptr<const KXEffectPreset> matchingPreset() const;
    QString selectedPresetId() const { return m_selectedPresetId; } // name of a preset, or "Custom"
    void setSelectedPresetId(const QString& name);

    // As one change. Several in a row are one step, like those of a drag.
    void setValues(const QMap<QString, double>& values, const QString& stepName);
    void keepPlace(const Place& before, const Place& after); // see EffectKind
    void resetParams();
    void resetParamsWithIdentifiers(const QStringList& identifiers);
    bool hasChanges() const; // a value differs from its default

    // A condition on its parameters: "GrainType == 0 AND NOT (Size > 10)". False when unreadable.
    bool evaluate(const QString& condition) const;

    std::shared_ptr<const EffectState> state() const; // the same while nothing has changed
    void restore(const std::shared_ptr<const EffectState>& state); // of the same kind
    void restoreValues(const std::vector<EffectValues::Value>& values); // the others stay
    void copyValuesFrom(const KXImageEffect& effect); // of the same kind, or its form for RAW

private:
    friend class KXEffectParameter;
    friend class KXLayer;

    struct NewContent {
        std::shared_ptr<KXEffectParameter> parameter;
        KXEffectParameter::Content content;
    };
    using NewContents = std::vector<NewContent>;

    PictureChange::Step step(
        const QString& name, const NewContents& contents, bool joins = false) const;
    QString joinKey(const QString& ofParameter = {}) const;
    void change(const PictureChange::Step& step, const NewContents& contents, bool isReset = false);
    void replaceValues(PictureChange& change, const NewContents& contents);
    void replaceUnknown(PictureChange& change, const QVariantMap& unknown);
    bool selectPreset(PictureChange& change, const QString& name);
    bool assign(PictureChange& change, const NewContent& newContent, bool isReset = false);
    std::shared_ptr<const KXEffectPreset> makePreset(const PresetKind& kind) const;
    KXEffectParametersGroups makeGroups(const std::vector<ParameterGroupKind>& kinds) const;

    LayerOwner* owner() const;

    const EffectKind& m_kind;
    KXLayer* m_layer = nullptr; // null once it has ended
    KXEffectParameters m_parameters, m_ungrouppedParameters;
    KXEffectParametersGroups m_groups, m_tabGroups, m_popupMenuGroups;
    KXEffectPresets m_presets;
    QString m_selectedPresetId;
    QVariantMap m_unknown; // see PictureState.h
    mutable std::shared_ptr<const EffectState> m_state; // null: to be made
};
