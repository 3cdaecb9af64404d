// Character properties for text handling, independent of how many bytes a character has: where
// words and fields end, what is a space, which characters form words of Latin letters.
#pragma once

#include "fonts/cmap/code_decoder.h"
#include "support/types.h"

#include <memory>
#include <span>
#include <vector>

class PDTextProcs {
public:
    enum Separator { kSpace, kTab };

    virtual ~PDTextProcs() = default;

    // Cuts the field up to the next separator off a text. Returns where the field starts, or null
    // when the text has no separator: then the rest is the field. For single bytes `fieldLength`
    // counts bytes, for others characters.
    virtual const uint8_t* NextField(const uint8_t** text, int32_t* length, int32_t* fieldLength,
                                     Separator separator) const = 0;
    // Where the last character starts.
    virtual int32_t LastCode(const uint8_t* text, int32_t length) const = 0;

    virtual bool IsSpace(const uint8_t* character, int32_t length) const = 0;
    virtual bool IsReturn(const uint8_t* character, int32_t length) const = 0;
    virtual bool IsNoWordPart(const uint8_t* character, int32_t length) const = 0;
    virtual bool IsLatinType(const uint8_t* character, int32_t length) const = 0;
};

const PDTextProcs& PDSingleByteTextProcs();

// For a composite font. The types of characters come from the resource library, by the name of
// the font's collection; without them every character is of an unknown type.
std::unique_ptr<PDTextProcs> PDNewMultiByteTextProcs(std::shared_ptr<const PDCodeDecoder> decoder,
                                                     RTAtom collection);

// The type of the first character, in the bits of support/data/README.md. Only for the
// procedures of a composite font.
uint16_t PDMultiByteGetCharType(const PDTextProcs& procs, const uint8_t* text, int32_t length);
