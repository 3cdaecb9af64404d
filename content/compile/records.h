// What the instructions of a display list refer to: paths, shown text, arrays, XObjects.
//
// They are made when the content is compiled, and hold what was found out about an element when
// it was first run, so that the next run is faster. Element procedures and the print code
// access them by their offset, which is valid while the element is being reported.
#pragma once

#include "support/double_matrix.h"
#include "support/memory.h"
#include "support/types.h"

#include <span>

inline constexpr Rect16 kWholePlane = {INT16_MIN, INT16_MIN, INT16_MAX, INT16_MAX};
inline constexpr Rect16 kEmptyRect16 = {INT16_MAX, INT16_MAX, INT16_MIN, INT16_MIN}; // for unions

// --- Operands ----------------------------------------------------------------

enum class PDOperandKind : int16_t {
    Integer = 30004,
    Real = 30005,   // as a 16.16 number
    String = 30006, // the offset of its bytes; their number is in the 16 bits before them
    Name = 30007,   // an atom
    ArrayMark = 30008,
    Array = 30009, // the offset of a PDArrayRec
};

struct PDOperand {
    int32_t value;
    PDOperandKind kind;
    // The digits that the value lacks: of a real another 16 binary places, rounded to the nearest; of one
    // beyond 16.16, which is kept as an integer, its fraction in 65536ths.
    uint16_t more = 0;
};

// Numbers and strings. Nothing else is in it, and no array.
struct PDArrayRec {
    int32_t count;
    std::span<PDOperand> Elements() { return {reinterpret_cast<PDOperand*>(this + 1), size_t(count)}; }
};

// --- Elements ----------------------------------------------------------------
//
// Boxes are in device space. A box that is not known yet covers the whole plane.

inline constexpr uint16_t kPathClip = 0x01;
inline constexpr uint16_t kPathEOClip = 0x02;
inline constexpr uint16_t kPathFill = 0x04;
inline constexpr uint16_t kPathEOFill = 0x08;
inline constexpr uint16_t kPathStroke = 0x10;
inline constexpr uint16_t kPathClose = 0x40; // before painting
inline constexpr uint16_t kPathNoPaint = 0x80;
inline constexpr uint16_t kPathPaints = kPathFill | kPathEOFill | kPathStroke;

struct PDPathRec {
    Rect16 box;
    uint16_t flags;
    uint32_t length; // of what follows, in bytes

    // The construction operators, packed as in the code: number, then the operands, which are doubles.
    const uint8_t* Segments() const { return reinterpret_cast<const uint8_t*>(this + 1); }
};

inline constexpr Fixed kNotMeasured = 0x7FFFFFFE;

// A string or array that is shown.
struct PDTextShowRec {
    Rect16 box = kWholePlane;
    Fixed advance = kNotMeasured; // of the text position, per unit of the font size
    DoublePoint origin;           // in user space
    uint16_t body = 0;            // the offset of the string's bytes, or of the array
    int16_t drawnLength = 0;      // of a string: bytes to draw
};

// What all XObjects and inline images have in common. Images have further fields.
struct PDXObjectRec : RTAllocated {
    virtual ~PDXObjectRec() = default;

    RTAtom kind = kNoAtom; // its subtype
    RTAtom name = kNoAtom; // among the resources; none for an inline image
    LumObj object;         // null for an inline image
    Rect16 box = kWholePlane;
};

// What an instruction names. The object behind the name is looked up when the instruction
// is first run: PDContentMachine::XObject and SetXObject.
struct PDXObjectRef {
    static constexpr int16_t kAnyResources = -1; // for an inline image

    RTAtom name;
    int16_t resources; // with which it was looked up
    int32_t record;    // -1: not yet
};
