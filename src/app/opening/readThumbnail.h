#pragma once

#include <QImage>

#include <functional>

// A small picture of a photograph or of a kept document, at least as large as the side in pixels
// where the file is. Answers at once or later, with a null image for everything else. (main thread)
void readThumbnail(const QString& path, int side, const std::function<void(const QImage&)>& answer);
