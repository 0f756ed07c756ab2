#include "layers/KXEffectParameter.h"

#include "layers/KXLayer.h"
#include "picturefiles/TextureCache.h"

#include <cmath>

KXEffectParameter::KXEffectParameter(const ParameterKind& kind, Range range, KXImageEffect* effect)
    : m_kind(kind)
    , m_range(std::move(range))
    , m_effect(effect)
    , m_content(defaultContent())
{
}

std::shared_ptr<KXImageEffect> KXEffectParameter::parent() const
{
    return m_effect ? m_effect->shared_from_this() : nullptr;
}

void KXEffectParameter::setValue(double value) { change(contentWithValue(value)); }

void KXEffectParameter::setInContinuousChange(bool inContinuousChange)
{
    m_inContinuousChange = inContinuousChange;
}

void KXEffectParameter::setContinuousChangedValue(double value)
{
    setInContinuousChange(true);
    setValue(value);
    setInContinuousChange(false);
}

void KXEffectParameter::setOptionalData(const QVariant& data, DataType ofType)
{
    change(checked({value(), ofType, data, {}}));
}

void KXEffectParameter::reset() { change(defaultContent(), true); }

void KXEffectParameter::change(const Content& content, bool isReset)
{
    if (!m_effect)
        return;
    const KXImageEffect::NewContents contents{{shared_from_this(), content}};
    m_effect->change(m_effect->step(stepName(), contents), contents, isReset);
}

// Many filters have an amount.
QString KXEffectParameter::stepName() const
{
    const auto filter = m_effect && name() == "Amount" ? m_effect->parent() : nullptr;
    return filter ? filter->stepName(name()) : name();
}

QString KXEffectParameter::path() const { return pathInData(m_content.dataType, m_content.data); }

// The picture keeps copies, since the user may move or delete the original.
QString KXEffectParameter::readable(const QString& path) const
{
    const auto copies = m_effect ? m_effect->copiedFiles() : nullptr;
    const QString copy = copies ? copies->cachedPath(path) : QString();
    return copy.isEmpty() ? path : copy;
}

KXEffectParameter::Content KXEffectParameter::contentWithValue(double value) const
{
    Content content = m_content;
    content.value = value;
    return checked(content);
}

KXEffectParameter::Content KXEffectParameter::checked(Content content) const
{
    static const QVariantList straightCurve{0.5, 0, 0, 1, 1};
    content.value = std::isfinite(content.value) ? std::clamp(content.value, minValue(), maxValue())
                                                 : defaultValue();
    if (!content.data.isValid() || content.dataType != m_kind.dataType
        || (content.dataType == DataType::ToneCurve && content.data.toList() == straightCurve))
        return {content.value, {}, {}, {}};
    if (content.file.isEmpty())
        content.file = readable(pathInData(content.dataType, content.data));
    return content;
}

double KXEffectParameter::sliderValue() const
{
    return m_range.mapper ? m_range.mapper(value(), true) : value();
}

double KXEffectParameter::valueOfSlider(double sliderValue) const
{
    return m_range.mapper ? m_range.mapper(sliderValue, false) : sliderValue;
}

double KXEffectParameter::valueBetween(double first, double second, double share) const
{
    const bool isChoice = !m_kind.discreteValues.isEmpty() || m_kind.discreteValuesMultiplier > 0;
    if (share <= 0 || share >= 1 || isChoice)
        return share > 0 ? second : first;
    const auto place
        = [this](double value) { return m_range.mapper ? m_range.mapper(value, true) : value; };
    return valueOfSlider(std::lerp(place(first), place(second), share));
}

double KXEffectParameter::discreteValuesMultiplier() const
{
    return m_kind.discreteValuesMultiplier > 0 ? m_kind.discreteValuesMultiplier : 1;
}

QString KXEffectParameter::viewControllerType() const
{
    return m_kind.discreteValuesMultiplier > 0 ? "KXALCParameterViewController" : "";
}
