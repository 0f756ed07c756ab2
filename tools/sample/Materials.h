// Looks of surfaces. Colors are linear; places are in meters.
#pragma once

#include "Scene.h"

using Look = std::function<Surface(const Point&)>;

Look plain(vec3 color, float roughness, float translucent = 0);
Look plaster(vec3 color);
Look wood(vec3 light, vec3 dark, float roughness, float seed); // the grain runs along x
Look linen(vec3 color, vec3 stripes, float translucent);
Look glaze(vec3 color, vec3 edge, float speckles);
Look metal(vec3 color, float roughness);
Look bookCloth(vec3 color, vec3 size, float seed);
Look pages();
Look printed(float seed); // a page of a book, 15 x 21 cm
Look citrus(vec3 color);
Look cutCitrus(float radius);
Look pear();
Look petal(vec3 color, vec3 base, float seed);
Look leaf(vec3 color);
