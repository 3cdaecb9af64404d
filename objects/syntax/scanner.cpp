// The scanner for PDF syntax. It reads directly from the buffer of its stream.
#include "objects/syntax/scanner.h"

#include "objects/errors.h"
#include "support/files/stream.h"
#include "support/fixed_text.h"

#include <algorithm>

namespace {

constexpr std::array<uint8_t, 257> MakeCharClasses() {
    std::array<uint8_t, 257> classes{};
    auto set = [&](const char* characters, int value) {
        for (; *characters; characters++) classes[uint8_t(*characters) + 1] = uint8_t(value);
    };
    classes[0] = classes[1] = kCharDelimiter | kCharLineEnd | kCharAlone; // end of data, NUL
    set("\t\f ", kCharDelimiter | kCharSpace);
    set("\n\r", kCharDelimiter | kCharSpace | kCharLineEnd);
    set("%/", kCharDelimiter);
    set("()<>[]{}", kCharDelimiter | kCharAlone);
    set("+-", kCharInteger | kCharReal);
    set(".", kCharReal);
    set("01234567", kCharInteger | kCharReal | kCharHexDigit | kCharOctalDigit);
    set("89", kCharInteger | kCharReal | kCharHexDigit);
    set("ABCDEFabcdef", kCharHexDigit);
    return classes;
}

bool Is(int character, uint8_t charClass) { return (LumCharClass(character) & charClass) != 0; }

int HexValue(int digit) { return digit <= '9' ? digit - '0' : (digit & 0xF) + 9; }

// Reads bytes directly from the buffer of a stream. The position of the stream itself is only correct after
// the Source was destroyed.
class Source {
public:
    explicit Source(RTStm* stm) : stm_(stm) { Enter(); }
    ~Source() { Leave(); }
    Source(const Source&) = delete;
    Source& operator=(const Source&) = delete;

    int Get() { return next_ < end_ ? *next_++ : Fill(); }

    void Unget(int character) {
        if (character < 0) return;
        if (next_ > start_) {
            next_--;
        } else {
            Leave();
            RTStmUnGetc(character, stm_);
            Enter();
        }
    }

private:
    void Enter() {
        start_ = next_ = stm_->current;
        end_ = next_ + std::max(stm_->count, 0);
    }
    void Leave() {
        if (next_ == start_) return;
        stm_->count -= int32_t(next_ - start_);
        stm_->current += next_ - start_;
        start_ = next_;
    }
    int Fill() {
        Leave();
        start_ = next_ = end_ = nullptr; // for the destructor, if `fill` raises an error
        int character = stm_->procs->fill(stm_);
        Enter();
        return character;
    }

    RTStm* stm_;
    const uint8_t *start_, *next_, *end_;
};

// Collects the bytes of a string in the field `text` of a token. Whenever `text` is full, the caller's
// procedure gets the token, and `text` is filled from its start again.
class Pieces {
public:
    Pieces(LumToken* token, LumTokenPieceProc piece, RTWord clientData)
        : token_(token), piece_(piece), clientData_(clientData) {}

    void Add(int byte) {
        if (length_ == LumToken::kMaxPiece) {
            End();
            if (piece_) piece_(token_, clientData_);
            length_ = 0;
        }
        token_->text[length_++] = char(byte);
    }

    void End() {
        token_->text[length_] = 0;
        token_->length = int16_t(length_);
    }

private:
    LumToken* token_;
    LumTokenPieceProc piece_;
    RTWord clientData_;
    int length_ = 0;
};

// Reads an escape sequence after the backslash, and returns its byte. Returns -1 for a backslash at the end
// of a line, which stands for no byte.
int ReadEscape(Source& source) {
    int character = source.Get();
    switch (character) {
    case -1: Raise(kSyntaxOpenString);
    case '\r':
        if (int next = source.Get(); next != '\n') source.Unget(next);
        return -1;
    case '\n': return -1;
    case 'n': return '\n';
    case 'r': return '\r';
    case 't': return '\t';
    case 'b': return '\b';
    case 'f': return '\f';
    }
    if (!Is(character, kCharOctalDigit)) return character;
    int value = character - '0';
    for (int i = 0; i < 2; i++) {
        int digit = source.Get();
        if (!Is(digit, kCharOctalDigit)) {
            source.Unget(digit);
            break;
        }
        value = value * 8 + digit - '0';
    }
    return value & 0xFF;
}

void ScanLiteralString(Source& source, Pieces& text) {
    for (int depth = 1;;) {
        int character = source.Get();
        switch (character) {
        case -1: Raise(kSyntaxOpenString);
        case '(': depth++; break;
        case ')':
            if (--depth == 0) return;
            break;
        case '\r':
            if (int next = source.Get(); next != '\n') source.Unget(next);
            character = '\n';
            break;
        case '\\':
            character = ReadEscape(source);
            if (character < 0) continue;
            break;
        }
        text.Add(character);
    }
}

int NextHexDigit(Source& source) {
    int character = source.Get();
    while (Is(character, kCharSpace)) character = source.Get();
    if (character != '>' && !Is(character, kCharHexDigit)) Raise(kSyntaxHexString);
    return character;
}

void ScanHexString(Source& source, Pieces& text) {
    for (;;) {
        int high = NextHexDigit(source);
        if (high == '>') return;
        int low = NextHexDigit(source);
        text.Add(HexValue(high) << 4 | (low == '>' ? 0 : HexValue(low)));
        if (low == '>') return;
    }
}

class Word {
public:
    explicit Word(LumToken* token) : token_(token) {}

