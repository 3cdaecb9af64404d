// Properties of characters, such as whether a character is a space or belongs to Latin text.
#pragma once

#include "fonts/cmap/code_decoder.h"
#include "support/types.h"

#include <memory>
#include <span>
#include <vector>

// Examines strings that a document shows in a certain font. The strings contain the codes of this font, and
// not Unicode.
class PDTextProcs {
public:
    enum Separator { kSpace, kTab };

    virtual ~PDTextProcs() = default;

    // Cuts the first field off a text, and returns the start of the field. `separator` tells whether fields
    // end at spaces or at tabs. `text` and `length` are changed to the rest of the text, after the separator.
    // `fieldLength` gets the length of the field: in bytes for a simple font, and in characters for a
    // composite one.
    //
    // If there is no separator, the whole text is the field, and the rest is empty. The function then returns
    // null instead of the start, but still sets `text`, `length` and `fieldLength`.
    virtual const uint8_t* NextField(const uint8_t** text, int32_t* length, int32_t* fieldLength,
                                     Separator separator) const = 0;
    // Returns the offset of the last character in a text.
    virtual int32_t LastCode(const uint8_t* text, int32_t length) const = 0;

    virtual bool IsSpace(const uint8_t* character, int32_t length) const = 0;
    virtual bool IsReturn(const uint8_t* character, int32_t length) const = 0;
    virtual bool IsNoWordPart(const uint8_t* character, int32_t length) const = 0;
    virtual bool IsLatinType(const uint8_t* character, int32_t length) const = 0;
};

const PDTextProcs& PDSingleByteTextProcs();

// Creates the PDTextProcs of a composite font. The types of the characters come from a table for `collection`
// in the resource library. Without such a table, all types are unknown.
std::unique_ptr<PDTextProcs> PDNewMultiByteTextProcs(std::shared_ptr<const PDCodeDecoder> decoder,
                                                     RTAtom collection);

// Returns the type of the first character in a text, as defined in support/data/README.md, or 0x1000 if it is
// unknown. `procs` must be those of a composite font.
uint16_t PDMultiByteGetCharType(const PDTextProcs& procs, const uint8_t* text, int32_t length);
