// A TrueType font at one matrix.
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/engine.h"
#include "fontengine/truetype/interpreter.h"

class TTSSize final : public FETransform {
public:
    // The matrix is that of FETTSetMatrix.
    TTSSize(std::shared_ptr<TTSFont> ttFont, const FixedMatrix& scalerMatrix, const FEDeviceParams& device);

    // Makes `state` ready for a glyph. The first call runs the font's programs. False when glyphs
    // cannot be hinted, because these programs are damaged.
    bool Prepare(FETTWork* work);
    // Disables the font's programs after one of them did not terminate.
    void GiveUpPrograms() { broken_ = true; }

    const std::shared_ptr<TTSFont> font;
    const FixedMatrix matrix; // of an em, into a device space whose y grows upwards

    // Where its largest entry goes: pixels per em, and the same for programs.
    Fixed matrixScale, pixelsPerEm;
    TTSTransform transform; // the rest of the matrix
    TTSScaling scale;

    std::unique_ptr<FETTGlobalState> state;

private:
    void RunPrograms(FETTWork* work);

    Fixed pixelDiameter_;
    FETTMemory memory_; // after the pre-program
    bool broken_ = false;
};
