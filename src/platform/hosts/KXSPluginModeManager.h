#pragma once

#include "basics/Result.h"

#include <QMap>
#include <QStringList>

// The host program that started this one, with the number under which it is counted.
enum class PluginOwner { None = -1, Lightroom, Photoshop, Aperture, PhotoshopElements };

// What the host program asked for, if there is one. Without it everything is false or empty, as is
// what the host left out or what arrived damaged.
class KXSPluginModeManager {
public:
    static KXSPluginModeManager& sharedManager();

    // The program's arguments without its own name. Comes before everything else in main().
    void configureWithArguments(const QStringList& arguments);

    bool isPluginMode() const;
    PluginOwner pluginOwner() const;
    bool needsSameSize() const; // Photoshop and Elements: the result can't be cropped or turned
    bool isProcessAutomatically() const; // the result goes back without the user

    QString imagePath() const;
    QStringList HDRPaths() const;
    QStringList pathsToOpen() const; // the HDR pictures, or else the picture alone
    QString savePath() const; // the picture itself where the host names no other file
    QString originalImageName() const;
    QString presetName() const;
    QString presetID() const;
    QString exportPresetsPath() const; // given: the host wants only the list of presets
    QString lightroomExtrasResPath() const; // always empty: no host asks for it

    // The editing state that Photoshop keeps with a smart object, as bytes in a file.
    bool isValidConditionsForPSSmartObject() const;
    bool psSmartObjectDataExists() const;
    QByteArray smartPressetData() const;
    Result<> storeSmartPressetData(const QByteArray& data); // all or nothing

    // The answer to the host; the first one counts. It is the only line on standard output. Then the
    // program ends, without asking for changes.
    void applyPluginMode();
    void cancelEditImage();

private:
    void answer(const char* line);

    QStringList m_flags; // those without a value
    QMap<QString, QString> m_values; // of the other flags
    QString m_imagePath;
    bool m_hasAnswered = false;
};
