// The codes of a shown string, and the distance from each glyph to the next one. All lengths are in ems. A
// single string is treated like a TJ array with one element.
#pragma once

#include "content/machine.h"
#include "fonts/cmap/code_decoder.h"
#include "fonts/pdfont.h"

struct PDTextSpacing {
    PDTextDistance perCode, perSpace;

    static PDTextSpacing Of(const PDDrawState& state);
};

class PDTextLayout {
public:
    PDTextLayout(PDScratchPool& pool, PDFont* font, const PDTextSpacing& spacing, PDListSegment* segment,
                 const PDTextShowRec& record, bool isArray);

    // Returns the bytes of all strings, without gaps.
    const uint8_t* Codes() const { return codes_.get(); }
    int32_t Length() const { return length_; } // in bytes

    // Returns an array with an entry for each byte of Codes(). The entry for the first byte of a code is the
    // distance from the origin of its glyph to that of the next glyph. The entries for further bytes of the
    // code are 0.
    const FixedPoint* Advances() const { return advances_.get(); }

    // Lead returns how far the numbers before the first string of a TJ array move the text position. First
    // returns the distance from the moved text position to the origin of the first glyph. In horizontal
    // writing, this is 0.
    FixedPoint Lead() const { return lead_; }
    FixedPoint First() const { return first_; }

    Fixed Width() const { return pen_.InEms(); } // how far the text position moves

    // The text covers the part of the line from Backward() to Forward(). Both are distances from the start of
    // the first string, positive to the right or upwards.
    Fixed Forward() const { return forward_; }
    Fixed Backward() const { return backward_; }

    // Calls onGlyph(code, length, matrix) for each glyph. `matrix` converts from ems to user space, and its
    // translation is the origin of the first glyph. onGlyph receives the matrix with the origin of its own
    // glyph.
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
    void NoteReach(); // called after each string, and after each number that follows one

    PDScratch<uint8_t> codes_;
    PDScratch<FixedPoint> advances_;
    const PDCodeDecoder& decoder_;
    const bool vertical_;
    int32_t length_ = 0, last_ = -1; // where the last code begins; -1 if there is none yet
    PDTextDistance pen_;             // the distance along the line so far
    FixedPoint lastOrigin_ = {};
    FixedPoint lead_ = {}, first_ = {};
    Fixed forward_ = 0, backward_ = 0;
};

// Calls onString(bytes, length) for each string of a shown text, and onNumber(distance) for each number
// between the strings. The distance is along the line.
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
            onNumber(PDTextDistance{-part.InFixedSteps()});
        }
    }
}

inline bool PDTextArrayHasCodes(PDListSegment* segment, const PDTextShowRec& record) {
    bool hasCodes = false;
    PDTextForEachPart(
        segment, record, true, [](PDTextDistance) {}, [&](uint8_t*, int32_t) { hasCodes = true; });
    return hasCodes;
}

// Returns how far a string moves the text position along the line.
PDTextDistance PDTextStringWidth(PDFont* font, const uint8_t* text, int32_t length,
                                 const PDTextSpacing& spacing);

// Replaces tabs and zero bytes in `text` by spaces, and removes line ends from its end. The flags of the font
// decide which of these changes are made (PDFontGetStateFlags). Returns the new length.
int32_t PDTextCleanString(PDFont* font, uint8_t* text, int32_t length);
