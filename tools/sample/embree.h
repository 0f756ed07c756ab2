#pragma once

#if __has_include(<embree4/rtcore.h>)
#include <embree4/rtcore.h>
#else
#include <embree3/rtcore.h>

// Embree 4 does without the context.
inline void rtcIntersect1(RTCScene scene, RTCRayHit* found)
{
    RTCIntersectContext context;
    rtcInitIntersectContext(&context);
    rtcIntersect1(scene, &context, found);
}

inline void rtcOccluded1(RTCScene scene, RTCRay* ray)
{
    RTCIntersectContext context;
    rtcInitIntersectContext(&context);
    rtcOccluded1(scene, &context, ray);
}
#endif
