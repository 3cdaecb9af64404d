// The strings that a page shows, as runs of glyphs along a line.
//
// Each line has its own coordinate system, in which the text runs to the right and the next line is below. So
// the same rules apply to upright, rotated and vertical text.
#pragma once

#include "content/text/text.h"
#include "content/words/font_text.h"
#include "content/words/line_frame.h"
#include "content/words/style_table.h"

struct PDTextGlyph {
    const PDCodeText* text;
    double start, end; // along the line, without the spacing after the glyph
    int32_t run;
    bool isPassedOver = false; // a space that does not end a word, or an accent combined with its letter

    bool HasWidth() const { return end != start; }
};

struct PDTextRun {
    PDWFFontEntry* font;
    PDLineFrame frame;
    int32_t style;
    int32_t count; // the number of glyphs
    double start, bottom, baseline, top;
    double em;                  // the length of an em along the line
    double advance;             // the average width of a glyph
    double spacing;             // the additional space after each glyph
    bool isVertical;            // whether the font is for vertical writing
    bool continuesWord = false; // whether it completes a hyphenated word of the line before

    double Height() const { return top - bottom; }
};

// Returns whether a glyph is a mark of a letter, such as a vowel sign or an accent.
inline bool PDIsMarkOf(const PDTextGlyph& mark, const PDTextGlyph& letter, const PDTextRun& run) {
    return !mark.HasWidth() && letter.HasWidth() && mark.start > letter.start - run.em / 2 &&
           mark.start < letter.end + run.em / 2;
}

class PDTextReader {
public:
    PDTextReader(PDWFFontEntries& fonts, const PDWordEncoding& encoding, PDStyleTable& styles)
        : fonts_(fonts), encoding_(encoding), styles_(styles) {}

    // Reads a string into `run`, and its glyphs into `glyphs`. Returns false if the string is empty or its
    // font has no size on the page.
    bool Read(PDContentMachine* machine, const PDTextChunk& chunk, PDTextRun* run);
    std::vector<PDTextGlyph> glyphs;

private:
    PDWFFontEntries& fonts_;
    const PDWordEncoding& encoding_;
    PDStyleTable& styles_;
};
