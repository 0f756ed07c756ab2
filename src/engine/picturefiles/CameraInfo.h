#pragma once

#include "pictures/PictureInfo.h"

#include <QString>

#include <libraw/libraw_types.h>

#include <memory>

class CameraRaw;

// Knows what the file says, but no pixels yet. Null when it isn't a camera file.
std::unique_ptr<CameraRaw> openCameraFile(const QString& path, int& error);

// What the camera says of a photograph, without its pixels.
PictureInfo cameraInfo(const libraw_data_t& raw);

// By how much each color of the sensor is multiplied so that a neutral thing becomes grey. The
// smallest is 1.
Color cameraWhiteBalance(const libraw_colordata_t& color);
