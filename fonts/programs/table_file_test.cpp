#include "fontengine/truetype/font_tables.h"
#include "fontengine/truetype/reader.h"
#include "fontengine/truetype/test_font.h"
#include "fonts/font_services.h"
#include "fonts/programs/font_program.h"

#include <gtest/gtest.h>

namespace {

using Bytes = TestFont::Bytes;

// A font file that can be damaged in various ways. Glyph 2 is a box from 256 to 512, and an em has 1024
// units.
class Damaged {
public:
    Damaged() {
        TestFont font;
        font.Add({}, 0);
        font.Add({TestFont::Box(0, 0, 9, 9)}, 100);
        font.Add({TestFont::Box(256, 0, 512, 512)}, 768);
        font.moreTables["name"] = Bytes(6);
        file = font.File();
    }

    Damaged& Put(size_t at, int word) {
        file[at] = uint8_t(word >> 8), file[at + 1] = uint8_t(word);
        return *this;
    }
    Damaged& Put(const char (&table)[5], size_t at, int word) {
        return Put(TTSReader(file, EntryOf(table) + 8).U32() + at, word);
    }
    Damaged& Length(const char (&table)[5], int length) { return Put(EntryOf(table) + 14, length); }
    Damaged& Without(const char (&table)[5]) { return Put(EntryOf(table), 'z' * 0x101); }
    // Makes all glyphs blank, as in a subset that only contains a space.
    Damaged& Blank() {
        for (size_t i = 0; i < 16; i += 2) Put("loca", i, 0);
        return Length("glyf", 0);
    }
    Damaged& Behind(std::string_view text) {
        file.insert(file.begin(), text.begin(), text.end());
        return *this;
    }

    Bytes file;

private:
    size_t EntryOf(const char (&table)[5]) const {
        size_t at = 12;
        while (TTSReader(file, at).U32() != TTSTag(table)) at += 16;
        return at;
    }
};

// Returns the left and right sides of a glyph, in thousandths of an em.
std::string BoxOf(const Damaged& font, int glyph = 2) {
    struct Sides final : FEPathProcs {
        int left = 9999, right = 0;
        void MoveTo(FixedPoint to) override { LineTo(to); }
        void LineTo(FixedPoint to) override {
            left = std::min(left, FixedRound(to.h)), right = std::max(right, FixedRound(to.h));
        }
        void CurveTo(FixedPoint, FixedPoint, FixedPoint, FixedPoint) override {}
        void Close() override {}
    } sides;
    const FSProgramPtr program = FSOpenFontProgram(font.file);
    if (!program) return "no font";
    if (!program->Outline(glyph, sides)) return "no glyph";
    return std::to_string(sides.left) + " " + std::to_string(sides.right);
}

TEST(TableFile, IsMended) {
    FSInitialize();
    const Damaged mended[] = {
        Damaged(),
        Damaged().Behind("\r\n"),
        Damaged().Put(0, 2),   // the version number of the file
        Damaged().Put(4, 999), // the number of tables
        Damaged().Without("hmtx"),
        Damaged().Without("hhea"),
        Damaged().Without("maxp"),
        Damaged().Length("hmtx", 4),
        Damaged().Length("maxp", 6),
        Damaged().Length("glyf", 20),
        Damaged().Length("glyf", 60000),
        Damaged().Length("name", 60000),
        Damaged().Put("head", 12, 0), // the magic number
        Damaged().Put("head", 50, 0), // the size of the entries in the `loca` table
        Damaged().Put("maxp", 4, 2),  // the number of glyphs
        Damaged().Put("maxp", 6, 1),  // the largest number of points in a glyph
        Damaged().Put("loca", 14, 0), // the offset of the end of the glyph
    };
    for (const Damaged& font : mended) EXPECT_EQ(BoxOf(font), "250 500") << &font - mended;
    EXPECT_EQ(BoxOf(Damaged().Without("head")), "125 250") << "as if it had 2048 units";
    EXPECT_EQ(BoxOf(Damaged().Without("loca")), "no font");
    EXPECT_EQ(BoxOf(Damaged().Put("loca", 10, 5000).Put("loca", 14, 5100)), "no glyph") << "and not a blank";
    // Only the last side bearing is missing. All glyphs have the same width, and glyph 1 keeps its place.
    Damaged monospaced;
    monospaced.Put("hhea", 34, 1).Put("hmtx", 0, 512).Length("hmtx", 6);
    EXPECT_EQ(BoxOf(monospaced), "250 500");
    EXPECT_EQ(BoxOf(monospaced, 1), "98 106");
    EXPECT_EQ(FSOpenFontProgram(monospaced.file)->Advance(2), kFixedHalf);
    Damaged blank;
    EXPECT_EQ(BoxOf(blank.Blank()), "9999 0") << "an empty box";
    FSShutdown();
}

} // namespace
