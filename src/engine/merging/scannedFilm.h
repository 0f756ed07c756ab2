#pragma once

#include "merging/LightCurve.h"

#include <opencv2/core.hpp>

// What scans of film hold beside the scene.

// Programs that align scans fill their margins with a color that no light has. It becomes less than
// 0, as everything that a frame doesn't cover.
void removeMargins(cv::Mat& reducedFrame);

// The value that stands for no light, in scans far above 0. It shows where the darkest frame holds
// nothing else.
float blackOf(const cv::Mat& darkestFrame);
LightCurve withoutBlack(const LightCurve& curve, float black);
