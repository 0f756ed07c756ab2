#include "effects/EffectValues.h"

#include <QDataStream>

#include <algorithm>

static QByteArray written(const EffectValues::Value& value)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream << value.value << value.defaultValue << int(value.dataType);
    if (value.dataType != DataType::None)
        stream << value.data << value.file;
    return QByteArray::fromStdString(value.identifier) + '\0' + bytes;
}

EffectValues::EffectValues(std::vector<Value> values)
    : m_values(std::move(values))
{
    for (const Value& value : m_values)
        for (const char byte : written(value)) // FNV-1a
            m_key = (m_key ^ quint8(byte)) * 1099511628211u + 1;
}

bool EffectValues::areDefaults() const
{
    return std::all_of(m_values.begin(), m_values.end(),
        [](const Value& v) { return v.value == v.defaultValue && v.dataType == DataType::None; });
}

const EffectValues::Value& EffectValues::find(std::string_view identifier) const
{
    const auto found = std::find_if(m_values.begin(), m_values.end(),
        [&](const Value& value) { return value.identifier == identifier; });
    Q_ASSERT_X(found != m_values.end(), "EffectValues", std::string(identifier).c_str());
    return *found;
}
