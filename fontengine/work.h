// The work that glyphs take.
//
// Fonts are untrusted: a glyph of a few bytes can take a thousand times longer than a letter. So the code
// that builds glyphs adds its work to FEWork::done, and code that draws text gives up a page that takes too
// long.
#pragma once

#include <cstdint>

struct FEWork {
    static inline int64_t done = 0; // estimated nanoseconds since the program was started

    // How long the parts of building a glyph take, in estimated nanoseconds.
    static constexpr int64_t kGlyph = 1000;   // for each glyph, in addition to the other times
    static constexpr int64_t kByte = 2;       // for each byte of a glyph's program that is decrypted
    static constexpr int64_t kStep = 8;       // for each step of a program
    static constexpr int64_t kStem = 20;      // for each stem, whenever a compact glyph chooses its hints
    static constexpr int64_t kPoint = 20;     // for each point of a TrueType glyph or the twilight zone
    static constexpr int64_t kLine = 50;      // for each straight line into which an outline is divided
    static constexpr int64_t kCrossing = 100; // for each row or column of pixels that such a line crosses
};
