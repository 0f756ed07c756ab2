#include "effects/Effect.h"

#include <QRegularExpression>

#include <map>

static std::map<QString, EffectKind>& kinds()
{
    static std::map<QString, EffectKind> all;
    return all;
}

static QString inSeparateWords(QString identifier)
{
    static const QRegularExpression wordBorder("(?<=[a-z])(?=[A-Z])");
    return identifier.replace(wordBorder, " ");
}

bool registerEffect(EffectKind kind)
{
    if (kind.idForPreset.isEmpty())
        kind.idForPreset = kind.identifier;
    for (ParameterKind& parameter : kind.parameters)
        if (parameter.name.isEmpty())
            parameter.name = inSeparateWords(parameter.identifier);
    if (!kind.isNeutral)
        kind.isNeutral = [](const EffectValues& values) { return values.areDefaults(); };
    const QString identifier = kind.identifier;
    return kinds().emplace(identifier, std::move(kind)).second;
}

const EffectKind* effectKind(const QString& identifier)
{
    const auto found = kinds().find(identifier);
    return found == kinds().end() ? nullptr : &found->second;
}

ParameterKind range(const char* identifier, double min, double max, double defaultValue)
{
    ParameterKind parameter;
    parameter.identifier = identifier;
    parameter.minValue = min;
    parameter.maxValue = max;
    parameter.defaultValue = defaultValue;
    return parameter;
}

ParameterKind slider(const char* identifier, double defaultValue)
{
    return range(identifier, 0, 100, defaultValue);
}

ParameterKind balance(const char* identifier)
{
    ParameterKind parameter = range(identifier, -100, 100, 0);
    parameter.numberFormat = "+0";
    return parameter;
}

ParameterKind exposure(const char* identifier)
{
    ParameterKind parameter = range(identifier, -100, 100, 0);
    parameter.numberFormat = "+0.00";
    parameter.numberMultiplier = 0.04;
    return parameter;
}

ParameterKind hue(const char* identifier, double defaultValue)
{
    ParameterKind parameter = range(identifier, 0, 360, defaultValue);
    parameter.trackColors = rainbowTrack();
    return parameter;
}

ParameterKind toggle(const char* identifier, double defaultValue)
{
    ParameterKind parameter = range(identifier, 0, 10, defaultValue);
    parameter.discreteValuesMultiplier = 10;
    return parameter;
}

ParameterKind menu(const char* identifier, QStringList values, double defaultValue)
{
    ParameterKind parameter = range(identifier, 0, 10 * (values.size() - 1), defaultValue);
    parameter.discreteValues = std::move(values);
    return parameter;
}

ParameterKind data(const char* identifier, DataType dataType)
{
    ParameterKind parameter = range(identifier, 0, 1, 0);
    parameter.dataType = dataType;
    parameter.hasRow = false;
    return parameter;
}

ParameterKind clipping(OverlayPixelsType pixels, ParameterKind parameter)
{
    parameter.overlayPixelsType = pixels;
    return parameter;
}

ParameterKind place(const char* identifier, double min, double max, double defaultValue)
{
    ParameterKind parameter = range(identifier, min, max, defaultValue);
    parameter.hasRow = false;
    return parameter;
}

std::vector<QColor> greyTrack() { return {{11, 11, 11}, {150, 150, 150}}; }

std::vector<QColor> rainbowTrack()
{
    return {
        {140, 24, 24}, {185, 165, 37}, {41, 122, 59}, {21, 23, 118}, {125, 21, 119}, {140, 24, 24}};
}

std::vector<QColor> temperatureTrack()
{
    return {{38, 84, 160}, {74, 112, 168}, {112, 138, 166}, {150, 150, 150}, {168, 150, 104},
        {180, 142, 66}, {190, 126, 32}};
}

std::vector<QColor> tintTrack() { return {{48, 130, 60}, {150, 150, 150}, {150, 60, 140}}; }
