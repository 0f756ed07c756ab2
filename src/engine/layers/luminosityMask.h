#pragma once

#include <memory>

class KXImage;
class KXMask;

// How bright each place of a picture is, 0 to 1. The picture has 16 bits.
std::shared_ptr<KXMask> luminosityMask(const KXImage& picture);
