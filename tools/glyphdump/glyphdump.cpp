// Shows what the font engine reads from a font.
//
//     glyphdump FONT [GLYPH] [PPEM]
//
// Prints the metrics of every glyph. If GLYPH is given, prints only the metrics and the outline of this
// glyph. GLYPH can be a name or, together with PPEM, a number. Also draws the glyphs at PPEM pixels per em
// into the file glyphs.png. `glyphdump FONT text PPEM[-PPEM] TEXT` draws lines of text in one or several
// sizes instead. `glyphdump FONT check PPEM[-PPEM]` draws every glyph in memory and reports errors.
#include "fontengine/caches.h"
#include "fonts/programs/font_program.h"
#include "tools/glyphdump/sheet.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <iterator>
#include <string>

namespace {

class Printer final : public FEPathProcs {
public:
    void MoveTo(FixedPoint p) override { Print("moveto", {p}); }
    void LineTo(FixedPoint p) override { Print("lineto", {p}); }
    void CurveTo(FixedPoint, FixedPoint a, FixedPoint b, FixedPoint p) override {
        Print("curveto", {a, b, p});
    }
    void Close() override { Print("closepath", {}); }

private:
    static void Print(const char* what, std::initializer_list<FixedPoint> points) {
        for (FixedPoint p : points) std::printf("%.2f %.2f ", FixedToDouble(p.h), FixedToDouble(p.v));
        std::printf("%s\n", what);
    }
};

using Font = FSFontProgram;

FEMatrixEntry* At(const Font& font, Fixed a, Fixed d, int grayMode = 1) {
    const FixedMatrix matrix = {a, 0, 0, d, 0, 0};
    const FEMatrixKey key = {a, 0, 0, d, font.Rec().serial, grayMode, 0};
    FEMatrixEntry* at = FEMatrixCacheLookup(int(font.Rec().dicts.size()), key, font.Engine());
    if (!at) std::exit(1);
    for (int dict = 0; dict < int(at->dicts.size()); dict++)
        FEBuildCharPrepare(*at, font.Engine(), &font.Rec(), dict, matrix, grayMode);
    at->useCount--;
    return at;
}

// Returns the entry of the engine's matrix cache for a font size of 1000 pixels. With this size, the
// coordinates of glyphs are in thousandths of an em.
FEMatrixEntry* AsDesigned(const Font& font) {
    constexpr Fixed kUnits = 1000 * kFixedOne;
    return At(font, kUnits, kUnits);
}

// Returns the number of a glyph. `name` is the glyph's name, or the number itself.
int Find(const Font& font, const std::string& name) {
    for (int glyph = 0; glyph < font.GlyphCount(); glyph++)
        if (font.GlyphName(glyph) == name) return glyph;
    return std::atoi(name.c_str());
}

double Thousandths(const Font& font, Fixed width) {
    return FixedToDouble(width) * FixedToDouble(font.Engine().MetricsUnit());
}

bool PrintMetrics(const Font& font, int glyph) {
    FEGlyphMetrics metrics;
    int result = FEBuildCharPathT1(*AsDesigned(font), font.Engine(), font.Glyph(glyph), &metrics);
    std::printf("%-5d %-24s ", glyph, font.GlyphName(glyph).c_str());
    if (result == kFEDone)
        std::printf("width %.2f side bearing %.2f\n", Thousandths(font, metrics.width.h),
                    Thousandths(font, metrics.sideBearing.h));
    else
        std::printf("error %d\n", result);
    return result == kFEDone;
}

void Draw(const Font& font, Sheet& sheet, int glyph, int size) {
    FEGlyphBitmap bitmap;
    FEGlyphMetrics metrics;
    FEMatrixEntry* at =
        At(font, IntToFixed(size * sheet.Across()), IntToFixed(-size * sheet.Down()), sheet.Down());
    if (FEBuildCharBitmap(*at, font.Engine(), font.Glyph(glyph), &bitmap, &metrics) != kFEDone) return;
    sheet.Place(bitmap, FixedToDouble(metrics.deviceWidth.h));
}

// A range of font sizes, which the user enters as "8" or "8-40".
struct Sizes {
    explicit Sizes(const char* text) : first(std::atoi(text)), last(first) {
        if (const char* dash = std::strchr(text, '-')) last = std::atoi(dash + 1);
    }
    int first, last;
};

bool Check(const Font& font, Sizes sizes) {
    int errors = 0, glyphs = 0, uneven = 0;
    for (int size = sizes.first; size <= sizes.last; size++) {
        FEMatrixEntry* at = At(font, IntToFixed(size), IntToFixed(-size));
        for (int glyph = 0; glyph < font.GlyphCount(); glyph++, glyphs++) {
            FEGlyphBitmap bitmap;
            FEGlyphMetrics metrics;
            int result = FEBuildCharBitmap(*at, font.Engine(), font.Glyph(glyph), &bitmap, &metrics);
            if (result != kFEDone)
                errors++, std::printf("%s at %d: error %d\n", font.GlyphName(glyph).c_str(), size, result);
            else
                uneven += (metrics.deviceWidth.h & 0xFFFF) != 0;
        }
    }
    std::printf("%d glyphs drawn, %d errors, %d advances that are not whole pixels\n", glyphs, errors,
                uneven);
    return errors == 0;
}

void DrawText(const Font& font, Sheet& sheet, Sizes sizes, const char* text) {
    for (int size = sizes.first; size <= sizes.last; size++) {
        sheet.StartLine(size);
        for (const char* c = text; *c;) {
            if (*c == '/') {
                const char* end = c + 1 + std::strcspn(c + 1, "/ ");
                Draw(font, sheet, Find(font, std::string(c + 1, end)), size);
                c = end;
            } else {
                Draw(font, sheet, font.Rec().encoding[uint8_t(*c++)], size);
            }
        }
    }
}

} // namespace

