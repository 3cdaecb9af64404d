// Reads the structures of a compact font. Throws a CFFError if the data is damaged.
// Internal to print/compact.
#pragma once

#include "print/compact/compact_converter.h"

#include <functional>
#include <span>
#include <string>
#include <vector>

namespace compact {

using Bytes = std::span<const uint8_t>;

// Reads big-endian numbers. Throws kCFFTooShort at the end of the data.
class Reader {
public:
    Reader(Bytes data, size_t at = 0) : data_(data), at_(at) {}

    uint32_t Read(int bytes = 1);
    bool AtEnd() const { return at_ >= data_.size(); }
    size_t Position() const { return at_; }

private:
    Bytes data_;
    size_t at_;
};

// The INDEX structure of compact fonts: an array of byte strings.
class CFFIndex {
public:
    CFFIndex() = default;
    CFFIndex(Bytes font, size_t at);

    int Count() const { return count_; }
    size_t End() const { return end_; }
    Bytes operator[](int entry) const;
    // Returns the number to add to the operand of a subroutine call.
    int Bias() const { return count_ < 1240 ? 107 : count_ < 33900 ? 1131 : 32768; }

private:
    size_t Offset(int entry) const;

    Bytes font_;
    int count_ = 0, offsetSize_ = 0;
    size_t offsets_ = 0, base_ = 0, end_ = 0;
};

struct CFFOperand {
    double value;
    std::string text = {}; // the decimal text of a real number
};
using Operands = std::vector<CFFOperand>;

inline constexpr int kEscape = 12;
constexpr int Escaped(int second) { return kEscape << 8 | second; }

enum class Syntax { Dict, CharString };
// Adds all operands up to the next operator to `operands`, and returns this operator. Returns -1 at the end
// of the data. `syntax` says whether the data is a dictionary or a charstring.
int ReadOperator(Reader& reader, Syntax syntax, Operands* operands);

void ForEachKey(Bytes dict, const std::function<void(int key, const Operands&)>& visit);

// The tables that all fonts of a set share.
struct FontSet {
    explicit FontSet(Bytes font);
    std::string String(int id) const;

    Bytes data;
    CFFIndex names, topDicts, strings, globalSubrs;
};

// Returns, for each glyph, the number of the string that names it. `charset` is the offset of the charset in
// `font`, or 0, 1 or 2 for a predefined one.
std::vector<uint16_t> ReadCharset(Bytes font, size_t charset, int glyphCount);

// Returns the codes of an encoding, each with the number of the string that names its glyph. `encoding` is
// the offset of the encoding in `font`, or 1 for the predefined expert encoding.
std::vector<std::pair<int, uint16_t>> ReadEncoding(Bytes font, size_t encoding,
                                                   std::span<const uint16_t> charset);

} // namespace compact
