/*
 * These tests give the parser short texts and compare either the objects it made, written back as
 * text, or the error code it raised. The fixture supplies `doc`, `Parse` and `Text`, and the
 * inline image test reads from a memory stream instead. Broken input is also checked for entries
 * that stay behind in the document's table.
 */
#include "objects/syntax/parser.h"

#include "objects/storage/document_record.h"
#include "objects/test_document.h"
#include "support/fixed_text.h"

using namespace objects;

namespace {

using Parser = DocumentTest;

std::string Repeat(std::string_view text, int count) {
    std::string result;
    for (int i = 0; i < count; i++) result += text;
    return result;
}

// The written form differs from the input where the parser normalises: an entry with the value
// null is dropped, and `1 2 3 F` takes its three numbers back and leaves one null. 4294967292
// keeps its digits, but 4294967296 no longer fits into 32 bits and becomes 2147483647.
TEST_F(Parser, ReadsEveryKindOfObject) {
    struct {
        const char *text, *written;
    } const cases[] = {
        {"[1 -2.5 true false null /N (s)<4142>]", "[ 1 -2.5 true false null /N (s)(AB)] "},
        {"<</A<</B[[]<<>>]>>/C 3 0 R>>", "<< /A << /B [ [ ] << >> ] >> /C 3 0 R >> "},
        {"<< /A null /B 1 >>", "<< /B 1 >> "},
        {"% comment\n[1%x\r2]", "[ 1 2 ] "},
        {"/Name", "/Name "},
        {"[1 2 3 F 4]", "[ null 4 ] "},
        {"[4294967292 4294967296]", "[ 4294967292 2147483647 ] "},
    };
    for (auto& [text, written] : cases) EXPECT_EQ(Text(Parse(text)), written);
    EXPECT_EQ(LumDocGetNumIndirectObjects(doc), 4); // with an entry for the object that is referred to
}

TEST_F(Parser, FlagsCanBeWrittenWithoutASign) {
    const LumObj flags = Parse("[-4 4294967292 3]");
    // 4294967292 is 2^32 - 4, which has the same 32 bits as -4. As flags both give -4, while the
    // plain integer value stops at INT32_MAX.
    for (int i = 0; i < 3; i++) EXPECT_EQ(LumFlagsValue(LumArrayGet(flags, i)), i == 2 ? 3 : -4);
    EXPECT_EQ(LumIntegerValue(LumArrayGet(flags, 1)), INT32_MAX);
}

// Far from the origin of a page, every digit of a factor counts.
TEST_F(Parser, ReadsAllDigitsOfAMatrix) {
    const LumObj dict = Parse("<< /Matrix [ 0.12345 0.1234 -.00024 0.123456789 0 0 ] >>");
    DoubleMatrix matrix;
    LumGetDoubleMatrix(dict, atom::Matrix, &matrix);
    // "0.1234" is short enough to be stored as a Fixed alone, 8087 / 65536 = 0.123398. Without
    // this step it would miss the tolerance of 1e-8.
    matrix = DoubleMatrixAsWritten(matrix);
    EXPECT_NEAR(matrix.a, 0.12345, 1e-8);
    EXPECT_NEAR(matrix.b, 0.1234, 1e-8);
    EXPECT_NEAR(matrix.c, -0.00024, 1e-8);
    EXPECT_NEAR(matrix.d, 0.123456789, 1e-8);
}

TEST_F(Parser, BrokenSyntaxLeavesNothingBehind) {
    struct {
        std::string text;
        RTErrorCode code;
    } const cases[] = {
        {"", kSyntaxEndOfData},
        {"[1 2 (a) [", kSyntaxEndOfData},
        {"[1 2 >>", kSyntaxDictClose},
        {"<< /A [(a)] ]", kSyntaxArrayClose},
        {"]", kSyntaxArrayClose},
        {"<< /A >>", kSyntaxOddDict},
        {"<< 1 2 >>", kErrorNotName},
        {"[-1 0 R]", kSyntaxReference},
        {"[1 -1 R]", kSyntaxReference},
        {"[8388608 0 R]", kSyntaxReference},
        {"[/A 0 R]", kErrorNotNumber},
        {"[1 0 R 0 R]", kErrorNotNumber},
        {"[0 R]", kSyntaxStackEmpty},
        {"[1 2 F]", kSyntaxStackEmpty},
        {"[(a) endobj", kErrorUnexpectedKind},
        {"[(a) endstream", kSyntaxEndstream},
        {"<<>> stream", 0}, // a direct object ends with its closing bracket
        {"[<<>> stream", kSyntaxStreamHere},
        {"[nonsense]", kSyntaxKeyword},
        {"<< /A 1 ID", kSyntaxDictClose},
        {"(" + std::string(65533, 'x') + ")", kSyntaxLongString},
        {"(" + std::string(65532, 'x') + ")", 0},
        {"[" + Repeat("1 ", 32767) + "]", kErrorTooManyElements},
        {Repeat("[(a)", 10000), kSyntaxEndOfData},
        {Repeat("<</A", 10000) + ">>", kSyntaxOddDict},
    };
    for (auto& [text, code] : cases) {
        auto parse = [&] {
            LumObj result;
            EXPECT_RAISES(code, result = Parse(text)) << text.substr(0, 30);
            // Only the two cases with code 0 assign `result`. In the others it keeps its initial
            // value.
            LumObjDestroyDeep(result);
            return doc->tables[0].count;
        };
        // The first run may enlarge the table, so its count is the reference. A second run that
        // leaves entries behind would raise it.
        int32_t numbers = parse();
        EXPECT_EQ(parse(), numbers) << text.substr(0, 30); // all entries were freed
    }
    // The same document must still parse correctly after all these errors.
    EXPECT_EQ(Text(Parse("[(fine)]")), "[ (fine)] ");
}

// With 10000 levels, a function that calls itself for each level could use up the call stack, both
// in parsing and in destroying.
TEST_F(Parser, NestingDoesNotRecurse) {
    const int depth = 10000;
    LumObj holder = LumNewArray(doc, true, 1);
    LumArrayPut(holder, 0, Parse(Repeat("[", depth) + "(deep)" + Repeat("]", depth)));
    LumObjUnload(holder);
    LumObj inner = LumArrayGet(holder, 0);
    // `inner` starts at the outermost array, so 9999 steps lead to the innermost one, which holds
    // the string.
    for (int i = 1; i < depth; i++) inner = LumArrayGet(inner, 0);
    EXPECT_EQ(LumStringCopy(LumArrayGet(inner, 0)), "deep");
    LumObjDestroyDeep(LumArrayGet(holder, 0));
    EXPECT_EQ(Text(holder), "1 0 obj|[ |null |]|endobj|");
}

TEST_F(Parser, ReadsInlineImageDictionaries) {
    // The byte that follows is appended to show where the reader stopped: directly after ID, with
    // the line feed still unread.
    auto read = [&](std::string_view text) {
        RTStmPtr stm(RTMemStmRdOpen(text.data(), int32_t(text.size())));
        LumObj dict = LumReadImageDict(doc, stm.get());
        return Text(dict) + char(RTStmGetc(stm.get()));
    };
    EXPECT_EQ(read("/W 5 /DP [<</K -1>>] /IM true ID\nxyz"), "<< /W 5 /DP [ << /K -1 >> ] /IM true >> \n");
    EXPECT_RAISES(kSyntaxArrayClose, read("/W 5 ] ID"));
    EXPECT_RAISES(kSyntaxDictClose, read("/W 5 >> ID"));
    EXPECT_RAISES(kSyntaxEndOfData, read("/W 5"));
}

} // namespace
