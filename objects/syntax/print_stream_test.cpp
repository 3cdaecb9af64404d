/*
 * Each test lets the functions write to a stream that collects its output in a string, and
 * compares this string with the expected bytes. The helper Written owns the stream and can limit
 * how much it accepts, which is how write errors are provoked.
 */
#include "objects/syntax/print_stream.h"

#include "support/atom.h"
#include "support/error.h"

#include <gtest/gtest.h>

#include <string>
#include <string_view>

namespace {

using std::string_view_literals::operator""sv;

// `room` is the number of bytes that the sink accepts. A block that does not fit is refused as a
// whole, by returning 0.
template <class Work> std::string Written(Work work, size_t room = SIZE_MAX) {
    struct Sink {
        std::string text;
        size_t room;
    } sink{{}, room};
    auto take = [](void* bytes, int32_t count, RTWord data) {
        auto* to = reinterpret_cast<Sink*>(data);
        if (to->text.size() + size_t(count) > to->room) return 0;
        to->text.append(static_cast<char*>(bytes), size_t(count));
        return count;
    };
    RTStmPtr stm(RTProcStmWrOpen(take, reinterpret_cast<RTWord>(&sink)));
    work(stm.get());
    // The stream must be closed before the text is read, because bytes may still be in its buffer.
    stm.reset();
    return sink.text;
}

TEST(PrintStream, Strings) {
    struct {
        std::string_view bytes;
        bool raw;
        std::string_view text;
    } const cases[] = {
        {"", false, "()"},
        {"a(b)c\\", false, "(a\\(b\\)c\\\\)"},
        {"\r\n\t\b\f", false, "(\\r\\n\\t\\b\\f)"},
        {"\r\n\t\b\f", true, "(\\r\\n\t\b\f)"},
        {"\310\001\0"sv, false, "(\\310\\001\\000)"},
        {"\310\001\0"sv, true, "(\310\001\0)"sv},
    };
    // The views carry their length, so the cases with a zero byte are compared to their end.
    for (auto& [bytes, raw, text] : cases)
        EXPECT_EQ(Written([&](RTStm* stm) { WritePSStr(stm, bytes.data(), int32_t(bytes.size()), raw); }),
                  text);

    // Lines end after 72 columns, but never inside an escape.
    std::string plain(150, 'x'), brackets(37, '(');
    std::string line(72, 'x');
    EXPECT_EQ(Written([&](RTStm* stm) { WritePSStr(stm, plain.data(), 150, false); }),
              "(" + line + "\\\r" + line + "\\\r" + "xxxxxx)");
    // The opening bracket and 36 escapes of two columns take 1 + 72 = 73 characters. What remains
    // is the line break, the last escape and the closing bracket.
    EXPECT_EQ(Written([&](RTStm* stm) { WritePSStr(stm, brackets.data(), 37, false); }).substr(73),
              "\\\r\\()");
}

// Each name is written in three ways: as a PostScript value, as a PostScript key without
// operators, and as a PDF name with # escapes.
TEST(PrintStream, Names) {
    struct {
        const char* name;
        const char *ps, *psKey, *pdf;
    } const cases[] = {
        {"Helvetica", "/Helvetica ", "/Helvetica ", "Helvetica"},
        {"A#B D", "(A#B D) cvn cvlit ", "(A#B D) ", "A#23B#20D"},
        {"a/b%(\351", "(a/b%\\(\\351) cvn cvlit ", "(a/b%\\(\\351) ", "a#2Fb#25#28#E9"},
        {"", "() cvn cvlit ", "() ", ""},
    };
    for (auto& [name, ps, psKey, pdf] : cases) {
        RTAtom atom = RTAtomFromString(name);
        EXPECT_EQ(Written([=](RTStm* stm) { PSWriteName(stm, atom, false, false); }), ps);
        EXPECT_EQ(Written([=](RTStm* stm) { PSWriteName(stm, atom, false, true); }), psKey);
        EXPECT_EQ(Written([=](RTStm* stm) { PSWriteNameChars(stm, atom); }), pdf);
    }
}

TEST(PrintStream, FormattedText) {
    EXPECT_EQ(Written([](RTStm* stm) {
                  // 0x18000 is 98304 / 65536 = 1.5. `%s` copies its bracket unchanged, while `%S`
                  // adds the outer brackets and escapes the inner one.
                  EXPECT_EQ(PSPrintf(stm, "%d %f%%%%\n%s%S%a", int32_t(-5), Fixed(0x18000), "a(", "b(",
                                     int(atom::Root)),
                            0);
              }),
              "-5 1.5%%\r\na((b\\()Root");
    EXPECT_EQ(Written([](RTStm* stm) { EXPECT_EQ(PSPrintf(stm, "x%qy"), -1); }), "x");
    // A lone percent sign at the end counts as an unknown directive, and the text before it is
    // kept.
    EXPECT_EQ(Written([](RTStm* stm) { EXPECT_EQ(PSPrintf(stm, "x%"), -1); }), "x");
    EXPECT_EQ(Written([](RTStm* stm) { PSWriteHexString(stm, "\x0a\x1b", 2); }), "<0a1b>");
}

TEST(PrintStream, RaisesWhenTheStreamTakesNoMore) {
    std::string block(5000, 'x');
    auto fill = [&](RTStm* stm) { PSWriteBytes(stm, block.data(), 5000); };
    // Single bytes may first collect in the stream's buffer, so the error can come later than at
    // byte 101. The block is long so that it comes before the stream is closed, where Written
    // would not report it.
    auto fillSlowly = [&](RTStm* stm) {
        for (char c : block) PSPutChar(stm, uint8_t(c));
    };
    EXPECT_EQ(RTTry([&] { Written(fill, 100); }), kErrorStreamWrite);
    EXPECT_EQ(RTTry([&] { Written(fillSlowly, 100); }), kErrorStreamWrite);
}

} // namespace
