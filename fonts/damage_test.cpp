// Tests documents with damaged font programs. Nearly all must still show text, and nothing may crash. The
// environment variable FONTS_DAMAGE sets the number of programs to try.
#include "fonts/glyphs/text_server.h"
#include "fonts/test_fonts.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <random>

namespace {

using Bytes = std::vector<uint8_t>;

// Returns an empty vector if the file cannot be opened.
Bytes ReadFile(const char* path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Changes some bytes of a font program. Half of them are in the first bytes, which contain the directories.
Bytes Damage(Bytes bytes, std::mt19937& random) {
    // Makes 1 to 12 changes. An erasure can leave no bytes at all, so each pass checks for that
    // first; otherwise `reach` would be 0 and the remainder below would divide by zero.
    for (unsigned changes = 1 + random() % 12; changes > 0 && !bytes.empty(); changes--) {
        const size_t reach = random() % 2 ? std::min<size_t>(bytes.size(), 600) : bytes.size();
        const size_t at = random() % reach;
        switch (random() % 16) {
        // Cuts the program off after `at`, which keeps at least one byte.
        case 0: bytes.resize(at + 1); break;
        case 1:
            // Removes up to 8 bytes, so that all later offsets in the program are wrong. The
            // minimum stops the range at the end of the vector.
            bytes.erase(bytes.begin() + long(at),
                        bytes.begin() + long(std::min(at + random() % 9, bytes.size())));
            break;
        case 2: bytes[at] = 0xFF; break;
        case 3: bytes[at] = 0; break;
        // The shift binds tighter than the exclusive or, so this flips a single bit.
        case 4: bytes[at] = uint8_t(bytes[at] ^ 1 << random() % 8); break;
        default: bytes[at] = uint8_t(random());
        }
    }
    return bytes;
}

class DamagedPrograms : public FontTest {
protected:
    // Draws the letters A to Z, and returns whether any of them was visible.
    static bool Show(PDFont* font) {
        const bool twoBytes = PDFontIsCIDFont(font);
        std::string codes;
        // A font with two-byte codes gets a zero byte before each letter, so A is 00 41 and the
        // string has 52 bytes instead of 26.
        for (int code = 'A'; code <= 'Z'; code++)
            codes += twoBytes ? std::string{0, char(code)} : std::string{char(code)};
        const std::vector<FixedPoint> advances(codes.size(), {kFixedHalf, 0});
        const auto* bytes = reinterpret_cast<const uint8_t*>(codes.data());
        FSTextMask mask;
        std::vector<uint8_t> rows;
        bool seen = false;
        // Both samplings are drawn even if the first one already shows text, because each of them
        // must survive the damage.
        for (const FSSampling& sampling : {FSSampling{8, 4}, FSSampling{1, 1}}) {
            mask.Begin(sampling, {0, 0, 400, 100});
            mask.Add({font,
                      bytes,
                      int32_t(codes.size()),
                      {12 * kFixedOne, 0, 0, -12 * kFixedOne, 0, 50 * kFixedOne},
                      advances.data()});
            const Rect16& box = mask.Box();
            // Rounds the row length up to a multiple of 4: a box 157 wide has rows of 160 bytes.
            const int rowBytes = (box.right - box.left + 3) & ~3;
            // Clears the buffer, so that pixels from the previous sampling do not count as seen.
            rows.assign(size_t(rowBytes * (box.top - box.bottom)), 0);
            mask.Paint(rows.data(), box, rowBytes);
            seen = seen || std::any_of(rows.begin(), rows.end(), [](uint8_t value) { return value != 0; });
        }
        // The outline and the widths do not affect the result. They are only requested to run that
        // code on the damaged program too.
        FENoPath path;
        FSGlyphOutline(font, bytes, 2, kIdentity, path);
        // Next moves `bytes` forward and lowers `length`, so this loop ends only if each call uses
        // up at least one byte, whatever the program contains.
        int32_t length = int32_t(codes.size());
        while (length > 0) PDFontGetWidthObj(font)->Next(&bytes, &length);
        return seen;
    }
};

TEST_F(DamagedPrograms, CostNoText) {
    const char* wanted = std::getenv("FONTS_DAMAGE");
    const int rounds = wanted ? std::atoi(wanted) : 120;
    struct {
        Bytes program;
        RTAtom key;
    } const kSound[] = {
        {ReadFile("/usr/share/fonts/type1/urw-base35/NimbusSans-Regular.t1"), atom::FontFile},
        {ReadFile("/usr/share/fonts/opentype/urw-base35/NimbusSans-Regular.otf"), atom::FontFile3},
        {ReadFile("/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf"), atom::FontFile2},
        {ReadFile(TEST_FILES "/small.cff"), atom::FontFile3},
    };
    // Dictionary and program are chosen independently, so a Type 1 program can also turn up in a
    // TrueType font.
    const char* const kDicts[] = {"/Subtype /Type1 /BaseFont /A /Encoding /WinAnsiEncoding",
                                  "/Subtype /TrueType /BaseFont /A", "/Subtype /Type1 /BaseFont /A"};
    // The fixed seed makes an ordinary run repeatable. With FONTS_DAMAGE set, each run tries other
    // programs.
    std::mt19937 random(wanted ? std::random_device()() : 5);
    int seen = 0;
    for (int round = 0; round < rounds; round++) {
        const auto& sound = kSound[random() % std::size(kSound)];
        const Bytes program = Damage(sound.program, random);
        PDFont* font;
        // Three of four rounds use a simple font, the others a composite font with two-byte codes.
        if (random() % 4) {
            font = Font(kDicts[random() % std::size(kDicts)], "/Flags " + std::to_string(random() % 64),
                        sound.key, program);
        } else {
            const LumObj dict =
                Parse("<< /Subtype /Type0 /Encoding /Identity-H /DescendantFonts [<< /Subtype /CIDFontType2"
                      " /FontDescriptor << >> >>] >>");
            const LumObj descendant = LumArrayGet(LumDictGet(dict, atom::DescendantFonts), 0);
            LumDictPut(LumDictGet(descendant, atom::FontDescriptor), sound.key, Stream(program));
            font = Font(dict);
        }
        seen += Show(font);
        // No font may be used after this, which is why `font` is set anew in each round.
        if (round % 50 == 49) { // frees the document with all its streams
            TearDown();
            SetUp();
        }
    }
    // Some damage may cost the text: of 120 rounds, 114 must show something.
    EXPECT_GE(seen, rounds * 95 / 100);
    if (wanted) printf("%d of %d seen\n", seen, rounds);
}

} // namespace
