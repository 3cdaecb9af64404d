// Finds the resources of a content stream by their names, and decodes them.
#pragma once

#include "content/compile/display_list.h"
#include "content/resources/resource_cache.h"
#include "content/see_through.h"
#include "graphics/drawlib.h"
#include "support/atom.h"

#include <array>

// --- By name -------------------------------------------------------------------

// Returns the resource `name` in a category such as Font, or null if PDFindResources(dict) does not have it.
LumObj PDResourceLookup(LumObj dict, RTAtom category, RTAtom name);
// Returns the first Resources found in `dict` or by following its Parent entries.
LumObj PDFindResources(LumObj dict);

LumObj PDContentMachineGetResource(const PDContentMachine* machine, RTAtom category, RTAtom name);

// Reports that the page has no resource with this name. But if the resources are damaged, reports nothing,
// because the damage was already reported.
void PDContentReportMissing(PDContentMachine* machine, RTErrorCode code, RTAtom category, RTAtom name);

// Returns the index of a font in the document's font table. If the font is missing or cannot be used, reports
// that once and returns the index of Helvetica.
int PDContentMachineSelectFont(PDContentMachine* machine, RTAtom name);

// Adds all fonts of the page's resources to the document's font table.
void PDContentMachineFontPrepass(PDContentMachine* machine);

// Finds the color spaces DefaultGray and DefaultRGB, by which the page replaces DeviceGray and DeviceRGB.
void PDContentMachineLoadDefaultSpaces(PDContentMachine* machine);

// --- Forms and patterns ----------------------------------------------------------

struct PDCompiledRsrc : PDRsrc {
    ~PDCompiledRsrc() override;

    PDContentMachine* machine = nullptr; // has the compiled content
    int64_t work = 0;                    // the work that compiling it took
    DoubleBox box = {};
    DoubleMatrix matrix;
};

struct PDForm : PDCompiledRsrc {
    static constexpr RTAtom kKind = atom::Form;
    bool Fits(const PDContentMachine* caller) const override;

    bool usesCallerResources = false; // whether the form has no resources of its own
};

struct PDPattern : PDCompiledRsrc {
    static constexpr RTAtom kKind = atom::Pattern;
    int paintType = 1; // 1 if it has its own colors, otherwise 2
    int tilingType = 1;
    Fixed xStep = 0, yStep = 0;
};

LumObj PDPatternGetShading(LumObj pattern);

// --- Graphics state dictionaries ---------------------------------------------------

struct PDExtGState : PDRsrc {
    static constexpr RTAtom kKind = atom::ExtGState;

    bool hasStrokeAdjust = false, hasOverprint = false, hasTransfer = false, hasBlackGeneration = false;
    bool hasUndercolorRemoval = false, hasHalftone = false, hasHalftonePhase = false;

    bool strokeAdjust = false, overprint = false;
    bool singleTransfer = false; // whether all components have the same function
    LumObj transfer[4];
    LumObj blackGeneration, undercolorRemoval, halftone;
    int32_t halftonePhase[2] = {};
    PDSeeThrough::Change seeThrough;
};

// --- Color spaces --------------------------------------------------------------------

struct PDColorSpace : PDRsrc {
    static constexpr RTAtom kKind = atom::ColorSpace;

    enum Class : uint8_t { Device, Calibrated, Special } spaceClass = Device;
    RTAtom family = atom::DeviceGray; // any of the families from DeviceGray to Separation
    int components = 1;

    // The parameters of a calibrated space: `gray` for CalGray, `rgb` for CalRGB, and `lab` for Lab.
    DRWGrayCalibration gray = {};
    DRWRGBCalibration rgb = {}; // CalCMYK has its white and black points here
    DRWLabCalibration lab = {};

    int hival = 0; // the highest index of an Indexed space
    RTBlock<> lookup;
    int lookupLength = 0; // hival + 1, times the components of the base space
    RTAtom colorant = 0;  // the name of a Separation space's ink
};

// A page can replace DeviceGray and DeviceRGB by other color spaces. If `family` is one of these two, sets
// `space` and `family` to the color space that the page uses for it. Returns false for other families.
bool PDColorSpaceResolveDefault(PDContentMachine* machine, LumObj* space, RTAtom* family);

// --- Functions -------------------------------------------------------------------------

struct PDFunction : PDRsrc {
    static constexpr RTAtom kKind = atom::Function;
    static constexpr int kMaxInputs = 4, kMaxOutputs = 4;

    RTAtom name = 0; // set if the function is only a name, such as Identity
    int inputs = 1, outputs = 1;
    struct Range {
        float low, high;
    };
    std::array<Range, kMaxInputs> domain = {}, encode = {};
    std::array<Range, kMaxOutputs> range = {}, decode = {};
    std::array<int32_t, kMaxInputs> size = {}; // the number of samples for each input
    int bitsPerSample = 8;
    int32_t sampleBytes = 0;
    PDBytes samples;      // read when the function is first used
    bool isShort = false; // whether samples are missing, so that it can't be used
    bool procIsString = false;
};

// Calculates up to four outputs of a function with one input. If the function is missing or cannot be used,
// sets all outputs to the input and returns false.
bool PDSampledFunctionRead(PDContentMachine* machine, Fixed input, Fixed outputs[4], LumObj function);

// Reads the samples of the function if necessary. Returns false if there are too few, and reports that once.
bool PDFunctionHasSamples(PDContentMachine* machine, PDFunction* function);

void PDFunctionEvaluate(const PDFunction& function, const float* inputs, float* outputs);
// Returns the y that belongs to `x` on the line from (x0, y0) to (x1, y1). If `x` is beyond an end of the
// line, returns the y of this end.
float PDFunctionInterpolate(float x, float x0, float x1, float y0, float y1);
