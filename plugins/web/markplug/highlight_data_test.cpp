/*
 * Tests ReadHighlightData with complete texts. `Data` wraps locations and body attributes in a
 * valid frame, and `Hits` turns the result into one string, so that a case is a pair of input and
 * expected text. Cases that need a broken frame spell out the whole text instead.
 */
#include "plugins/web/markplug/highlight_data.h"

#include "plugins/web/support/texts.h"

#include <gtest/gtest.h>

namespace {

using namespace markplug;

// Returns "PAGE:POSITION+LENGTH" for each hit in the data for a document with ten pages.
std::string Hits(const std::string& text) {
    // With ten pages, 9 is the last valid page number, which the cases with pages 9 and 10 rely
    // on.
    const std::optional<HighlightData> data = ReadHighlightData(text, 10);
    if (!data) return "ignored";
    std::string hits;
    for (const VelxHLSList::Page& page : data->list.pages)
        for (const PDHiliteEntry& hit : page.hits)
            hits += PlugSupFormat("%d:%d+%d ", {page.number, hit.offset, hit.length});
    return hits;
}

// The mixed case of the first tag checks that case is ignored. With an empty `body`, the bracket
// stands alone as a word and must still close the element.
std::string Data(const std::string& locations, const std::string& body = "") {
    return "<xMl>\n<Body " + body + ">\n<Highlight>\n" + locations + "\n</Highlight>\n</Body>\n</XML>";
}

TEST(HighlightData, GivesHitsInTheirOrder) {
    // Pages keep the order of their first hit, so both hits on page 7 come before page 2. For a
    // repeated position, the first length stays.
    const std::pair<std::string, const char*> cases[] = {
        {Data("<loc pg=7 pos=1 len=2> <LOCATION position = 3 page = 2 > <loc pg=7 pos=0>"),
         "7:1+2 7:0+0 2:3+0 "},
        {Data("<loc pg=1 pos=1 len=2> <loc pg=1 pos=1 len=5>"), "1:1+2 "},
        {Data("<loc> <loc pg=1> <loc pos=1> <loc pg=\"1\" pos=1>"), "ignored"},
        {Data("<loc pg=10 pos=1> <loc pg=-1 pos=1> <loc pg=99999999999 pos=1> <loc pg=9 pos=65536> "
              "<loc pg=9 pos=40000 len=-4>"),
         "9:40000+0 "},
        {Data("<loc note=\"pg=3 a\"b\" pg=1 pos=2>"), "1:2+0 "},
        {"x " + Data("<loc pg=1 pos=1>"), "ignored"},
        {"<XML> <Body> <loc pg=1 pos=1> </Body>", "ignored"},
        {"<XML> <Body> <Highlights> <loc pg=1 pos=1> </XML> </Body>", "ignored"},
        {"<XML> <Body> <Highlights> <loc pg=1 pos=1 </Body>", "ignored"},
        {"<XML> </Body> <Highlights> <loc pg=1 pos=1> </Body> <loc pg=2 pos=1>", "1:1+0 "},
        {"", "ignored"},
    };
    for (const auto& [text, hits] : cases) EXPECT_EQ(Hits(text), hits) << text;
}

TEST(HighlightData, GivesTheSettingsOfTheBody) {
    const auto read = [](const char* body) {
        // If the data is ignored, value() throws, which fails the test.
        return ReadHighlightData(Data("<loc pg=0 pos=0>", body), 1).value();
    };
    const HighlightData all = read("Units=CHARACTERS color=#0X80ff00 mode=active version=7");
    EXPECT_EQ(all.units, kHLSCharacters);
    EXPECT_TRUE(all.active);
    EXPECT_EQ(all.version, 7);
    // The level 0x80 is 128, and 128 / 255 in 16.16 fixed point is 32896.5, rounded to 32897.
    EXPECT_EQ(std::vector(all.color->value, all.color->value + 3), (std::vector<Fixed>{32897, kFixedOne, 0}));

    EXPECT_EQ(read("units=\"characters\" mode=active").units, kHLSWords);
    // Four digits are too few. The next colour has six characters, but G is not a hexadecimal
    // digit.
    EXPECT_FALSE(read("color=#FF80").color);
    EXPECT_FALSE(read("color=#FF800G").color);
}

} // namespace
