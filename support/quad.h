// Quadrilaterals, and tests of what they contain or overlap with.
//
// The tests round the corners to whole numbers first.
#pragma once

#include "platform/control/api.h"
#include "support/fixed.h"

inline bool QuadEqual(const Quad* a, const Quad* b) { return *a == *b; }
VELX_API void QuadOffset(Quad* quad, int16_t dh, int16_t dv);
VELX_API void QuadToFixedQuad(const Quad* quad, FixedQuad* result);
VELX_API void FixedQuadRoundToQuad(const FixedQuad* quad, Quad* result);
// Rounds the corners to whole numbers: the left corners to the left, the top corners up, and so on. "Up"
// means toward lower y coordinates, as in a window.
VELX_API void FixedQuadRoundToEncQuad(const FixedQuad* quad, Quad* result);

// Whether the line from `p1` to `p2` touches one of the sides of a quadrilateral.
VELX_API bool LineIntersectQuad(const FixedPoint* p1, const FixedPoint* p2, const FixedQuad* quad);
VELX_API bool FixedPointInFixedQuad(const FixedPoint* point, const FixedQuad* quad);
VELX_API bool FixedQuadOverlap(const FixedQuad* a, const FixedQuad* b);
