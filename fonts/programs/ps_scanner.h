// Reads the PostScript text of font programs.
//
// Font programs are not executed. A parser looks for known names, and reads the values behind them.
// Internal to fonts.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// A number, name, word, string or bracket of a PostScript text.
struct PSToken {
    // A kName begins with a slash, such as /FontName, and a kWord does not. kOpen and kClose are brackets or
    // braces.
    enum Kind { kEnd, kNumber, kName, kWord, kString, kOpen, kClose };

    Kind kind = kEnd;
    std::string_view text; // the characters of the token, without the slash of a name
    double number = 0;     // the value of a number; 1 for the word "true"
};

// The value of an entry in a font program. It is a number, name or other single token, or an array or
// procedure of such values.
struct PSValue {
    double number = 0;
    std::string text;
    std::vector<PSValue> list;
    bool isList = false;

    // Returns the element `i` of an array as a number, or 0 if there is none. If the value is not an array
    // but a single number, returns this number, whatever `i` is.
    double At(size_t i) const;
};

class PSScanner {
public:
    explicit PSScanner(std::span<const uint8_t> bytes) : bytes_(bytes) {}

    PSToken Next();
    PSToken Peek();
    // Reads the next value. Only the first 16,384 values of an array are read, which is enough for any real
    // font.
    PSValue Value();

    // Returns `count` bytes of binary data. The data follows the word that was read last, such as RD, and a
    // single space after this word. Returns nothing if the text has fewer bytes.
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
