// The work that glyphs take.
//
// Fonts are untrusted: a glyph of a few bytes can take a thousand times longer than a letter. So the code
// that builds glyphs adds its work to FEWork::done, and code that draws text gives up a page that takes too
// long.
#pragma once

#include <cstdint>

struct FEWork {
    static inline int64_t done = 0; // estimated nanoseconds since the program was started

    // The estimated nanoseconds for the parts of building a glyph.
    static constexpr int64_t kGlyph = 1000;
    static constexpr int64_t kByte = 2;       // of a glyph's program that has to be decrypted
    static constexpr int64_t kStep = 8;       // a step of a program
    static constexpr int64_t kStem = 20;      // of a compact glyph, each time that its program chooses hints
    static constexpr int64_t kPoint = 20;     // of a TrueType glyph, or in the twilight zone
    static constexpr int64_t kLine = 50;      // of an outline, after its curves were divided into lines
    static constexpr int64_t kCrossing = 100; // of such a line and a row or column of pixels
};