int main(int count, char** arguments) {
    if (count < 2) {
        std::fprintf(
            stderr,
            "usage: glyphdump FONT [GLYPH] [PPEM]\n       glyphdump FONT text|smooth PPEM[-PPEM] TEXT\n"
            "       glyphdump FONT check PPEM[-PPEM]\n");
        return 2;
    }
    std::ifstream file(arguments[1], std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    const FSProgramPtr program =
        FSOpenFontProgram({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
    if (!program) {
        std::fprintf(stderr, "glyphdump: %s is no font\n", arguments[1]);
        return 1;
    }
    const Font& font = *program;
    FECacheSetLimits(1 << 20, 1 << 18, 4096);
    FEFontRecCacheInit();
    bool text = count == 5 && std::strcmp(arguments[2], "text") == 0;
    bool smooth = count == 5 && std::strcmp(arguments[2], "smooth") == 0;
    bool check = count == 4 && std::strcmp(arguments[2], "check") == 0;
    Sheet sheet(1000, smooth);
    bool good = true;
    if (text || smooth) {
        DrawText(font, sheet, Sizes(arguments[3]), arguments[4]);
    } else if (check) {
        good = Check(font, Sizes(arguments[3]));
    } else {
        // If there is only one argument after FONT, a number is PPEM, and any other text is GLYPH.
        int size = count > 2 ? std::atoi(arguments[count - 1]) : 24;
        bool one = count > 3 || (count == 3 && size == 0);
        if (size <= 0) size = 24;
        int first = one ? Find(font, arguments[2]) : 0, last = one ? first : font.GlyphCount() - 1;
        sheet.StartLine(size);
        for (int glyph = first; glyph <= last; glyph++) {
            good = PrintMetrics(font, glyph) && good;
            Draw(font, sheet, glyph, size);
        }
        if (one) {
            Printer printer;
            FEBuildCharPathTT(*AsDesigned(font), font.Engine(), font.Glyph(first), nullptr, printer);
        }
    }
    if (!check) sheet.Write("glyphs.png");
    FEFontRecCacheShutdown();
    return good ? 0 : 1;
}
