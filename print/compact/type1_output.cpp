/*
 * Builds the text of a Type 1 font and hands it to the client in chunks. Each byte goes through
 * `Put`, which encrypts it and turns it into hexadecimal where required, and then through `Stage`
 * into a buffer that `Flush` empties. Unless `lenIV` is negative, glyph programs and subroutines
 * are first encrypted with a key of their own, so inside the eexec section they are encrypted
 * twice. The sections rely on what earlier ones left on the PostScript stacks, so their order
 * matters.
 */
#include "print/compact/type1_output.h"

#include <algorithm>
#include <charconv>

namespace type1 {
namespace {

constexpr uint16_t kEexecKey = 55665, kGlyphKey = 4330;
constexpr size_t kHexLine = 64;

// The next key depends on this cipher byte, so bytes must be encrypted in the order in which they
// are read. The product can reach about 3.5 billion, too much for an `int`, hence `unsigned`.
uint8_t Encrypt(uint8_t plain, uint16_t* key) {
    const auto cipher = uint8_t(plain ^ *key >> 8);
    *key = uint16_t(unsigned(cipher + *key) * 52845 + 22719);
    return cipher;
}

// The OtherSubrs for flex, a pair of curves that can be drawn as a line. They always draw the curves, and are
// for interpreters without built-in flex.
constexpr std::string_view kFlexProcedures =
    "[ {pop 16 2 roll grestore 12 6 roll curveto curveto pop pop}executeonly\r\n"
    "{gsave currentpoint newpath moveto}executeonly\r\n"
    "{currentpoint}executeonly";
// Leaves 3, the number of the empty subroutine, where the interpreter offers no way to replace
// hints.
constexpr std::string_view kHintProcedure =
    "{systemdict/internaldict known not{pop 3}{1183615869 systemdict/internaldict get exec\r\n"
    "dup/startlock known{/startlock get exec}{dup/strtlck known{/strtlck get exec}{pop 3}\r\n"
    "ifelse}ifelse}ifelse}executeonly";

} // namespace

std::string NumberText(double number) {
    char digits[32];
    // The limit keeps the longest text at 24 characters, and adding 0.0 turns -0.0 into 0.0.
    const double limited = std::clamp(number, -1e15, 1e15) + 0.0;
    std::string text(digits,
                     std::to_chars(digits, std::end(digits), limited, std::chars_format::fixed, 6).ptr);
    // 3.500000 becomes 3.5. 10.000000 becomes "10." and then "10", because the point protects the
    // zeros before it.
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return text;
}

std::string NameText(std::string_view name) {
    constexpr size_t kLongest = 127;
    constexpr std::string_view kDelimiters = "()<>[]{}/%";
    std::string text = "/";
    for (const char c : name.substr(0, kLongest))
        text += c <= ' ' || c > '~' || kDelimiters.find(c) != text.npos ? '_' : c;
    return name.empty() ? "/_" : text;
}

std::string StringText(std::string_view text) {
    std::string literal = "(";
    for (const char c : text) {
        if (c == '(' || c == ')' || c == '\\') literal += '\\';
        // The cast keeps bytes above 127 from counting as control characters where `char` is
        // signed.
        literal += uint8_t(c) < ' ' ? ' ' : c;
    }
    return literal + ")";
}

Output::Output(CFFWriteProc write, void* clientData, uint16_t chunkSize, const Options& options)
    : write_(write), clientData_(clientData),
      chunkSize_(chunkSize == 0 ? kLargestChunk : std::min(chunkSize, kLargestChunk)), options_(options) {}

// --- Bytes ---------------------------------------------------------------------------------

void Output::Flush() {
    // One flag describes the whole chunk, so `isEncrypting_` may change only right after a flush.
    if (stagedCount_ > 0) write_(staged_, stagedCount_, isEncrypting_, clientData_);
    stagedCount_ = 0;
}

void Output::Stage(uint8_t byte) {
    if (stagedCount_ == chunkSize_) Flush();
    staged_[stagedCount_++] = byte;
}

void Output::Put(uint8_t byte) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    if (!isEncrypting_) return Stage(byte);
    const uint8_t cipher = Encrypt(byte, &key_);
    if (!options_.hex) return Stage(cipher);
    Stage(uint8_t(kDigits[cipher >> 4]));
    Stage(uint8_t(kDigits[cipher & 15]));
    if ((column_ += 2) < kHexLine) return;
    // Line ends bypass the encryption, so they do not change the key.
    Stage('\r');
    Stage('\n');
    column_ = 0;
}

