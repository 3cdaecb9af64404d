// For printer drivers that a plug-in brings along. Print jobs of the program itself leave the separation to
// the printer (print/page/colors.cpp).
//
// From RGB pixels to the four plates of a printer.
//
// A model of the printer says which color each combination of its inks makes. It is inverted once for the
// nodes of a grid over RGB; pixels are then interpolated between these.
#pragma once

#include "support/fixed.h"

struct PSColorConvGrid;

struct PSColorConvParams {
    int32_t unused[6];
    // Red, green and blue where each ink is full or absent: 8 for cyan, 4 magenta, 2 yellow, 1 black. The
    // first is the paper.
    Fixed corners[16][3];
};
static_assert(sizeof(PSColorConvParams) == 216);

// How much of the common part of the three colors is replaced by black. Any other number is treated like the
// last.
inline constexpr int32_t kNoBlack = 0, kLightBlack = 1, kMediumBlack = 2, kHeavyBlack = 3;

// --- One color ---------------------------------------------------------------------------

struct PSColorConvModel {
    PSColorConvParams params;
    int32_t blackMode;
    bool clamps; // the inks to what there can be
};

// A color that the printer can't make gets the nearest inks that were found.
void PSColorConvOne(const PSColorConvModel* model, const Fixed rgb[3], Fixed cmyk[4], bool* isPrintable);

// --- Pixels --------------------------------------------------------------------------------

// With 2 to 256 nodes along each axis. Null for any other number, and when memory is short.
PSColorConvGrid* PSColorConvNew(const PSColorConvParams* params, int32_t blackMode, int32_t nodes);
void PSColorConvFree(PSColorConvGrid* grid);

inline constexpr uint32_t kCyanPlate = 1, kMagentaPlate = 2, kYellowPlate = 4, kBlackPlate = 8;

// Pixels that are not packed have a byte before red. Each gets a byte for each of the plates, in their order.
void PSColorConvPixels(const PSColorConvGrid* grid, const uint8_t* pixels, uint8_t* inks, int32_t count,
                       bool arePacked, uint32_t plates);

// Whether the printer can make the colors of all pixels; the last, if there is one that it surely can't.
inline constexpr int32_t kRunPrintable = 0, kRunDoubtful = 1, kRunUnprintable = 2;
int32_t PSColorConvTestRun(const PSColorConvGrid* grid, const uint8_t* pixels, int32_t count, bool arePacked);
