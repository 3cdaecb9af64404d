// Reads the PostScript text of font programs.
//
// Font programs are read, not run: a parser looks for the names that it knows and takes the
// value after each.
// Internal to fonts.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct PSToken {
    enum Kind { kEnd, kNumber, kName, kWord, kString, kOpen, kClose }; // kName: with a slash

    Kind kind = kEnd;
    std::string_view text; // without the slash
    double number = 0;     // true is 1, false 0
};

// A number, a name, or an array or procedure of these.
struct PSValue {
    double number = 0;
    std::string text;
    std::vector<PSValue> list;
    bool isList = false;

    // The i-th element, 0 beyond the end; a number stands for all elements.
    double At(size_t i) const;
};

class PSScanner {
public:
    explicit PSScanner(std::span<const uint8_t> bytes) : bytes_(bytes) {}

    PSToken Next();
    PSToken Peek();
    // The value that starts here. Arrays are read to their end, unless they are larger than those of any
    // font.
    PSValue Value();

    // The bytes after a word such as RD and the single space after it.
    std::span<const uint8_t> Binary(double count);

    size_t Position() const { return at_; }
    void Seek(size_t position) { at_ = position < bytes_.size() ? position : bytes_.size(); }

private:
    PSValue ValueOf(const PSToken& token, int depth, size_t* left);
    void SkipString();
    uint8_t Byte(size_t at) const { return at < bytes_.size() ? bytes_[at] : 0; }

    std::span<const uint8_t> bytes_;
    size_t at_ = 0;
};
