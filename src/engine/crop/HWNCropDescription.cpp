#include "crop/HWNCropDescription.h"

bool HWNCropDescription::isIdentity() const { return m_cropRect.isEmpty(); }
