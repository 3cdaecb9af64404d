// Type 3 fonts, whose glyphs are contents: each is compiled when it is first shown.
#pragma once

#include "content/machine.h"
#include "fonts/pdfont.h"

struct PDType3Rec : PDFontRenderRec {
    FloatMatrix fontMatrix = {1, 0, 0, 1, 0, 0}; // from glyph units to ems
    LumObj resources;
    bool usesCallerResources = false; // the font has none of its own
    PDResourceNames names;
    Rect16 marks = kEmptyRect16; // around what the glyphs paint, in thousandths of the em
    bool isSetUp = false;
    bool failed = false; // it can't be used, and that was reported

    // Each has a machine of its own, so that it can show other glyphs of the font.
    struct Glyph {
        bool known = false;                        // whether there is one
        std::unique_ptr<PDContentMachine> machine; // with the compiled glyph; null if there is none
        int64_t work = 0;                          // of compiling it
    };
    Glyph glyphs[256];
};

PDType3Rec* PDType3GetRec(PDFont* font);

// Keeps the record as long as it is in use.
class PDType3Use {
public:
    explicit PDType3Use(PDType3Rec* rec) : rec_(rec) { rec_->busy++; }
    ~PDType3Use() { rec_->busy--; }
    PDType3Use(const PDType3Use&) = delete;
    PDType3Use& operator=(const PDType3Use&) = delete;

private:
    PDType3Rec* rec_;
};

// Compiles the glyphs of these codes. False when the font can't be used.
bool PDTextLoadFont(PDContentMachine* machine, PDFont* font, const uint8_t* codes, int count);
