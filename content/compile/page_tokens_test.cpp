/*
 * Reads one short content stream through PDPageStmGetToken and checks kind, value, text, length
 * and byte count as the tokens come. Every call continues where the last one stopped, so the
 * expectations must stay in the order of the text.
 */
#include "content/compile/page_tokens.h"

#include "content/test_page.h"
#include "objects/streams/stream_data.h"

#include <numeric>

namespace {

using PageTokens = PageTest;

TEST_F(PageTokens, ComeOneByOne) {
    const std::string longString(1000, 's'), longName(300, 'n');
    const std::string text =
        "12 -.5 /Name (" + longString + ")(ab) /" + longName + " Tj %x\n(" + longString + ")";
    const LumObj filters = Parse("<< /Filter /ASCIIHexDecode >>");
    const RTStmPtr source(RTMemStmRdOpen(text.data(), int32_t(text.size())));
    const LumObj stream = LumNewStream(doc, true, source.get(), 0, true, filters, {}, -1);
    const RTStmPtr stm(LumStreamOpenStm(stream, kDataDecoded));

    std::vector<int32_t> pieces;
    int32_t bytesRead = 0;
    // Flag 1 skips comments, so the string after %x directly follows Tj. Without `inPieces` the
    // procedure is null, and `pieces` stays empty.
    auto next = [&](bool inPieces) {
        const PDPageStringProc add = [](const void*, int32_t length, RTWord list) {
            reinterpret_cast<std::vector<int32_t>*>(list)->push_back(length);
        };
        pieces.clear();
        PDPageToken token;
        bytesRead = PDPageStmGetToken(stm.get(), 1, inPieces ? add : nullptr,
                                      reinterpret_cast<RTWord>(&pieces), &token);
        return token;
    };
    EXPECT_EQ(next(false).value, 12);
    EXPECT_EQ(next(false).value, -kFixedHalf);
    EXPECT_STREQ(next(false).text, "/Name");
    // Five characters and one separating space.
    EXPECT_EQ(bytesRead, 6);
    PDPageToken token = next(false);
    EXPECT_EQ(token.length, 1000);
    // A string may fill all 256 bytes without a closing zero, so the size is given.
    EXPECT_EQ(std::string_view(token.text, sizeof token.text), longString.substr(0, 256));
    EXPECT_STREQ(next(true).text, "ab");
    EXPECT_EQ(pieces, std::vector<int32_t>{2});
    token = next(false);
    // The slash counts: 1 + 300. The stored text stops at 255 to keep its zero byte.
    EXPECT_EQ(token.length, 301);
    EXPECT_EQ(strlen(token.text), 255u);
    EXPECT_STREQ(next(false).text, "Tj");
    EXPECT_EQ(next(true).length, 1000);
    // Only the sum is checked, as the piece sizes are up to the scanner.
    EXPECT_EQ(std::accumulate(pieces.begin(), pieces.end(), 0), 1000);
    EXPECT_EQ(next(false).kind, kTokenEnd);
    EXPECT_EQ(bytesRead, 0);
}

} // namespace
