// Type 3 fonts, whose glyphs are content streams. Each glyph is compiled when it is first shown.
#pragma once

#include "content/machine.h"
#include "fonts/pdfont.h"

struct PDType3Rec : PDFontRenderRec {
    FloatMatrix fontMatrix = {1, 0, 0, 1, 0, 0}; // from glyph units to ems
    LumObj resources;
    bool usesCallerResources = false; // whether the font has no resources of its own
    PDResourceNames names;
    Rect16 marks = kEmptyRect16; // the box around the glyphs measured so far; see MeasureScale
    bool isSetUp = false;
    bool failed = false; // the font can't be used, and that was reported

    // A glyph of the font. Its content can itself show text in this font. Then another glyph is drawn before
    // this one is complete. A machine cannot run both at the same time, so each glyph has a machine of its
    // own.
    struct Glyph {
        bool known = false;                        // whether the font was searched for the glyph
        std::unique_ptr<PDContentMachine> machine; // null if the font lacks the glyph
        int64_t work = 0;                          // the work that compiling it took
    };
    Glyph glyphs[256];
};

PDType3Rec* PDType3GetRec(PDFont* font);

// Keeps the record of a Type 3 font from being freed.
class PDType3Use {
public:
    explicit PDType3Use(PDType3Rec* rec) : rec_(rec) { rec_->busy++; }
    ~PDType3Use() { rec_->busy--; }
    PDType3Use(const PDType3Use&) = delete;
    PDType3Use& operator=(const PDType3Use&) = delete;

private:
    PDType3Rec* rec_;
};

// Compiles the glyphs of a Type 3 font for the `count` codes in `codes`. Returns false if the font cannot be
// used.
bool PDTextLoadFont(PDContentMachine* machine, PDFont* font, const uint8_t* codes, int count);
