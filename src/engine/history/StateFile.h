#pragma once

#include "basics/Result.h"
#include "layers/PictureState.h"

#include <QSet>
#include <QVariantMap>

#include <functional>

// A picture's state as a property list: its layers as in looks, but with stored values, and more.
// Pixels lie in files of their own, of which it keeps the plain names.

// In states whose Transform has its directions as the picture is seen.
inline constexpr char isTransformedAsSeenKey[] = "TransformedAsSeen";

using FileOfMask = std::function<QString(const MaskPixels& pixels)>;
QVariantMap dictionaryFromState(const PictureState& state, const FileOfMask& fileOfMask);

// What a stored state is put together from, beside its own words.
struct StateParts {
    PictureState::Ref present; // gives the photograph with its layer, and the size of the canvas
    std::function<Result<MaskPixels>(const QString& file)> mask;
    std::function<std::shared_ptr<const Source>(const QString& texture)> source; // null: missing
    std::function<QString(const QString& path)> copyOfFile; // the document's copy, or empty
    // EXIF: how the picture lay when a texture came into it, as far as its history tells.
    QMap<QString, int> orientations{};
};

// The dictionary may come from anywhere: it fails as a whole or gives a state that can be rendered.
Result<PictureState::Ref> stateFromDictionary(
    const QVariantMap& dictionary, const StateParts& parts);

// Plain names of the files that a stored state needs.
struct FilesOfState {
    QSet<QString> masks, textures;
    QSet<QString> perhaps; // every text that could be the name of one, as only later versions know
    int orientation = 1; // EXIF: of the canvas on which they lie
};
FilesOfState filesOfState(const QVariantMap& dictionary);