    void Add(int character, uint8_t charClass) {
        if (length_ == LumToken::kMaxPiece - 1) Raise(kSyntaxLongToken);
        token_->text[length_++] = char(character);
        common_ &= charClass;
    }

    void End(LumTokenKind kind) {
        token_->text[length_] = 0;
        token_->length = int16_t(length_);
        token_->kind = kind;
    }

    // Ends the token. It is a number if it contains only characters that numbers can have.
    void EndByContents() {
        if (common_ & kCharInteger) {
            End(kTokenInteger);
            token_->value = IntegerValue();
        } else if (common_ & kCharReal) {
            End(kTokenFixed);
            token_->value = CStringToFixed(token_->text);
        } else {
            End(kTokenWord);
        }
    }

private:
    // Returns the value of the token as an integer, or the nearest value that fits in 32 bits.
    int32_t IntegerValue() const {
        const char* text = token_->text;
        bool negative = *text == '-';
        if (negative || *text == '+') text++;
        int64_t value = 0;
        for (; Is(*text, kCharHexDigit) && value <= INT32_MAX; text++) value = value * 10 + *text - '0';
        return int32_t(negative ? std::max<int64_t>(-value, INT32_MIN) : std::min<int64_t>(value, INT32_MAX));
    }

    LumToken* token_;
    int length_ = 0;
    uint8_t common_ = 0xFF;
};

// Reads what follows a "#" in a word. Two hexadecimal digits stand for a byte. Otherwise the "#" is an
// ordinary character.
void AddNumberSign(Source& source, Word& word) {
    int high = source.Get();
    if (!Is(high, kCharHexDigit)) {
        source.Unget(high);
        word.Add('#', 0);
        return;
    }
    int low = source.Get();
    if (!Is(low, kCharHexDigit)) {
        source.Unget(low);
        word.Add('#', 0);
        word.Add(high, 0);
        return;
    }
    int character = HexValue(high) << 4 | HexValue(low);
    if (character == 0) Raise(kSyntaxZeroInName);
    word.Add(character, 0);
}

// Some programs put a minus sign before a number that has one: "--5" is -5.
void SkipMoreSigns(Source& source) {
    int character = source.Get();
    while (character == '-') character = source.Get();
    source.Unget(character);
}

void ScanWord(Source& source, int first, LumToken* token) {
    if (first == '-') SkipMoreSigns(source);
    Word word(token);
    word.Add(first, LumCharClass(first));
    for (;;) {
        int character = source.Get();
        uint8_t charClass = LumCharClass(character);
        if (charClass & kCharDelimiter) {
            source.Unget(character);
            break;
        }
        if (character == '#') {
            AddNumberSign(source, word);
        } else {
            word.Add(character, charClass);
        }
    }
    word.EndByContents();
}

// Reads the first word of a comment as a token. It ends before the next space, bracket or slash, so that
// "%%EOF" is one token.
void ScanComment(Source& source, LumToken* token) {
    Word word(token);
    int character = '%';
    do {
        word.Add(character, 0);
        character = source.Get();
    } while (character == '%' || !Is(character, kCharDelimiter));
    source.Unget(character);
    word.End(kTokenWord);
}

void SetDelimiter(LumToken* token, int first, int second = 0) {
    token->kind = kTokenWord;
    token->text[0] = char(first);
    token->text[1] = char(second);
    token->text[2] = 0;
    token->length = second ? 2 : 1;
}

} // namespace

constinit const std::array<uint8_t, 257> kLumCharClasses = MakeCharClasses();

int32_t LumScanToken(RTStm* stm, RTBool skipComments, LumTokenPieceProc piece, RTWord clientData,
                     LumToken* token) {
    Source source(stm);
    int32_t skipped = 0;
    int character = source.Get();
    for (;; skipped++, character = source.Get()) {
        if (character == '%' && skipComments) {
            for (; !Is(character, kCharLineEnd); skipped++) character = source.Get();
        }
        if (!Is(character, kCharSpace)) break;
    }

    if (character < 0) {
        token->kind = kTokenEnd;
        token->text[0] = 0;
        token->length = 0;
    } else if (character == '(') {
        Pieces text(token, piece, clientData);
        ScanLiteralString(source, text);
        text.End();
        token->kind = kTokenString;
    } else if (character == '<' || character == '>') {
        int next = source.Get();
        if (next == character) {
            SetDelimiter(token, character, next);
            return skipped;
        }
        source.Unget(next);
        if (character == '>') {
            SetDelimiter(token, character);
            return skipped;
        }
        Pieces text(token, piece, clientData);
        ScanHexString(source, text);
        text.End();
        token->kind = kTokenString;
    } else if (character == '%') {
        ScanComment(source, token);
    } else if (Is(character, kCharAlone)) {
        SetDelimiter(token, character);
    } else {
        ScanWord(source, character, token);
    }
    return skipped;
}
