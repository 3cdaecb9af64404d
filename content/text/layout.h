// The positions of the glyphs of a shown string: how it is split into codes, and the advance from
// each glyph to the next.
//
// All lengths are in ems, so a layout doesn't depend on where the text stands or how large it is.
// A string is laid out as an array of one.
#pragma once

#include "content/machine.h"
#include "fonts/cmap/code_decoder.h"
#include "fonts/pdfont.h"

// More room after each code.
struct PDTextSpacing {
    PDTextDistance perCode, perSpace;

    static PDTextSpacing Of(const PDDrawState& state);
};

class PDTextLayout {
public:
    PDTextLayout(PDScratchPool& pool, PDFont* font, const PDTextSpacing& spacing, PDListSegment* segment,
                 const PDTextShowRec& record, bool isArray);

    // The strings of an array follow each other.
    const uint8_t* Codes() const { return codes_.get(); }
    int32_t Length() const { return length_; } // in bytes

    // From the origin of each glyph to that of the next one, kept at the first byte of its code.
    const FixedPoint* Advances() const { return advances_.get(); }

    // What the numbers before the first string move everything by, and how far the first glyph's
    // origin is from there: 0 except for vertical writing.
    FixedPoint Lead() const { return lead_; }
    FixedPoint First() const { return first_; }

    Fixed Width() const { return pen_.InEms(); } // how far the text moves on

    // How far the strings reach along the line, counted from the lead.
    Fixed Forward() const { return forward_; }
    Fixed Backward() const { return backward_; }

    // Calls onGlyph(code, length, matrix) for each glyph, whose own matrix puts it in its place. That
    // of the run stands at the first glyph.
    template <class OnGlyph> void ForEachGlyph(const DoubleMatrix& matrix, OnGlyph onGlyph) const {
        DoubleMatrix glyph = matrix;
        for (int32_t i = 0; i < length_;) {
            const int32_t bytes = decoder_.CodeLength(Codes() + i, length_ - i);
            onGlyph(Codes() + i, bytes, glyph);
            glyph.Translate(advances_[size_t(i)]);
            i += bytes;
        }
    }

private:
    void Add(PDFont* font, const PDTextSpacing& spacing, const uint8_t* text, int32_t length);
    FixedPoint Pen() const { return vertical_ ? FixedPoint{0, pen_.InEms()} : FixedPoint{pen_.InEms(), 0}; }
    void NoteReach(); // at the end of a part

    PDScratch<uint8_t> codes_;
    PDScratch<FixedPoint> advances_;
    const PDCodeDecoder& decoder_;
    const bool vertical_;
    int32_t length_ = 0, last_ = -1; // where the last code begins
    PDTextDistance pen_;             // along the line
    FixedPoint lastOrigin_ = {};
    FixedPoint lead_ = {}, first_ = {};
    Fixed forward_ = 0, backward_ = 0;
};

// Calls onNumber(distance along the line) and onString(bytes, length) for the parts of a shown text.
template <class OnNumber, class OnString>
void PDTextForEachPart(PDListSegment* segment, const PDTextShowRec& record, bool isArray, OnNumber onNumber,
                       OnString onString) {
    int length;
    if (!isArray) {
        uint8_t* text = segment->String(record.body, &length);
        if (record.drawnLength > 0) onString(text, int32_t(record.drawnLength));
        return;
    }
    for (const PDOperand& part : segment->At<PDArrayRec>(record.body)->Elements()) {
        if (part.kind == PDOperandKind::String) {
            uint8_t* text = segment->String(uint16_t(part.value), &length);
            if (length > 0) onString(text, int32_t(length));
        } else {
            onNumber(PDTextDistance{-int64_t(part.value)});
        }
    }
}

// Whether an array shows anything, and so needs a font.
inline bool PDTextArrayHasCodes(PDListSegment* segment, const PDTextShowRec& record) {
    bool hasCodes = false;
    PDTextForEachPart(
        segment, record, true, [](PDTextDistance) {}, [&](uint8_t*, int32_t) { hasCodes = true; });
    return hasCodes;
}

// How far a string moves the text along the line.
PDTextDistance PDTextStringWidth(PDFont* font, const uint8_t* text, int32_t length,
                                 const PDTextSpacing& spacing);

// Treats control characters as the font wants it: puts spaces for them, or leaves them out at the
// end. Returns the new length.
int32_t PDTextCleanString(PDFont* font, uint8_t* text, int32_t length);
