/*
 * Cuts strings into fields and tells the kinds of their characters, in one way for fonts with
 * codes of one byte and in another for composite fonts. The first way compares bytes directly and
 * needs no state. The second splits the string with a decoder, takes the value of each code as a
 * character number, and looks up its type in a table for the font's collection. Its answers about
 * spaces, words and Latin text are tests of bits in this type. Objects for the same collection
 * share one table while any of them exists.
 */
#include "fonts/cmap/text_procs.h"

#include "support/atom.h"
#include "support/resources.h"

#include <algorithm>
#include <cstring>
#include <map>

namespace {

// These are bits that a type can combine: 0x8110 is kNoWord, kSpaceType and kPunctuation. kUnknown
// shares no bit with the others, so every test with Has is false for an unknown character.
constexpr uint16_t kLetter = 0x0002, kDigit = 0x0008, kPunctuation = 0x0010, kSpaceType = 0x0100,
                   kUnknown = 0x1000, kNoWord = 0x8000;

class SingleByte final : public PDTextProcs {
    const uint8_t* NextField(const uint8_t** text, int32_t* length, int32_t* fieldLength,
                             Separator separator) const override {
        const uint8_t* start = *text;
        const uint8_t* end = std::find(start, start + *length, separator == kTab ? '\t' : ' ');
        *fieldLength = int32_t(end - start);
        // Without a separator, std::find returns the end, and the field is as long as the text.
        // Otherwise `found` counts as 1 below and skips the separator. A separator at the very end
        // also counts: "ab " returns the start and leaves length 0.
        const bool found = *fieldLength < *length;
        *text = end + found;
        *length -= *fieldLength + found;
        return found ? start : nullptr;
    }
    int32_t LastCode(const uint8_t*, int32_t length) const override { return length - 1; }
    bool IsSpace(const uint8_t* character, int32_t) const override { return *character == ' '; }
    bool IsReturn(const uint8_t* character, int32_t) const override { return *character == '\r'; }
    bool IsNoWordPart(const uint8_t*, int32_t) const override { return true; }
    bool IsLatinType(const uint8_t*, int32_t) const override { return true; }
};

// The type of the characters from `low` to `high`. The resource library stores the character types of a
// collection as an array of these structures.
struct TypeRange {
    // The fields must keep this order and size, because TypesOf copies the bytes of the resource
    // straight into these structures.
    uint16_t type, low, high;
};
using Types = std::vector<TypeRange>;

std::shared_ptr<const Types> TypesOf(RTAtom collection) {
    static std::map<RTAtom, std::weak_ptr<const Types>> known;
    if (std::shared_ptr<const Types> types = known[collection].lock()) return types;
    auto types = std::make_shared<Types>();
    int32_t size = 0;
    if (void* data = RTLoadResLibData(RTAtomGetString(collection), 1, &size)) {
        // The division drops an incomplete structure at the end. Without a resource, the vector
        // stays empty, and TypeOf finds every character unknown.
        types->resize(size_t(size) / sizeof(TypeRange));
        std::memcpy(types->data(), data, types->size() * sizeof(TypeRange));
        RTFreeResourceData(data);
    }
    known[collection] = types;
    return types;
}

class MultiByte final : public PDTextProcs {
public:
    MultiByte(std::shared_ptr<const PDCodeDecoder> decoder, RTAtom collection)
        : decoder_(std::move(decoder)), types_(TypesOf(collection)) {}

    uint16_t TypeOf(const uint8_t* text, int32_t length) const {
        const uint32_t character = decoder_->Decode(text, length).value;
        for (const TypeRange& range : *types_) {
            // Stopping here requires a table sorted by `low`. In an unsorted one, later ranges
            // that contain the character would be missed.
            if (range.low > character) break;
            if (character <= range.high) return range.type;
        }
        return kUnknown;
    }

private:
    const uint8_t* NextField(const uint8_t** text, int32_t* length, int32_t* fieldLength,
                             Separator separator) const override {
        const uint8_t* start = *text;
        *fieldLength = 0;
        while (*length > 0) {
            const PDCode code = decoder_->Decode(*text, *length);
            // A tab is recognized by its code, but a space by its type, so any character whose
            // type has the space bit ends a field.
            const bool found = separator == kTab ? code.code == '\t' : IsSpace(*text, *length);
            *text += code.length;
            *length -= code.length;
            if (found) return start;
            ++*fieldLength;
        }
        return nullptr;
    }
    // Goes through the text from its start, because a byte alone does not tell whether it begins a
    // character: 0x7B can be "{" or the second byte of <967B>. `text` must therefore begin at a
    // character. An empty text gives 0.
    int32_t LastCode(const uint8_t* text, int32_t length) const override {
        int32_t at = 0, last = 0;
        while (at < length) {
            last = at;
            at += decoder_->CodeLength(text + at, length - at);
        }
        return last;
    }
    bool Has(uint16_t bits, const uint8_t* text, int32_t length) const { return TypeOf(text, length) & bits; }
    bool IsSpace(const uint8_t* text, int32_t length) const override { return Has(kSpaceType, text, length); }
    bool IsReturn(const uint8_t*, int32_t) const override { return false; }
    bool IsNoWordPart(const uint8_t* text, int32_t length) const override {
        return Has(kNoWord, text, length);
    }
    bool IsLatinType(const uint8_t* text, int32_t length) const override {
        return Has(kLetter | kDigit | kPunctuation | kSpaceType, text, length);
    }

    std::shared_ptr<const PDCodeDecoder> decoder_;
    std::shared_ptr<const Types> types_;
};

} // namespace

const PDTextProcs& PDSingleByteTextProcs() {
    static const SingleByte procs;
    return procs;
}

std::unique_ptr<PDTextProcs> PDNewMultiByteTextProcs(std::shared_ptr<const PDCodeDecoder> decoder,
                                                     RTAtom collection) {
    return std::make_unique<MultiByte>(std::move(decoder), collection);
}

uint16_t PDMultiByteGetCharType(const PDTextProcs& procs, const uint8_t* text, int32_t length) {
    // TypeOf is not part of PDTextProcs, hence the cast. It is not checked at run time, so passing
    // the object of PDSingleByteTextProcs would be undefined behavior.
    return static_cast<const MultiByte&>(procs).TypeOf(text, length);
}
