// The resources of a content stream: looking up their names, and decoding them.
#pragma once

#include "content/compile/display_list.h"
#include "content/resources/resource_cache.h"
#include "content/see_through.h"
#include "graphics/drawlib.h"
#include "support/atom.h"

#include <array>

// --- By name -------------------------------------------------------------------

// Resources[category][name] of the first dictionary that has Resources, from this one up its
// Parent entries. Null when there is none.
LumObj PDResourceLookup(LumObj dict, RTAtom category, RTAtom name);
LumObj PDFindResources(LumObj dict); // those Resources themselves

LumObj PDContentMachineGetResource(const PDContentMachine* machine, RTAtom category, RTAtom name);

// Reports that the resources lack a name. If only part of their dictionary could be read, which was reported,
// the name may well be in the rest.
void PDContentReportMissing(PDContentMachine* machine, RTErrorCode code, RTAtom category, RTAtom name);

// The index of a font in the document's table. One that is missing or can't be used is reported
// once, and replaced by Helvetica.
int PDContentMachineSelectFont(PDContentMachine* machine, RTAtom name);

// Selects all fonts of the resources, so that the document's table has them.
void PDContentMachineFontPrepass(PDContentMachine* machine);

// Looks for DefaultGray and DefaultRGB among the color spaces.
void PDContentMachineLoadDefaultSpaces(PDContentMachine* machine);

// --- Forms and patterns ----------------------------------------------------------

struct PDCompiledRsrc : PDRsrc {
    ~PDCompiledRsrc() override;

    PDContentMachine* machine = nullptr; // with the compiled content
    int64_t work = 0;                    // of compiling it
    DoubleBox box = {};
    DoubleMatrix matrix;
};

struct PDForm : PDCompiledRsrc {
    static constexpr RTAtom kKind = atom::Form;
    bool usesCallerResources = false; // it has none of its own
};

struct PDPattern : PDCompiledRsrc {
    static constexpr RTAtom kKind = atom::Pattern;
    int paintType = 1; // 1 colored, 2 not
    int tilingType = 1;
    Fixed xStep = 0, yStep = 0;
};

// Of a pattern of the kind that came after PDF 1.2; null for any other.
LumObj PDPatternGetShading(LumObj pattern);

// --- Graphics state dictionaries ---------------------------------------------------

struct PDExtGState : PDRsrc {
    static constexpr RTAtom kKind = atom::ExtGState;

    bool hasStrokeAdjust = false, hasOverprint = false, hasTransfer = false, hasBlackGeneration = false;
    bool hasUndercolorRemoval = false, hasHalftone = false, hasHalftonePhase = false;

    bool strokeAdjust = false, overprint = false;
    bool singleTransfer = false; // one function for all components
    LumObj transfer[4];
    LumObj blackGeneration, undercolorRemoval, halftone;
    int32_t halftonePhase[2] = {};
    PDSeeThrough::Change seeThrough;
};

// --- Color spaces --------------------------------------------------------------------

struct PDColorSpace : PDRsrc {
    static constexpr RTAtom kKind = atom::ColorSpace;

    enum Class : uint8_t { Device, Calibrated, Special } spaceClass = Device;
    RTAtom family = atom::DeviceGray; // of DeviceGray ... Lab, Indexed, Pattern, Separation
    int components = 1;

    // By family, what the port is calibrated with.
    DRWGrayCalibration gray = {};
    DRWRGBCalibration rgb = {}; // CalCMYK has its white and black points here
    DRWLabCalibration lab = {};

    int hival = 0; // Indexed: the highest index
    RTBlock<> lookup;
    int lookupLength = 0; // hival + 1 times the components of the base space
    RTAtom colorant = 0;  // Separation
};

// DeviceGray and DeviceRGB can stand for a calibrated space of the content: changes the space
// and its family to what they mean. False for any other family.
bool PDColorSpaceResolveDefault(PDContentMachine* machine, LumObj* space, RTAtom* family);

// --- Functions -------------------------------------------------------------------------

struct PDFunction : PDRsrc {
    static constexpr RTAtom kKind = atom::Function;
    static constexpr int kMaxInputs = 4, kMaxOutputs = 4;

    RTAtom name = 0; // of a function that is a name, such as Identity
    int inputs = 1, outputs = 1;
    struct Range {
        float low, high;
    };
    std::array<Range, kMaxInputs> domain = {}, encode = {};
    std::array<Range, kMaxOutputs> range = {}, decode = {};
    std::array<int32_t, kMaxInputs> size = {}; // samples for each input
    int bitsPerSample = 8;
    int32_t sampleBytes = 0;
    PDBytes samples;      // read when the function is first used
    bool isShort = false; // it has fewer samples than it states, and can't be used
    bool procIsString = false;
};

// The outputs of a function of one input, at most 4. One that can't be used is reported: all
// outputs are then the input, and the result is false.
bool PDSampledFunctionRead(PDContentMachine* machine, Fixed input, Fixed outputs[4], LumObj function);

// Reads them if necessary. That there are too few is reported once.
bool PDFunctionHasSamples(PDContentMachine* machine, PDFunction* function);

void PDFunctionEvaluate(const PDFunction& function, const float* inputs, float* outputs);
// From x0 y0 to x1 y1 in a straight line, and level outside.
float PDFunctionInterpolate(float x, float x0, float x1, float y0, float y1);
