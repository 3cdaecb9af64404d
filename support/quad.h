// Quadrilaterals: overlap with points, lines and each other.
//
// The tests work on whole units: corners are rounded first. A point at a negative
// coordinate lies in no quad.
#pragma once

#include "platform/control/api.h"
#include "support/fixed.h"

inline bool QuadEqual(const Quad* a, const Quad* b) { return *a == *b; }
VELX_API void QuadOffset(Quad* quad, int16_t dh, int16_t dv);
VELX_API void QuadToFixedQuad(const Quad* quad, FixedQuad* result);
VELX_API void FixedQuadRoundToQuad(const FixedQuad* quad, Quad* result);
VELX_API void FixedQuadRoundToEncQuad(const FixedQuad* quad, Quad* result); // outwards

// Whether a line touches one of the sides.
VELX_API bool LineIntersectQuad(const FixedPoint* p1, const FixedPoint* p2, const FixedQuad* quad);
VELX_API bool FixedPointInFixedQuad(const FixedPoint* point, const FixedQuad* quad);
VELX_API bool FixedQuadOverlap(const FixedQuad* a, const FixedQuad* b);
