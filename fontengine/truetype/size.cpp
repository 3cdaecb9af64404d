/*
 * Splits a matrix into a size in pixels per em and a remaining transform, and runs the font's
 * programs at that size. The first Prepare runs the font program and then the pre-program on one
 * global state, which later calls reuse after restoring its memory. An FEError from either program
 * stops further attempts.
 */
#include "fontengine/truetype/size.h"

#include "fontengine/truetype/reader.h"
#include "fontengine/work.h"

namespace {

Fixed LargestEntry(const FixedMatrix& m) {
    int64_t largest = std::max({std::llabs(m.a), std::llabs(m.b), std::llabs(m.c), std::llabs(m.d)});
    return fixed_detail::Saturate(largest);
}

TTSMatrix TTSReduceMatrix(const FixedMatrix& m, Fixed scale) {
    if (scale == 0) return {0, 0, 0, 0};
    return {FEFixDiv(m.a, scale), FEFixDiv(m.b, scale), FEFixDiv(m.c, scale), FEFixDiv(m.d, scale)};
}

} // namespace

// The initializers build on each other, so the header must keep declaring these members in this
// order. For a matrix with 12.4 and 6.2 on its diagonal, matrixScale is 12.4, the transform gets 1
// and 0.5, and wholeSizes rounds pixelsPerEm to 12.
TTSSize::TTSSize(std::shared_ptr<TTSFont> ttFont, const FixedMatrix& scalerMatrix,
                 const FEDeviceParams& device)
    : font(std::move(ttFont)), matrix(scalerMatrix), matrixScale(LargestEntry(matrix)),
      pixelsPerEm(font->wholeSizes ? IntToFixed(std::min(FixedRound(matrixScale), 32767)) : matrixScale),
      transform(TTSReduceMatrix(matrix, matrixScale)), scale(pixelsPerEm, font->unitsPerEm),
      pixelDiameter_((device.darkenX + device.darkenY) / 2) {}

bool TTSSize::Prepare(FETTWork* work) {
    if (broken_) return false;
    FEWork::done += FEWork::kPoint * font->profile.twilightPoints; // they are copied for each glyph
    if (state) {
        // Undoes what the program of an earlier glyph may have changed in the memory.
        state->memory = memory_;
        return true;
    }
    try {
        RunPrograms(work);
    } catch (const FEError&) {
        broken_ = true;
    }
    return !broken_;
}

void TTSSize::RunPrograms(FETTWork* work) {
    font->LoadPrograms();
    auto made = std::make_unique<FETTGlobalState>(font->profile, scale, pixelsPerEm);
    // These values correct distances for devices whose dots are larger or smaller than usual.
    made->compensations[1] = (93194 - pixelDiameter_) >> 10;
    made->compensations[2] = -made->compensations[1];

    FETTParams params;
    made->memory.controlValues.resize(font->controlValues.bytes.size() / 2);
    FETTExecute(kFontProgram, font->fontProgram.bytes, {}, &params, made.get(), transform, work);

    params = {};
    if (font->preProgram.bytes.empty()) params.scanControl = FETTParams::kKeepAlways;
    TTSReader reader(font->controlValues.bytes);
    for (int32_t& value : made->memory.controlValues) value = scale(reader.S16());
    FETTExecute(kPreProgram, font->preProgram.bytes, {}, &params, made.get(), transform, work);
    if (!made->keepDefaults) made->params = params;
    memory_ = made->memory;
    // Comes last, so that an FEError above leaves `state` null.
    state = std::move(made);
}