void Output::Text(std::string_view text) {
    for (const char character : text) Put(uint8_t(character));
}

void Output::Line(std::string_view text) {
    Text(text);
    Text("\r\n");
}

// --- Passages --------------------------------------------------------------------------------

void Output::BeginPrivate(int room) {
    constexpr std::string_view kBeginning = "currentfile eexec ";
    Line("currentdict end");
    if (options_.eexec) {
        Text(kBeginning);
        Flush();
        isEncrypting_ = true;
        // Without `hex`, the first byte becomes 0x79 ^ 0xD9 = 0xA0, which is not a hexadecimal
        // digit.
        key_ = kEexecKey;
        // The first line already holds these 18 characters, so 46 digits fill it up to 64.
        column_ = kBeginning.size();
        // The encrypted text must not begin with four hexadecimal digits. Otherwise, interpreters would take
        // all of it for hexadecimal.
        Text("yogi");
    }
    Line("dup /Private " + std::to_string(room) + " dict dup begin");
    Line("/-|{string currentfile exch readstring pop}executeonly def");
    Line("/|-{noaccess def}executeonly def");
    Line("/|{noaccess put}executeonly def");
}

void Output::WriteProgram(std::span<const uint8_t> program, bool addsReturn) {
    const int lead = std::max(options_.lenIV, 0);
    // `-|` reads exactly this many bytes after one space, so the count includes the lead bytes and
    // the return operator: a program of 10 bytes with a `lenIV` of 4 and a return gives 15.
    Text(" " + std::to_string(program.size() + size_t(lead) + addsReturn) + " -| ");
    uint16_t key = kGlyphKey;
    const auto put = [&](uint8_t byte) { Put(options_.lenIV < 0 ? byte : Encrypt(byte, &key)); };
    for (int i = 0; i < lead; i++) put('x');
    for (const uint8_t byte : program) put(byte);
    if (addsReturn) put(kReturn);
}

void Output::WriteSubr(int number, std::span<const uint8_t> program, bool addsReturn) {
    Text("dup " + std::to_string(number));
    WriteProgram(program, addsReturn);
    Line(" |");
}

void Output::WriteSubrs(const Programs& programs) {
    Line("/OtherSubrs");
    Line(programs.usesFlex ? kFlexProcedures : "[ {} {} {}");
    Line(kHintProcedure);
    // These empty procedures are the OtherSubrs 4 to 6.
    Line("{} {} {}]|-");
    Line("/Subrs " + std::to_string(programs.subrs.Count()) + "  array");
    for (int i = 0; i < programs.subrs.Count(); i++) WriteSubr(i, programs.subrs[i], true);
    Line("|-");
}

void Output::BeginCharStrings(int count) {
    // The Private dictionary and its name are on top of the stack, so `2 index` fetches the font
    // dictionary below them.
    Line("2 index /CharStrings " + std::to_string(count) + " dict dup begin");
}

void Output::WriteGlyph(std::string_view name, std::span<const uint8_t> program) {
    Text(NameText(name));
    WriteProgram(program, false);
    Line(" |-");
}

void Output::Finish() {
    // Ends the CharStrings and Private dictionaries, stores them in the font dictionary in this
    // order, and then defines the font.
    for (const char* line :
         {"end", "end", "readonly put", "noaccess put", "dup/FontName get exch definefont pop"})
        Line(line);
    if (options_.eexec) {
        Text("mark currentfile closefile\n");
        Flush();
        isEncrypting_ = false;
        Line("");
        // PostScript reads these 512 zeros as numbers above the mark, and `cleartomark` removes
        // them.
        for (int i = 0; i < 8; i++) Line(std::string(kHexLine, '0'));
        Line("cleartomark");
    }
    Flush();
}

} // namespace type1
