// Writes the text of a Type 1 font program, with both kinds of encryption.
#pragma once

#include "print/compact/compact_converter.h"
#include "print/compact/type1_code.h"

#include <string>
#include <string_view>

namespace type1 {

std::string NumberText(double number);         // with at most six decimals
std::string NameText(std::string_view name);   // with a slash, and "_" for special characters
std::string StringText(std::string_view text); // in parentheses; escapes or replaces special characters

class Output {
public:
    static constexpr uint16_t kLargestChunk = 4096;
    struct Options {
        int lenIV = 4;
        bool hex = false, eexec = true;
    };

    Output(CFFWriteProc write, void* clientData, uint16_t chunkSize, const Options& options);

    void Text(std::string_view text);
    void Line(std::string_view text);

    // These functions write the sections that follow the entries of the font dictionary. Call them in this
    // order. After BeginPrivate, write the entries of the Private dictionary with Line.
    void BeginPrivate(int room);
    void WriteSubrs(const Programs& programs); // and the OtherSubrs that they call
    void BeginCharStrings(int count);
    void WriteGlyph(std::string_view name, std::span<const uint8_t> program);
    void Finish();

    // Writes one subroutine. Call this instead of WriteSubrs to copy the subroutines of a compact font
    // without converting them to Type 1.
    void WriteSubr(int number, std::span<const uint8_t> program, bool addsReturn);

private:
    void WriteProgram(std::span<const uint8_t> program, bool addsReturn);
    void Put(uint8_t byte);
    void Stage(uint8_t byte);
    void Flush();

    const CFFWriteProc write_;
    void* const clientData_;
    const uint16_t chunkSize_;
    const Options options_;
    uint8_t staged_[kLargestChunk];
    uint16_t stagedCount_ = 0;
    bool isEncrypting_ = false;
    uint16_t key_ = 0;
    size_t column_ = 0;
};

} // namespace type1
