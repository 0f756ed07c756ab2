#pragma once

#include <QVariantMap>

#include <vector>

// A strength of the noise reduction tool.
struct KXDenoisePreset {
    struct Range {
        qint64 min = 0, max = 0;
    };

    explicit KXDenoisePreset(const QVariantMap& info);
    bool fits(double isoSpeed, bool isAppleCamera) const;

    QString name, identifier;
    Range iso, isoApple; // what it is made for; with equal ends it is only chosen by hand
    qint64 discreteValue; // of the strength parameter
    QVariantList effectsInfo; // and the data that goes with it
};

std::vector<KXDenoisePreset> strengthPresets(); // from the weakest

// The first one where none is made for that speed. Null without any.
const KXDenoisePreset* strengthPresetForISO(
    const std::vector<KXDenoisePreset>& presets, double isoSpeed, bool isAppleCamera);
