// Converts RGB pixels to the four plates of a printer: cyan, magenta, yellow and black. The suite's print
// jobs do not use this: the printer separates their colors (print/procsets/sep_ops.ps).
//
// A model describes the colors that the printer's inks produce. The inks are calculated for a grid of RGB
// colors, and interpolated for the pixels.
#pragma once

#include "support/fixed.h"

struct PSColorConvGrid;

struct PSColorConvParams {
    int32_t unused[6];
    // The RGB color of each combination of full and absent inks. The index is a sum: 8 for cyan, 4 for
    // magenta, 2 for yellow, 1 for black. The first color is that of the paper.
    Fixed corners[16][3];
};
static_assert(sizeof(PSColorConvParams) == 216);

// How much black ink replaces the gray that cyan, magenta and yellow have in common.
inline constexpr int32_t kNoBlack = 0, kLightBlack = 1, kMediumBlack = 2, kHeavyBlack = 3;

// --- One color ---------------------------------------------------------------------------

struct PSColorConvModel {
    PSColorConvParams params;
    int32_t blackMode;
    bool clamps; // limits each ink to the range from 0 to 1
};

// Calculates the inks for one color. `isPrintable` is false if the color needs less than 0 or more than 1 of
// an ink.
void PSColorConvOne(const PSColorConvModel* model, const Fixed rgb[3], Fixed cmyk[4], bool* isPrintable);

// --- Pixels --------------------------------------------------------------------------------

// Calculates a grid with `nodes` nodes along each axis: 2 to 256. Returns null for other numbers, or if
// memory is short.
PSColorConvGrid* PSColorConvNew(const PSColorConvParams* params, int32_t blackMode, int32_t nodes);
void PSColorConvFree(PSColorConvGrid* grid);

inline constexpr uint32_t kCyanPlate = 1, kMagentaPlate = 2, kYellowPlate = 4, kBlackPlate = 8;

// Converts `count` RGB pixels. Unless `arePacked` is set, an unused byte precedes each of them. `plates` is a
// sum of flags such as kCyanPlate. `inks` gets one byte for each pixel and plate, in the order cyan, magenta,
// yellow, black.
void PSColorConvPixels(const PSColorConvGrid* grid, const uint8_t* pixels, uint8_t* inks, int32_t count,
                       bool arePacked, uint32_t plates);

// Whether the printer can produce the colors of all pixels: yes, perhaps not, or certainly not.
inline constexpr int32_t kRunPrintable = 0, kRunDoubtful = 1, kRunUnprintable = 2;
int32_t PSColorConvTestRun(const PSColorConvGrid* grid, const uint8_t* pixels, int32_t count, bool arePacked);
