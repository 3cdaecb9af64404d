// Shown strings, as runs of glyphs along a line.
//
// A line is measured in a frame of its own, turned so that the text runs to the right and the next line
// is below. What holds for a line of text then holds for upright, rotated and vertical text alike.
#pragma once

#include "content/text/text.h"
#include "content/words/font_text.h"
#include "content/words/line_frame.h"
#include "content/words/style_table.h"

struct PDTextGlyph {
    const PDCodeText* text;
    double start, end; // along the line, without the spacing after it
    int32_t run;
    bool isPassedOver = false; // a space without room, or an accent that its letter has

    bool HasWidth() const { return end != start; }
};

struct PDTextRun {
    PDWFFontEntry* font;
    PDLineFrame frame;
    int32_t style;
    int32_t count; // of glyphs
    double start, bottom, baseline, top;
    double em;                  // along the line
    double advance;             // of a glyph, on average
    double spacing;             // after each glyph
    bool isVertical;            // vertical writing
    bool continuesWord = false; // on a new line, after a hyphen

    double Height() const { return top - bottom; }
};

// Vowel signs and accents that take no room of their own, and stand at a letter.
inline bool PDIsMarkOf(const PDTextGlyph& mark, const PDTextGlyph& letter, const PDTextRun& run) {
    return !mark.HasWidth() && letter.HasWidth() && mark.start > letter.start - run.em / 2 &&
           mark.start < letter.end + run.em / 2;
}

// Reads the strings that a page shows.
class PDTextReader {
public:
    PDTextReader(PDWFFontEntries& fonts, const PDWordEncoding& encoding, PDStyleTable& styles)
        : fonts_(fonts), encoding_(encoding), styles_(styles) {}

    // False when there is nothing in it, or it has no size. The run's glyphs replace those of the last one.
    bool Read(PDContentMachine* machine, const PDTextChunk& chunk, PDTextRun* run);
    std::vector<PDTextGlyph> glyphs;

private:
    PDWFFontEntries& fonts_;
    const PDWordEncoding& encoding_;
    PDStyleTable& styles_;
};
