// The records to which the instructions of a display list refer: paths, shown text, arrays and XObjects.
//
// The records of XObjects are created when the content is first run, and all others when it is compiled. The
// first run also stores results in the records, so that the next run is faster. Element procedures and the
// print code access a record by its offset. They may use the offset only while the element is being reported.
#pragma once

#include "support/double_matrix.h"
#include "support/memory.h"
#include "support/types.h"

#include <span>

inline constexpr Rect16 kWholePlane = {INT16_MIN, INT16_MIN, INT16_MAX, INT16_MAX};
inline constexpr Rect16 kEmptyRect16 = {INT16_MAX, INT16_MAX, INT16_MIN, INT16_MIN}; // the start of a union

// --- Operands ----------------------------------------------------------------

enum class PDOperandKind : int16_t {
    Integer = 30004,
    Real = 30005,   // a 16.16 number
    String = 30006, // the offset of its bytes; the 16 bits before them contain the length
    Name = 30007,   // the atom of the name
    ArrayMark = 30008,
    Array = 30009, // the offset of a PDArrayRec
};

struct PDOperand {
    int32_t value;
    PDOperandKind kind;
    // The part of a number that does not fit into `value`. For a Real, this is a signed 16-bit number in
    // units of 2^-32 (see MoreDigitsOf). For an Integer, this is a fraction in units of 1/65536. An Integer
    // can have a fraction, because real numbers that are too large for 16.16 are stored in this way.
    uint16_t more = 0;

    // Returns the value of an Integer or a Real in units of 1/65536. It can be too large for a Fixed.
    int64_t InFixedSteps() const {
        return kind == PDOperandKind::Integer ? int64_t(value) * kFixedOne + more : value;
    }
    double Number() const { return double(InFixedSteps()) / kFixedOne; }
};

// An array of numbers and strings. Other elements are left out when the content is compiled. Numbers are of
// the kind Real. There is one exception: in an array with strings, a number that is too large for 16.16
// remains an Integer.
struct PDArrayRec {
    int32_t count;
    std::span<PDOperand> Elements() { return {reinterpret_cast<PDOperand*>(this + 1), size_t(count)}; }
};

// --- Elements ----------------------------------------------------------------
//
// The boxes of elements are in device space. Until a box is known, it covers the whole plane.

inline constexpr uint16_t kPathClip = 0x01;
inline constexpr uint16_t kPathEOClip = 0x02;
inline constexpr uint16_t kPathFill = 0x04;
inline constexpr uint16_t kPathEOFill = 0x08;
inline constexpr uint16_t kPathStroke = 0x10;
inline constexpr uint16_t kPathClose = 0x40; // closes the path before painting it
inline constexpr uint16_t kPathNoPaint = 0x80;
inline constexpr uint16_t kPathPaints = kPathFill | kPathEOFill | kPathStroke;

struct PDPathRec {
    Rect16 box;
    uint16_t flags;
    bool isOutline;  // whether the previous path filled the same shape, in the current fill color
    uint32_t length; // the number of bytes that follow this record

    // Returns the path construction operators. Each is a 16-bit code with its operands as doubles.
    const uint8_t* Segments() const { return reinterpret_cast<const uint8_t*>(this + 1); }
};

inline constexpr Fixed kNotMeasured = 0x7FFFFFFE;

// A string or a TJ array that is shown.
struct PDTextShowRec {
    Rect16 box = kWholePlane;
    Fixed advance = kNotMeasured; // how far the text position moves, per unit of the font size
    DoublePoint origin;           // the position of the first glyph in user space
    uint16_t body = 0;            // the offset of the string's bytes, or of the array
    int16_t drawnLength = 0;      // the number of bytes to draw if the body is a string
};

// The fields that all XObjects and inline images have. PDImageRec adds the fields of images.
struct PDXObjectRec : RTAllocated {
    virtual ~PDXObjectRec() = default;

    RTAtom kind = kNoAtom; // the subtype of the XObject
    RTAtom name = kNoAtom; // the name in the resources; kNoAtom for an inline image
    LumObj object;         // null for an inline image
    Rect16 box = kWholePlane;
};

// The operand of an instruction that draws an XObject. The XObject is looked up by its name when the
// instruction is first executed.
struct PDXObjectRef {
    static constexpr int16_t kAnyResources = -1; // used for inline images, which have no name to look up

    RTAtom name;
    int16_t resources; // the PDMachineResources::Version for which the name was looked up
    int32_t record;    // the index of the XObject's record; -1 if it has none yet
};
