#include "files/PictureFile.h"

#include <gtest/gtest.h>

TEST(CameraFile, KnowsWhatIsNone) { EXPECT_FALSE(readCameraFile("/nowhere/1.dng", 0, {})); }
