#pragma once

#include "effects/Effect.h"

#include <functional>
#include <memory>
#include <optional>

class KXImageEffect;

inline constexpr char KXEffectParamDidChangeNotification[] = "KXEffectParamDidChangeNotification";
inline constexpr char KXEffectPramaDidChangeOptionalData[] = "KXEffectPramaDidChangeOptionalData";
inline constexpr char KXEffectParamResetNotification[] = "KXEffectParamResetNotification";

// One value of an effect, with data where a number is not enough.
class KXEffectParameter : public std::enable_shared_from_this<KXEffectParameter> {
public:
    // Slider of -100 to 100 to value, or back when reversed.
    using ValueMapper = std::function<double(double value, bool reverse)>;

    struct Range {
        double min = 0, max = 100, defaultValue = 0;
        ValueMapper mapper; // null: the slider shows the value itself
    };

    KXEffectParameter(const ParameterKind& kind, Range range, KXImageEffect* effect);

    QString identifier() const { return m_kind.identifier; }
    QString name() const { return m_kind.name; }
    QString stepName() const; // of a change in the history
    std::shared_ptr<KXImageEffect> parent() const;

    double value() const { return m_content.value; }
    void setValue(double value); // kept within the range
    // Between true and false values join the step of the previous continuous change.
    void setInContinuousChange(bool inContinuousChange);
    void setContinuousChangedValue(double value);
    void reset(); // default value, no data
    bool hasChanges() const { return m_content != defaultContent(); }

    // On the scale of -100 to 100 where a mapper leads there, so that it fits every picture.
    double sliderValue() const;
    double valueOfSlider(double sliderValue) const;
    // At this share of the way between two values, as the slider goes. Choices have nothing between
    // them: the second one begins at once.
    double valueBetween(double first, double second, double share) const;

    DataType dataType() const { return m_kind.dataType; } // what it can hold
    QVariant optionalData() const { return m_content.data; }
    DataType optionalDataType() const { return m_content.dataType; } // what it holds now
    void setOptionalData(const QVariant& data, DataType ofType); // null takes it away
    // The file that the data names: as the user chose it, and as it can be read.
    QString path() const;
    QString file() const { return m_content.file; }

    bool fillFromPreset() const { return m_fillFromPreset; } // its effect came from a look
    void setFillFromPreset(bool fillFromPreset) { m_fillFromPreset = fillFromPreset; }
    bool isNamedByLook() const { return m_isNamedByLook; } // else the look leaves it at its default
    void setIsNamedByLook(bool isNamedByLook) { m_isNamedByLook = isNamedByLook; }

    double minValue() const { return m_range.min; }
    double maxValue() const { return m_range.max; }
    double defaultValue() const { return m_range.defaultValue; }
    ValueMapper valueMapper() const { return m_range.mapper; }
    std::optional<double> visibleMin() const { return m_kind.visibleMin; }
    std::optional<double> visibleMax() const { return m_kind.visibleMax; }

    // How it is shown.
    OverlayPixelsType overlayPixelsType() const { return m_kind.overlayPixelsType; }
    QString numberFormat() const { return m_kind.numberFormat; }
    std::optional<double> numberMultiplier() const { return m_kind.numberMultiplier; }
    std::vector<QColor> defaultGradientColors() const { return m_kind.trackColors; }
    int rawDefColorIdx() const { return m_kind.defaultTrackColor; }
    bool fillNonDefaultValue() const { return m_kind.trackColors.empty(); }
    QStringList discreteValues() const { return m_kind.discreteValues; }
    bool bendsLines() const { return m_kind.bendsLines; } // of the picture
    double discreteValuesMultiplier() const; // of a switch: the value when on
    QString viewControllerType() const;
    QString hiddenCondition() const { return m_kind.hiddenCondition; } // true: can't be edited

private:
    friend class KXImageEffect;

    struct Content {
        double value = 0;
        DataType dataType = DataType::None;
        QVariant data;
        QString file; // the file that the data names, as it can be read

        bool operator==(const Content&) const = default;
    };

    Content defaultContent() const { return {m_range.defaultValue, {}, {}, {}}; }
    QString readable(const QString& path) const;
    Content checked(Content content) const; // fits this parameter
    Content contentWithValue(double value) const;
    void change(const Content& content, bool isReset = false);

    const ParameterKind& m_kind;
    const Range m_range;
    KXImageEffect* m_effect; // null once it has ended
    Content m_content;
    bool m_inContinuousChange = false;
    bool m_fillFromPreset = false, m_isNamedByLook = false;
};
