#pragma once

#include "effects/EffectValues.h"
#include "light/TileColors.h"
#include "pictures/PictureInfo.h"

#include <QColor>
#include <QStringList>

#include <functional>
#include <optional>
#include <vector>

class Warp;

// An effect is one computation on the light with its parameters. Each lives in a file of its own
// and is registered at its end.

// Clipped pixels that a render shows alone, for a slider that moves one end of the light.
enum OverlayPixelsType { NoPixels, BlackPixels, WhitePixels };

struct ParameterKind {
    QString identifier;
    QString name; // shown; start value: the identifier in separate words
    double minValue = 0, maxValue = 100, defaultValue = 0;
    std::optional<double> visibleMin, visibleMax;
    QString numberFormat = "0";
    std::optional<double> numberMultiplier;
    std::vector<QColor> trackColors; // left to right
    int defaultTrackColor = 0; // position in them that belongs to the default value
    QStringList discreteValues; // not empty: a pop-up menu, stored as 10 times the position
    double discreteValuesMultiplier = 0; // above 0: a switch and its value when on
    DataType dataType = DataType::None; // what it holds beside its number
    QString hiddenCondition;
    bool hasRow = true; // false: no slider; set on the canvas, or holds data
    bool bendsLines = false; // moves the pixels of the picture, which takes longer
    OverlayPixelsType overlayPixelsType = NoPixels; // seen while it moves with Ctrl or Alt held
};

ParameterKind slider(const char* identifier, double defaultValue = 0); // 0 to 100
ParameterKind balance(const char* identifier); // -100 to 100, starts at 0
ParameterKind exposure(const char* identifier); // -100 to 100, shown in stops of 0.04
ParameterKind hue(const char* identifier, double defaultValue); // 0 to 360
ParameterKind toggle(const char* identifier, double defaultValue); // 0 or 10
ParameterKind menu(const char* identifier, QStringList values, double defaultValue = 0);
ParameterKind data(const char* identifier, DataType dataType);
ParameterKind range(const char* identifier, double min, double max, double defaultValue);
ParameterKind clipping(OverlayPixelsType pixels, ParameterKind parameter);
ParameterKind place(const char* identifier, double min, double max, double defaultValue); // no row

// Tracks of sliders that several effects share.
std::vector<QColor> greyTrack(), rainbowTrack(), temperatureTrack(), tintTrack();

struct ParameterGroupKind {
    QString name;
    QStringList parameters;
    bool isSelectedByDefault = false;
};

struct PresetKind {
    QString name; // "separator" for a line in the menu
    // In the order of the parameters, each as a place on its slider. Those that are left out get
    // their defaults, which may be the photograph's own.
    std::vector<double> values{};
};

// What an effect may look at beside its own values.
struct EffectInput {
    const PictureInfo& picture; // of the layer
    Tile map; // what comes in, the whole picture with a longer side of at most 1024: display values
    Place mapPlace;
    // Parts of what comes in at full size, together at most a megapixel. Takes some milliseconds.
    std::function<std::vector<Tile>()> fullSizeSamples;
    int orientation = 1; // EXIF: how the layer's picture is turned to be looked at
};

// Works on one tile, at any size of the picture. Many run side by side.
using TileWork = std::function<void(const Place&, Tile&)>;

struct EffectKind {
    QString identifier;
    QString idForPreset{}; // stable name in looks; start value: the identifier
    std::vector<ParameterKind> parameters{};

    // Layout of the editor. A parameter in none of the groups is listed without one.
    std::vector<ParameterGroupKind> groups{}, tabGroups{}, popupMenuGroups{};
    QString groupsPopupMenuName{};
    std::vector<PresetKind> presets{};

    // True: the light goes on untouched and nothing below is called. Without it: all at defaults.
    std::function<bool(const EffectValues&)> isNeutral{};

    // What its tiles hold, before and after. Neighbors with the same colors need no conversion.
    TileColors colors = TileColors::Encoded;

    // How many pixels around a tile the effect looks at. They are in the tile, and what it leaves
    // there is not used; at the edge of the picture there are none, and the edge is mirrored.
    std::function<int(const EffectValues&, const Place&)> reach{};

    // Set one of the two. An effect that needs a look at the whole picture, or tables, prepares its
    // work once for all tiles and sizes; readsMap says that it uses the map or the samples, which
    // are empty otherwise.
    std::function<void(const EffectValues&, const Place&, Tile&)> apply{};
    std::function<TileWork(const EffectValues&, const EffectInput&)> prepare{};
    bool readsMap = false;

    // Set where values name a place of the picture: those that name the same one after a crop or a
    // turn, both in pixels of the full size. None: the old values name the right place.
    std::function<QMap<QString, double>(
        const EffectValues&, const Place& before, const Place& after)>
        keepPlace{};

    // Development only: how the effect moves the pixels of a picture that is turned by this
    // orientation to be looked at; null when nothing moves.
    std::function<std::shared_ptr<const Warp>(
        const EffectValues&, const PictureInfo&, int orientation)>
        warp{};

    // Development only: work on the linear light of the scene, before it is made fit for a display.
    std::function<TileWork(const EffectValues&, const EffectInput&)> prepareForScene{};
};

bool registerEffect(EffectKind kind);
const EffectKind* effectKind(const QString& identifier); // null when unknown; lives forever
