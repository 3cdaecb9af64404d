/*
 * Checks the built-in data by loading it and comparing samples with known values. Load checks the
 * closing zero byte, copies the data to a string and frees the block, and the other helpers parse
 * that string. The data for the host depends on the code page of the process, which one test
 * changes and then restores.
 */
#include "support/resources.h"

#include "platform/control/text/code_page.h"
#include "support/util.h"

#include <gtest/gtest.h>

#include <map>
#include <sstream>
#include <string>

namespace {

std::string Load(int index) {
    int32_t size = 0;
    auto* block = static_cast<char*>(RTLoadOwnResourceData(index, &size));
    EXPECT_NE(block, nullptr) << index;
    if (!block) return {};
    EXPECT_EQ(block[size], 0);
    // Made with the size, because the character classes are binary and can contain zero bytes.
    std::string text(block, size);
    RTFreeResourceData(block);
    return text;
}

// Parses an encoding into a map from codes to glyph names. A number sets the code, and each name
// takes the current code and advances it: "32 /space /exclam" gives 32 and 33.
std::map<int, std::string> Encoding(int index) {
    std::map<int, std::string> names;
    std::istringstream words(Load(index));
    int code = -1;
    for (std::string word; words >> word;) {
        if (word[0] == '/')
            names[code++] = word.substr(1);
        else
            code = std::stoi(word);
    }
    return names;
}

} // namespace

TEST(Resources, EncodingsAreWhatTheirIndexSays) {
    struct {
        int index, count, code;
        const char* name;
    } cases[] = {{resource::PDFDocEncoding, 229, 228, "adieresis"},
                 {resource::MacRomanEncoding, 208, 138, "adieresis"},
                 {resource::MacExpertEncoding, 165, 138, "Adieresissmall"},
                 {resource::WinAnsiEncoding, 224, 228, "adieresis"},
                 {resource::StandardEncoding, 149, 200, "dieresis"},
                 {resource::HostEncoding, 223, 132, "adieresis"},
                 {resource::ExpertEncoding, 165, 228, "Adieresissmall"}};
    for (auto& each : cases) {
        auto names = Encoding(each.index);
        // Compared before the lookups below, since operator[] adds an entry for a code that is
        // missing.
        EXPECT_EQ(int(names.size()), each.count) << each.index;
        EXPECT_EQ(names[each.code], each.name) << each.index;
        EXPECT_EQ(names[32], "space") << each.index;
    }
}

TEST(Resources, HostDataFollowsTheCodePage) {
    // Loads the data anew for each call, so it sees the current code page. The low byte comes
    // first: 0x10, 0x81 gives 0x8110. Without the casts to uint8_t, a byte from 0x80 up could be
    // negative and spoil the result.
    auto classOf = [](int code) {
        std::string classes = Load(resource::CharacterClasses);
        EXPECT_EQ(classes.size(), 512u);
        return uint8_t(classes[2 * code]) | uint8_t(classes[2 * code + 1]) << 8;
    };
    const int old = platform::CodePage();
    platform::SetCodePage(850);
    EXPECT_EQ(classOf(' '), 0x8110);
    EXPECT_EQ(classOf(','), 0xA210);
    EXPECT_EQ(classOf(0x84), 0x0802); // a-umlaut
    EXPECT_EQ(classOf(0xF0), 0x8030); // soft hyphen
    platform::SetCodePage(1004);
    // The same code as above now has another class, and a-umlaut has moved to 0xE4.
    EXPECT_EQ(classOf(0x84), 0x8010); // a low quotation mark
    EXPECT_EQ(classOf(0xE4), 0x0802);
    EXPECT_EQ(Encoding(resource::HostEncoding)[0xE4], "adieresis");
    platform::SetCodePage(old);
}

TEST(Resources, MetricsHaveThePublishedWidths) {
    struct {
        int font;
        const char* glyph;
        int width;
    } cases[] = {{0, "Wcircumflex", -1}, {0, "W", 600},     {4, "W", 944},      {6, "at", 975},
                 {8, "ccaron", 444},     {11, "Euro", 500}, {12, "alpha", 631}, {13, "a1", 974}};
    for (auto& each : cases) {
        std::istringstream lines(Load(resource::Metrics + each.font));
        // -1 stands for a glyph without metrics, as expected for "Wcircumflex" in font 0.
        int found = -1, code, width;
        std::string line, name;
        while (std::getline(lines, line)) {
            std::istringstream words(line);
            // Lines that don't begin with two numbers and a name are skipped.
            if (words >> code >> width >> name && name == each.glyph) found = width;
        }
        EXPECT_EQ(found, each.width) << each.font << " " << each.glyph;
    }
}

TEST(Resources, UnknownOnesAreNull) {
    int32_t size;
    // 27 is one more than the last index, ExpertEncoding.
    EXPECT_EQ(RTLoadOwnResourceData(27, &size), nullptr);
    EXPECT_EQ(RTLoadResLibData("No-Such-Map", 0, &size), nullptr);
    EXPECT_NE(Load(resource::PSHeader).find("/RecodeFont"), std::string::npos);
    // The line breaks make sure that this is a whole line and not the end of a longer name.
    EXPECT_NE(Load(resource::GlyphNames).find("\nadieresis 00E4\n"), std::string::npos);
}
