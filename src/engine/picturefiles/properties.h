#pragma once

#include "picturefiles/PictureHeader.h"

#include <QVariantMap>

// The "ResolutionUnit" of files whose resolution tells only the shape of the pixels.
inline constexpr int resolutionWithoutUnit = 1;

// Metadata under plain names: "PixelWidth", "PixelHeight", "Depth", "Orientation", "ColorModel"
// ("Gray", "RGB", "CMYK"), "ProfileName", "DPIWidth", "DPIHeight", and EXIF tags in the maps
// "{TIFF}", "{Exif}" and "{GPS}".
QVariantMap propertiesOf(const PictureHeader& header);

// For a new file: the properties with everything that the source says, also what has no name here.
// The given ones win.
QVariantMap propertiesWithSource(const PictureHeader& source, const QVariantMap& properties);
PictureMetadata metadataFromProperties(const QVariantMap& properties);
