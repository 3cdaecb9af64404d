// The structures of a compact font, as far as the converter needs them. Nothing outside the data is read:
// errors in it are thrown as CFFError.
// Internal to print/compact.
#pragma once

#include "print/compact/compact_converter.h"

#include <functional>
#include <span>
#include <string>
#include <vector>

namespace compact {

using Bytes = std::span<const uint8_t>;

// Big-endian numbers.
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

// An array of byte strings.
class CFFIndex {
public:
    CFFIndex() = default;
    CFFIndex(Bytes font, size_t at);

    int Count() const { return count_; }
    size_t End() const { return end_; }
    Bytes operator[](int entry) const;
    int Bias() const { return count_ < 1240 ? 107 : count_ < 33900 ? 1131 : 32768; } // of subroutine numbers

private:
    size_t Offset(int entry) const;

    Bytes font_;
    int count_ = 0, offsetSize_ = 0;
    size_t offsets_ = 0, base_ = 0, end_ = 0;
};

struct CFFOperand {
    double value;
    std::string text = {}; // of a real number
};
using Operands = std::vector<CFFOperand>;

inline constexpr int kEscape = 12;
constexpr int Escaped(int second) { return kEscape << 8 | second; }

// Adds the operands up to the next operator, and returns that; -1 at the end of the data.
enum class Syntax { Dict, CharString };
int ReadOperator(Reader& reader, Syntax syntax, Operands* operands);

void ForEachKey(Bytes dict, const std::function<void(int key, const Operands&)>& visit);

// The header of a set of fonts.
struct FontSet {
    explicit FontSet(Bytes font);
    std::string String(int id) const;

    Bytes data;
    CFFIndex names, topDicts, strings, globalSubrs;
};

// The string of each glyph. `charset` is an offset, or one of the three that are predefined.
std::vector<uint16_t> ReadCharset(Bytes font, size_t charset, int glyphCount);

// Codes, each with the string of its glyph. `encoding` is an offset, or 1 for the expert encoding.
std::vector<std::pair<int, uint16_t>> ReadEncoding(Bytes font, size_t encoding,
                                                   std::span<const uint16_t> charset);

} // namespace compact
