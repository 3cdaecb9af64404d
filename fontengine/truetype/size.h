// A TrueType font that is scaled by one matrix, with the state of the font's programs.
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/engine.h"
#include "fontengine/truetype/interpreter.h"

class TTSSize final : public FETransform {
public:
    // `scalerMatrix` is a matrix that FETTSetMatrix has returned.
    TTSSize(std::shared_ptr<TTSFont> ttFont, const FixedMatrix& scalerMatrix, const FEDeviceParams& device);

    // Prepares the member `state` for running the program of a glyph. The first call runs the font program
    // and the pre-program. Returns false if one of these has failed, or if GiveUpPrograms was called. Glyphs
    // are then drawn without their hints.
    bool Prepare(FETTWork* work);
    // Stops running the font's programs at this size. Glyphs are then drawn without their hints.
    void GiveUpPrograms() { broken_ = true; }

    const std::shared_ptr<TTSFont> font;
    const FixedMatrix matrix; // from ems to a device space whose y axis points upwards

    // `matrixScale` is the largest entry of the matrix, in pixels per em. `pixelsPerEm` is the size that the
    // font's programs use. This is `matrixScale`, rounded if the font wants that.
    Fixed matrixScale, pixelsPerEm;
    TTSTransform transform; // the rest of the matrix
    TTSScaling scale;

    std::unique_ptr<FETTGlobalState> state;

private:
    void RunPrograms(FETTWork* work);

    Fixed pixelDiameter_;
    FETTMemory memory_; // as the pre-program has left it
    bool broken_ = false;
};
