// A TrueType font at one matrix.
#pragma once

#include "fontengine/engine.h"
#include "fontengine/truetype/interpreter.h"

class TTSSize final : public FETransform {
public:
    // `matrix` is that of FETTSetMatrix.
    TTSSize(std::shared_ptr<TTSFont> ttFont, const FixedMatrix& scalerMatrix, const FEDeviceParams& device);

    // Runs the font's programs when that has not been done. False when glyphs cannot be
    // hinted, because the programs are damaged.
    bool Prepare(FETTWork* work);

    const std::shared_ptr<TTSFont> font;
    const FixedMatrix matrix; // of an em, into a device space whose y grows upwards

    // Where its largest entry goes: pixels per em, and the same for programs.
    Fixed matrixScale, pixelsPerEm;
    TTSTransform transform; // the rest of the matrix
    TTSScaling scale;

    // There once the programs have run.
    std::unique_ptr<FETTGlobalState> state;

private:
    Fixed pixelDiameter_;
    bool broken_ = false;
};
