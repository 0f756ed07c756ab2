#pragma once

#include "picturefiles/PictureHeader.h"

#include <QVariantMap>

// Metadata under plain names: "PixelWidth", "PixelHeight", "Depth", "Orientation", "ColorModel"
// ("Gray", "RGB", "CMYK"), "ProfileName", "DPIWidth", "DPIHeight", and EXIF tags in the maps
// "{TIFF}", "{Exif}" and "{GPS}".
QVariantMap propertiesOf(const PictureHeader& header);

// For a new file: the properties with everything that the source says, also what has no name here.
// The given ones win.
QVariantMap propertiesWithSource(const PictureHeader& source, const QVariantMap& properties);
PictureMetadata metadataFromProperties(const QVariantMap& properties);
