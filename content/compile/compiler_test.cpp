// Tests which operands each operator takes, and which operators are refused.
#include "content/test_page.h"

namespace {

// One row of the tables below: what to compile, the operators that must come out in text form, and
// the errors that must be reported on the way, each with its text in parentheses. A row without
// `reports` also requires that nothing is reported.
struct Case {
    const char* contents;
    const char* trace;
    const char* reports = "";
};

std::ostream& operator<<(std::ostream& stream, const Case& each) { return stream << each.contents; }

class Operators : public PageTest, public testing::WithParamInterface<Case> {};

TEST_P(Operators, TakeTheirOperands) {
    const Case& each = GetParam();
    EXPECT_EQ(Run(each.contents), each.trace);
    EXPECT_EQ(reports, each.reports);
}

// The trace shows numbers as they were compiled, so .5 comes back as 0.5, and the line width 99999
// as 32767.
constexpr Case kSound[] = {
    {"q 1 0 0 1 72 -72.5 cm .5 w 1 J Q", "q 1 0 0 1 72 -72.5 cm 0.5 w 1 J Q"},
    {"/F1 12 Tf (a\\(b) Tj [(x)-20 (y)] TJ 1 2 (z) \" T*",
     "/F1 12 Tf (a\\(b) Tj [(x) -20 (y) ] TJ 1 2 (z) \" T*"},
    // The segments of a path become one instruction, which is executed when the path is painted.
    {"0 0 m 1 w 9 9 l 1 1 2 2 3 3 c h b* 0 0 9 9 re W* n",
     "1 w 0 0 m 9 9 l 1 1 2 2 3 3 c h b* 0 0 9 9 re W* n"},
    {"0 0 m W 0 g f n f W n", "0 g 0 0 m W f"},
    // Operands that an operator does not take remain for the next operator.
    {"1 2 3 Tc Tw", "3 Tc 2 Tw"},
    {"[ 1 [ 2 ] 3 ] 4 w", "4 w"},
    {"[] 0 d [3 5.5] 1 d", "[] 0 d [3 5.5 ] 1 d"},
    {"5 cs -1 J 99999 w 12345678901 i", "/Root cs -1 J 32767 w 32767 i"},
    {"0.1 .2 .3 rg 1 2 3 4 5 6 7 g", "0.1 0.2 0.3 rg 1 2 3 4 g", "20070022()"},
    {"scn 1 scn", "1 scn", "20070001()"},
    {"/P (x) BDC 1 0 0 RG EMC /P <</MCID 0>> BDC true 2 w %3 w\n4 w", "1 0 0 RG 2 w 4 w"},
    {"BX 1 foo EX q EX Q", "q Q", "2007000A()"},
    {"1 foo 2 w bar 0 0 m baz", "2 w 0 0 m n", "2007001F(foo)20070018()"},
    {"W f* '", "", "20070001()"},
};
// Coordinates in user space may be too large for 16.16 numbers.
constexpr Case kFar[] = {
    {"-99999.25 0 m 20000 0 20000 9 re S", "-99999.25 0 m 20000 0 20000 9 re S"},
    {"1 0 0 1 -9876543.75 5 cm 50000 0 0 -40000 0 0 cm", "1 0 0 1 -9876543.75 5 cm 50000 0 0 -40000 0 0 cm"},
    {"BT 1 0 0 1 40000.5 5 Tm 40000 -70000 TD ET", "BT 1 0 0 1 40000.5 5 Tm 40000 -70000 TD ET"},
};
// Each of these errors affects only one operator or token.
constexpr Case kRefused[] = {
    {"q w Q", "q Q", "20070001()"},
    {"q /A w Q", "q Q", "20070002()"},
    {"q ] 1 ] Q", "q Q", "20070002()"},
    {"q 3 J Q", "q Q", "20070003()"},
    {"q 0.0 J Q", "q Q", "20070002()"},
    {"q 0.5 M Q", "q Q", "20070014()"},
    {"q -1 w Q", "q Q", "20070014()"},
    {"q [0 0] 0 d Q", "q Q", "20070012()"},
    {"q [1 -1] 0 d", "q", "20070012()"},
    {"q [1 1 1 1 1 1 1 1 1 1 1 1] 0 d", "q", "20070013()"},
    {"q (x) Td Q", "q Q", "20070001()"},
    {"q [(x)] Tj 1 w", "q 1 w", "20070002()"},
    {"q /Nothing scn Q", "q Q", "20070036(Nothing)"},
    {"q Q Q 1 w", "q Q 1 w", "2007000B()"},
    {"[(a) x /N 2 (b)] TJ 1 w", "[(a) 2 (b) ] TJ 1 w", "20070002()"},
    {"1 w <4G> 2 w", "1 w 2 w", "20070002()2007001F(>)"},
    {"1 w (open 2 w", "1 w 2 w", "20070002()2007001F(open)"},
};
INSTANTIATE_TEST_SUITE_P(Sound, Operators, testing::ValuesIn(kSound));
INSTANTIATE_TEST_SUITE_P(Far, Operators, testing::ValuesIn(kFar));
INSTANTIATE_TEST_SUITE_P(Refused, Operators, testing::ValuesIn(kRefused));

using Compiler = PageTest;

TEST_F(Compiler, TakesNulBytesForWhiteSpace) {
    using namespace std::string_view_literals;
    // The literal needs its sv suffix, or it would end at the first NUL. \0003 is the octal escape
    // \000 followed by the digit 3, so the bytes between q and w are NUL, 3, NUL.
    Open(Page("\0q\0003\0w \0Q\0"sv));
    PDContentMachineRun(machine, nullptr);
    EXPECT_EQ(reports, "");
}

TEST_F(Compiler, ReadsSeveralStreamsAsOne) {
    const LumObj parts = LumNewArray(doc, true, 4);
    // The 1 at the end of the third part is the operand of the w in the fourth, so operands must
    // survive the change of parts, and so must the open path.
    for (const char* part : {"q 1 2 m 0 0", " l", "S 1", "w Q"})
        LumArrayPut(parts, LumArrayLength(parts), Stream(part));
    EXPECT_EQ(Run(Page(parts)), "q 1 2 m 0 0 l S 1 w Q");

    // After a damaged stream, the next ones are still read.
    LumArrayPut(parts, 2, Stream("zz", "/Filter /NoSuchFilter"));
    // Without the third part, nothing paints the path and w has no operand, so q and Q are all
    // that is left.
    EXPECT_EQ(Run(Page(parts)), "q Q");
    LumArrayPut(parts, 3, Stream("S 5 w Q"));
    EXPECT_EQ(Run(Page(parts)), "q 1 2 m 0 0 l S 5 w Q");
    EXPECT_EQ(reports, "2007000F()");
}

TEST_F(Compiler, TellsEmptyFromUnusableContents) {
    // A page without Contents is empty and finishes without an error, whereas an empty array or a
    // number ends with kContentBadContents.
    EXPECT_EQ(Run(Parse("<< >>")), "");
    EXPECT_TRUE(PDContentMachineGetStatus(machine).finished);
    EXPECT_EQ(Run(Page(Parse("[ ]"))), "!20070004");
    EXPECT_EQ(Run(Page(Parse("7"))), "!20070004");
    EXPECT_EQ(Run(Stream("1 w")), "1 w");
}

TEST_F(Compiler, KeepsLongContentsWhole) {
    std::string contents, expected;
    for (int i = 0; i < 3000; i++) {
        const std::string number = std::to_string(i), text(size_t(i % 700), 'x');
        // These 150 pairs of operands are taken by no operator in the loop, so a new segment has
        // to carry those that are waiting.
        if (i % 20 == 0) contents += "(left over) [(left) 1] ";
        const std::string both = number + " w (" + text + number + ") Tj " + number + " 0 m 0 0 l S ";
        contents += both;
        expected += both;
    }
    expected.pop_back();
    // TJ takes the last array and Tj the string below it, whose bytes must still be intact.
    // EXPECT_TRUE keeps a failure from printing two texts of about a megabyte.
    EXPECT_TRUE(Run(contents + "TJ Tj") == expected + " [(left) 1 ] TJ (left over) Tj");
    // The strings alone contain 998,500 bytes of x, and a segment counts as long after kLongData,
    // 8000 bytes, which makes about 125 segments.
    EXPECT_GT(machine->list.End().segment, 100);

    // Strings and the number of operands are limited, but not the length of a path.
    auto repeated = [](int count, const char* text) {
        std::string all;
        while (count-- > 0) all += text;
        return all;
    };
    const std::string path = "0 0 m" + repeated(50000, " 1 1 l") + " S";
    EXPECT_TRUE(Run(path) == path);
    EXPECT_EQ(Run("(" + repeated(32766, "a") + ") Tj").size(), 32766u + 5);
    EXPECT_EQ(Run("q (" + repeated(32767, "a") + ") Tj 1 w"), "q 1 w");
    EXPECT_EQ(Run("q (" + repeated(20000, "Q ") + ") Tj 1 w"), "q 1 w") << "its text is no contents";
    // Hexadecimal digits count by the bytes they make: 32767 pairs are refused, too, and the next
    // string is read normally.
    EXPECT_EQ(Run("q <" + repeated(32767, "20") + "> Tj 1 w (a) Tj"), "q 1 w (a) Tj");
    EXPECT_EQ(Run("q " + repeated(8189, "1 ") + "w"), "q 1 w");
    EXPECT_EQ(Run("q " + repeated(8190, "1 ") + "w 2 w"), "q 2 w") << "too many cost one operator";
}

TEST_F(Compiler, LeavesNamesForOtherDocuments) {
    std::string contents;
    for (int i = 0; i < kMaxAtoms; i++) contents += "/New" + std::to_string(i) + " gs ";
    // The loop asks for kMaxAtoms new names. Compiling must stop with an error while there is
    // still room for a name from elsewhere, which the next line adds.
    EXPECT_NE(Run(contents).find("!40000002"), std::string::npos);
    EXPECT_EQ(RTTry([] { RTAtomFromString("NameOfAnother"); }), 0u);
}

} // namespace
