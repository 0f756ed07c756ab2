#pragma once

#include "effects/DataType.h"

#include <string_view>
#include <vector>

// The values of an effect at one moment.
class EffectValues {
public:
    struct Value {
        std::string identifier;
        double value = 0, defaultValue = 0;
        DataType dataType = DataType::None;
        QVariant data{};
        QString file{}; // where to read the file that the data names: the document's copy, if any

        bool operator==(const Value&) const = default;
    };

    EffectValues() = default;
    explicit EffectValues(std::vector<Value> values);

    double operator[](std::string_view identifier) const { return find(identifier).value; }
    double defaultOf(std::string_view identifier) const { return find(identifier).defaultValue; }
    QVariant data(std::string_view identifier) const { return find(identifier).data; } // or invalid
    QString file(std::string_view identifier) const { return find(identifier).file; } // or empty

    const std::vector<Value>& all() const { return m_values; }
    bool areDefaults() const;
    quint64 key() const { return m_key; } // equal for equal values

private:
    const Value& find(std::string_view identifier) const; // must exist

    std::vector<Value> m_values;
    quint64 m_key = 0;
};
