/*
 * Checks the scanner by printing its tokens as one line of text and comparing that with an
 * expected line. Scan feeds a text through a Trickle, calls LumScanToken until it gets the end
 * token, and lets Show print each result. The number of bytes per refill is a parameter, because
 * Source puts back a byte from its buffer in another way than one from Fill.
 */
#include "objects/syntax/scanner.h"

#include "objects/errors.h"
#include "support/files/stream.h"

#include <gtest/gtest.h>

#include <string>
#include <string_view>

namespace {

using std::string_view_literals::operator""sv;

// Delivers a text in pieces of `piece` bytes, so that tokens begin and end anywhere in the buffer.
struct Trickle {
    std::string_view text;
    size_t piece;

    static int32_t Give(void* buffer, int32_t, RTWord data) {
        auto* self = reinterpret_cast<Trickle*>(data);
        size_t count = self->text.copy(static_cast<char*>(buffer), self->piece);
        self->text.remove_prefix(count);
        return int32_t(count);
    }
    // The stream keeps the address of this object, so the Trickle must stay in place and outlive
    // it.
    RTStmPtr Open() { return RTStmPtr(RTProcStmRdOpen(Give, reinterpret_cast<RTWord>(this))); }
};

std::string Show(const LumToken& token) {
    std::string text(token.text, size_t(token.length));
    switch (token.kind) {
    case kTokenEnd: return "end";
    case kTokenInteger: return "int " + std::to_string(token.value);
    // This is the raw 16.16 value: 3.5 is shown as 3.5 * 65536 = 229376.
    case kTokenFixed: return "fixed " + std::to_string(token.value);
    case kTokenString: return "(" + text + ")";
    default: return text;
    }
}

// Returns the tokens of a text, each after the number of bytes skipped before it, if any.
std::string Scan(std::string_view text, size_t piece, bool skipComments = true) {
    Trickle trickle{text, piece};
    RTStmPtr stm = trickle.Open();
    std::string result;
    LumToken token;
    do {
        int32_t skipped = LumScanToken(stm.get(), skipComments, nullptr, 0, &token);
        if (!result.empty()) result += ' ';
        if (skipped) result += std::to_string(skipped) + '+';
        result += Show(token);
    } while (token.kind != kTokenEnd);
    return result;
}

TEST(Scanner, Tokens) {
    struct {
        std::string_view text;
        const char* tokens;
    } const cases[] = {
        {"12 -12 +7", "int 12 1+int -12 1+int 7 end"},
        {"--12 ---.5 --", "int -12 1+fixed -32768 1+int 0 end"},
        {"3.5 -.5 5. .", "fixed 229376 1+fixed -32768 1+fixed 327680 1+fixed 0 end"},
        {"2147483647 99999999999 -2147483647 -99999999999",
         "int 2147483647 1+int 2147483647 1+int -2147483647 1+int -2147483648 end"},
        {"12a 1.2a R", "12a 1+1.2a 1+R end"},
        {"/Name/A#42#2 /#", "/Name /AB#2 1+/# end"},
        {"/A#4x /A#x/ #41", "/A#4x 1+/A#x / 1+#41 end"},
        {"[<</K>>]{}>)", "[ << /K >> ] { } > ) end"},
        {"% text\r5", "7+int 5 end"},
        {"5%x\n%y\n 6", "int 5 7+int 6 end"},
        {"(a(b)c)(\\))", "(a(b)c) ()) end"},
        {"(\\101\\0053\\53\\8\\n)", "(A\0053+8\n) end"},
        {"(a\\\r\nb\\\nc\r\nd\re)", "(abc\nd\ne) end"},
        {"<48 65 6C6C\n6f><414><>", "(Hello) (A@) () end"},
        {"1\f2 1\0002"sv, "int 1 1+int 2 1+int 1 "},
    };
    // The result is cut to the length of the expected text because the last case has a zero byte,
    // which a C string cannot hold. Its expected text stops before that byte.
    for (auto& [text, tokens] : cases) {
        // With pieces of 1 byte, putting back a byte that has just come from Fill has to go
        // through RTStmUnGetc.
        for (size_t piece : {size_t(1), size_t(2), size_t(1000)})
            EXPECT_EQ(Scan(text, piece).substr(0, std::string(tokens).size()), tokens)
                << text << " by " << piece;
    }
    EXPECT_EQ(Scan("1%%EOF\n%a/b", 3, false), "int 1 %%EOF 1+%a /b end");
}

TEST(Scanner, Errors) {
    struct {
        std::string text;
        RTErrorCode code;
    } const cases[] = {
        {"(abc", kSyntaxOpenString},
        {"(abc\\", kSyntaxOpenString},
        {"(((((" + std::string(100000, '('), kSyntaxOpenString},
        {"<41", kSyntaxHexString},
        {"<4g>", kSyntaxHexString},
        {"/a#00b", kSyntaxZeroInName},
        {std::string(511, 'x'), kSyntaxLongToken},
        {std::string(510, 'x'), 0},
    };
    // A word can have 510 characters, and Word::Add raises the error on the 511th. The code 0
    // stands for no error.
    for (auto& [text, code] : cases) EXPECT_EQ(RTTry([&] { Scan(text, 1000); }), code) << text.substr(0, 20);
}

TEST(Scanner, HandsLongStringsOutInPieces) {
    for (int length : {511, 512, 1200}) {
        std::string text;
        for (int i = 0; i < length; i++) text += char('a' + i % 26);
        Trickle trickle{text, 100};
        std::string source = "(" + text + ")";
        trickle.text = source;
        RTStmPtr stm = trickle.Open();
        std::string gathered;
        auto gather = [](LumToken* token, RTWord data) {
            EXPECT_EQ(token->length, LumToken::kMaxPiece);
            reinterpret_cast<std::string*>(data)->append(token->text);
        };
        LumToken token;
        LumScanToken(stm.get(), true, gather, reinterpret_cast<RTWord>(&gathered), &token);
        // A piece is handed out only when another byte follows a full buffer, so 511 bytes cause
        // no call and 512 cause one. For 1200 bytes, there are 1199 / 511 = 2 pieces with 1022
        // bytes, and the last 178 stay in the token.
        EXPECT_EQ(int(gathered.size()), (length - 1) / 511 * 511);
        EXPECT_EQ(gathered + token.text, text);
    }
}

} // namespace
