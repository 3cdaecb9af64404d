// Prints pages at both levels of PostScript, and compares most with Ghostscript's rendering of the PDF.
#include "print/test_printer.h"

namespace {

// One row of the table below. Its page is printed at both levels, and the difference of each print
// from the reference must stay below `tolerance`.
struct Case {
    const char* name;
    TestPage page;
    // The comparison is strict, so a difference of exactly this value fails. Rows that need more
    // room raise it to 0.06 or 0.08.
    double tolerance = 0.03;
};
// GoogleTest finds this overload by the type of its argument and uses it to show the parameter of
// a failed test. Without it, the message would show the bytes of the struct.
void PrintTo(const Case& each, std::ostream* out) { *out << each.name; }

// An entry for a resource dictionary, not a whole dictionary, so that rows can join it with other
// entries. The encoding matters to the row "Text": there the codes 223 and 224 (octal) are curly
// quotes, and 351 is an e with an acute accent.
const std::string kTimes =
    "/Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Times-Roman /Encoding /WinAnsiEncoding >> >>";
// Ends with a space, because more operators are often appended directly.
const std::string kBar = "0 0 100 40 re f ";

// The box clips whatever the content draws beyond 30 units, so a shape in a form can be larger
// than what appears on paper. `entries` adds to the dictionary, for example /Resources or /Matrix.
std::string Form(const std::string& entries, const std::string& content) {
    return TestStream("/Subtype /Form /BBox [0 0 30 30] " + entries, content);
}
// The cells are 10 by 10 but repeat every 20 units across and every 15 up, which leaves gaps of 10
// and 5. The matrix shifts the grid 5 units to the right. An error in step or origin therefore
// changes the picture. Paint type 1 brings its own colors, and type 2 takes the color given to
// scn.
std::string Tile(int paintType, const std::string& content, const std::string& resources = "") {
    return TestStream("/PatternType 1 /TilingType 1 /BBox [0 0 10 10] /XStep 20 /YStep 15 /Matrix [1 0 0 1 5 "
                      "0] /PaintType " +
                          std::to_string(paintType) + " /Resources << " + resources + " >>",
                      content);
}
// A function with three samples of three components, for the inputs 0, 0.5 and 1. The data is one
// run of bits: with 4 bits, FFFF80208F is read as FFF, F80 and 208, and the last F merely fills up
// the byte. The 12-bit data ends with such a filler, too. The ">" ends the hexadecimal data.
std::string Samples(int bits, const std::string& hex) {
    return TestStream("/FunctionType 0 /Domain [0 1] /Range [0 1 0 1 0 1] /Size [3] /Filter /ASCIIHexDecode "
                      "/BitsPerSample " +
                          std::to_string(bits),
                      hex + ">");
}
// The two tints lie in different intervals of the function: with three samples, 0.2 falls at
// position 0.4 and 0.9 at position 1.8. With 8 bits, the first gives a green of about 255 - 0.4 *
// 127 = 204. The extra objects of a page are numbered from 5, so the color space is 5 and the
// function is 6. The name of the ink contains a space, written as #20.
TestPage Tints(const std::string& function) {
    return {"/S cs 0.2 sc " + kBar + "0.9 sc 0 50 100 40 re f",
            "/ColorSpace << /S 5 0 R >>",
            {"[/Separation /Deep#20Red /DeviceRGB 6 0 R]", function}};
}
// Returns an empty string if `count` is zero or negative.
std::string Repeated(const std::string& text, int count) {
    std::string all;
    while (count-- > 0) all += text;
    return all;
}

// Rows refer to their extra objects by number, starting at 5, so the order within a row matters.
// In "SmallScales", the matrices multiply to 20 / 2048, which puts the corner at 9000 * 20 / 2048,
// about 88. "ClipsAndSaves" ends with two q that have no Q. In "FormInTheSpaceOfItsCaller", the
// form selects color 1 of a space that only the page has set. In "Annotations", the flags let just
// the first stamp be printed: the second lacks the print flag, and the third is hidden.
const Case kCases[] = {
    {"Paths",
     {"1 0 0 rg 0 0 1 RG 3 w 1 j 10 10 m 40 10 l 40 40 20 40 v 5 30 5 20 y b 50 10 40 40 re 60 20 20 20 re "
      "B* "
      "[6 3] 1 d 1 J 10 60 m 30 90 60 90 90 60 c S"}},
    {"ClipsAndSaves",
     {"0 1 0 rg q 1 0 0 rg 10 10 60 60 re 20 20 20 20 re W* n " + kBar + "Q 0 80 100 10 re f q q"}},
    {"SmallScales", {"0.00048828125 0 0 0.00048828125 0 0 cm 20 0 0 20 0 0 cm 9000 9000 1000 1000 re f"}},
    {"Text",
     {"BT /F 14 Tf 16 TL 5 85 Td (Caf\\351 \\223a\\224) Tj 2 Tc 6 Tw (b c d) ' 60 Tz 0 1 (e f g h) \" "
      "100 Tz T* [(i) -900 (j) 300 (k)] TJ 5 Ts (up) Tj 0 Ts 1 0.3 0 1 5 8 Tm (slant) Tj ET",
      kTimes},
     0.06},
    {"TextModes",
     {"1 0 0 rg BT /F 36 Tf 1 Tr 5 65 Td (A) Tj 2 Tr 9 Tc (CB) Tj 3 Tr (D) Tj ET "
      "q BT 0 Tc 7 Tr 5 10 Td (DEF) Tj ET " +
          kBar + "Q",
      kTimes},
     0.08},
    {"WidthsOfTheDocument",
     {"BT /F 20 Tf 5 40 Td (ABAB) Tj ET", "/Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Helvetica "
                                          "/FirstChar 65 /LastChar 66 /Widths [1200 900] >> >>"},
     0.06},
    {"IndexedColors",
     {"/I cs 1 sc " + kBar + "/I CS 2 SC 9 w 0 70 m 100 70 l S",
      "/ColorSpace << /I [/Indexed /DeviceRGB 2 <000000 FF8000 0080FF>] >>"}},
    {"FormInTheSpaceOfItsCaller",
     {"/I cs /X Do",
      "/ColorSpace << /I [/Indexed /DeviceRGB 1 <000000 FF8000>] >> /XObject << /X 5 0 R >>",
      {Form("/Resources << >>", "1 sc 0 0 30 30 re f")}}},
    {"TintsOf4Bits", Tints(Samples(4, "FFFF80208F"))},
    {"TintsOf8Bits", Tints(Samples(8, "FFFFFF FF8000 200080"))},
    {"TintsOf12Bits", Tints(Samples(12, "FFFFFFFFF FFF800000 200000800 0"))},
    {"TintsOf16Bits", Tints(Samples(16, "FFFFFFFFFFFF FFFF80000000 200000008000"))},
    {"Lab",
     {"/L cs 55 60 40 sc " + kBar + "80 -30 -20 sc 0 50 100 40 re f",
      "/ColorSpace << /L [/Lab << /WhitePoint [0.9642 1 0.8249] /Range [-100 100 -100 100] >>] >>"},
     0.06},
    {"IndexedLab",
     {"/I cs 1 sc " + kBar, "/ColorSpace << /I [/Indexed [/Lab << /WhitePoint [0.9642 1 0.8249] /Range [-128 "
                            "127 -128 127] >>] 1 <000000 90B0A0>] >>"},
     0.06},
    {"Calibrated",
     {"/G cs 0.3 sc " + kBar + "/C cs 0.8 0.3 0.2 sc 0 50 100 40 re f",
      "/ColorSpace << /G [/CalGray << /WhitePoint [0.95 1 1.089] /Gamma 2.2 >>] /C [/CalRGB << /WhitePoint "
      "[0.95 1 1.089] /Gamma [2.2 2.2 2.2] /Matrix [0.4124 0.2126 0.0193 0.3576 0.7152 0.1192 0.1805 0.0722 "
      "0.9505] >>] >>"}},
    {"Forms",
     {"1 0 0 rg /A Do 1 0 0 1 50 50 cm /B Do 0 40 9 9 re f",
      "/XObject << /A 5 0 R /B 6 0 R >>",
      {Form("/Resources << >> /Matrix [1 0 0 2 5 5]", "10 10 50 50 re f 0 0 1 rg"),
       Form("", "0 1 0 rg /A Do")}}},
    {"LongForm",
     {"/A Do",
      "/XObject << /A 5 0 R >>",
      {Form("/Resources << >>", "0 0 m " + Repeated("1 0 0 1 0 0 cm 5 5 20 20 re f ", 300))}}},
    {"ColoredPattern",
     {"2 0 0 2 0 0 cm /Pattern cs /P scn 5 5 40 20 re f /Pattern CS /P SCN 10 w 5 38 m 45 38 l S",
      "/Pattern << /P 5 0 R >>",
      {Tile(1, "1 0 0 rg 0 0 5 10 re f 0 0 1 rg 5 0 5 10 re f")}},
     0.06},
    {"UncoloredPattern",
     {"/U cs 0 0.5 0 /P scn " + kBar + "BT /F 70 Tf 5 45 Td (M) Tj ET",
      "/Pattern << /P 5 0 R >> /ColorSpace << /U [/Pattern /DeviceRGB] >> " + kTimes,
      {Tile(2, "0 0 10 10 re f")}},
     0.06},
    {"ImageInAPattern",
     {"/Pattern cs /P scn 0 0 100 100 re f",
      "/Pattern << /P 5 0 R >>",
      {Tile(1, "10 0 0 10 0 0 cm BI /W 60 /H 60 /BPC 8 /CS /G ID " + std::string(1800, '!') +
                   std::string(1800, '\xC0') + " EI")}},
     0.06},
    {"Type3Font",
     {"1 0 0 rg BT /T 20 Tf 5 40 Td (abab) Tj ET",
      "/Font << /T 5 0 R >>",
      {"<< /Type /Font /Subtype /Type3 /FontMatrix [0.0125 0 0 0.0125 0 0] /FontBBox [0 0 80 80] /FirstChar "
       "97 "
       "/LastChar 98 /Widths [90 70] /Encoding << /Differences [97 /a#20b /b] >> /CharProcs << /a#20b 6 0 R "
       "/b 7 0 R >> >>",
       TestStream("", "90 0 0 0 80 80 d1 80 0 0 80 0 0 cm BI /W 8 /H 2 /IM true /BPC 1 /F /AHx ID 0FF0> EI"),
       TestStream("", "70 0 d0 0 0 1 rg " + Repeated("0 0 60 60 re f ", 100))}},
     0.08},
    {"Type3FontInAPattern",
     {"/Pattern cs /P scn BT /T 10 Tf 5 45 Td (aa) Tj ET",
      "/Font << /T 6 0 R >> /Pattern << /P 5 0 R >>",
      {Tile(1, "0.5 g 0 0 10 10 re f"),
       "<< /Type /Font /Subtype /Type3 /FontMatrix [1 0 0 1 0 0] /FontBBox [0 0 1 1] /FirstChar 97 "
       "/LastChar 97 /Widths [2] /Encoding << /Differences [97 /a] >> /CharProcs << /a 7 0 R >> >>",
       TestStream("", "2 0 0 0 1 1 d1 0 0 1 1 re f")}},
     0.06},
    {"Annotations",
     {"2 0 0 2 0 0 cm 0 0 1 rg 0 0 10 10 re f",
      "",
      {Form("", "0 0 30 20 re f")},
      "/Annots [<< /Subtype /Stamp /Rect [30 30 90 60] /F 4 /AP << /N 5 0 R >> >>"
      " << /Subtype /Stamp /Rect [30 70 90 90] /F 0 /AP << /N 5 0 R >> >>"
      " << /Subtype /Stamp /Rect [0 70 20 90] /F 6 /AP << /N 5 0 R >> >>]"}},
    {"TransparentPaint",
     {"0 0.4 1 rg 1 0 0 RG 9 w /Pale gs 0 0 100 30 re b 0 90 m 100 90 l S BT /F 60 Tf 5 38 Td (M) Tj ET "
      "/Full gs BT /F 60 Tf 50 38 Td (M) Tj ET 90 35 10 40 re f",
      "/ExtGState << /Pale << /ca 0.6 /CA 0.8 >> /Full << /ca 1 /CA 1 >> >> " + kTimes}},
    {"TransparentOutlinesAndStencils",
     {"/G gs 6 w BT 1 Tr /F 60 Tf 25 55 Td (O) Tj ET q 100 0 0 40 0 0 cm BI /W 1 /H 1 /IM true ID x EI Q",
      "/ExtGState << /G << /ca 0.6 /CA 0.6 >> >> " + kTimes}},
    {"TransparentPatternsAndLabColors",
     {"/G gs /L cs 50 40 20 sc " + kBar + "/I cs 1 sc 0 40 100 10 re f /Pattern cs /P scn 0 50 100 40 re f",
      "/ExtGState << /G << /ca 0.9 >> >> /Pattern << /P 5 0 R >> /ColorSpace << /L [/Lab << /WhitePoint "
      "[0.95 1 1.09] /Range [-100 100 -100 100] >>] /I [/Indexed 6 0 R 1 <000000 90B0A0>] >>",
      {Tile(1, "1 0 0 rg 0 0 10 10 re f"),
       "[/Lab << /WhitePoint [0.9642 1 0.8249] /Range [-128 127 -128 127] >>]"}}},
    {"TransparentPaintInTheColorOfTheCaller",
     {"1 0 0 rg /A Do /G gs 1 0 0 1 40 40 cm /B Do",
      "/ExtGState << /G << /ca 0.6 /CA 0.6 >> >> /XObject << /A 5 0 R /B 6 0 R >>",
      {Form("/Resources << /ExtGState << /G << /ca 0.8 >> >> >>", "/G gs 0 0 30 30 re f"),
       Form("/Resources << >>", "0 0 1 RG 9 w 0 0 30 15 re f 0 25 m 30 25 l S")}}},
    {"TransferFunction",
     {"/G gs 0.8 g " + kBar,
      "/ExtGState << /G << /SA true /TR 5 0 R >> >>",
      {TestStream("/FunctionType 0 /Domain [0 1] /Range [0 1] /Size [2] /BitsPerSample 8 /Filter /AHx",
                  "FF00>")}}},
};

class Pages : public PrinterTest, public testing::WithParamInterface<Case> {};

// The reference is made once from the PDF and serves both levels. EXPECT_LT lets level 2 run even
// if level 1 has failed.
TEST_P(Pages, ComeOutAsGhostscriptDrawsThem) {
    const Paper reference = Reference(GetParam().page);
    for (const int level : {1, 2})
        EXPECT_LT(Printed(Job(GetParam().page, AtLevel(level))).DifferenceFrom(reference),
                  GetParam().tolerance)
            << "level " << level;
}
// The tests are named by the index of their row, because no name generator is given. A row
// inserted in the middle renumbers those after it.
INSTANTIATE_TEST_SUITE_P(All, Pages, testing::ValuesIn(kCases));

// A suite of its own, because its tests take no parameter from the table.
class Contents : public PrinterTest {};

// Each content is followed by a black bar, which must still be printed.
TEST_F(Contents, DoNotStopThePrinterWhateverTheySay) {
    // These resources are malformed on purpose: a number in place of a transfer function, a white
    // point with a zero, a null tint function, a function without its values, and an unknown color
    // space. The contents below select them by name.
    const std::string resources =
        kTimes + " /XObject << /A 5 0 R /B 6 0 R >> /Pattern << /P 7 0 R >> /ExtGState << /Bad << /TR 5 >> "
                 "/Pale << /ca 0.6 >> >>"
                 " /ColorSpace << /Odd [/Lab << /WhitePoint [1 1 0] /Range [0 0 9 9999] >>] /Two [/DeviceN "
                 "[/a /b] /DeviceGray null]"
                 " /Ink [/Separation /Ink /DeviceRGB << /FunctionType 2 >>] /Unused [/Nothing]"
                 " /Table [/Indexed [/Lab << /WhitePoint [1 1 1] >>] 0 <808080>] >>";
    // Form 5 draws form 6, which draws form 5 again. ContentWriter::CallForm breaks such a circle
    // when it finds that the machine of the form is already executing. The pattern has steps of
    // zero and no content.
    const std::vector<std::string> objects = {
        Form("/Resources << /XObject << /B 6 0 R >> >>", "/B Do 1 0 0 sc"),
        Form("/Resources << /XObject << /A 5 0 R >> >>", "/A Do"),
        TestStream("/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 1 1] /XStep 0 /YStep 0", "")};
    // Among these are a matrix that maps everything to a point, path operators without a current
    // point, wrong numbers of operands, and glyph operators outside a glyph. The name a#29b
    // contains a closing parenthesis. The last content clips to an empty string, which must not
    // clip away the bar.
    for (const std::string content : {
             "q 0 0 0 0 0 0 cm 0 0 m 5 5 l S BT /F 9 Tf (a) Tj ET Q",
             "BT /F 0 Tf (a) Tj /F 9 Tf 0 0 0 0 0 0 Tm (a) Tj /Missing 9 Tf 9 Tr (a) Tj 0 Tr ET",
             "h 5 5 l 6 6 7 7 v S -1 j -1 J [0.00001] 0 d 0 0 m 1 1 l S [] 0 d 0 i 5 0 d0 1 2 3 4 5 6 d1",
             "1 2 rg 1 2 3 sc /DeviceRGB CS 1 SC /Pattern cs 1 sc /P scn 0 0 1 1 re f 0 g /P scn",
             "/Odd cs 1 1 1 sc /Two cs 1 1 sc /Ink cs 1 sc 0 0 1 1 re f /Bad gs /A Do",
             "q /Pale gs /Table cs 9 sc 0 0 1 1 re f Q",
             "(quit) PS /a#29b ri /Tag << /A 1 >> BDC EMC",
             "BT /F 9 Tf 7 Tr () Tj ET",
         }) {
        for (const int level : {1, 2}) {
            // The bar sets its own color, since the content before it can leave another one. It
            // spans the heights 60 to 100, so the point (50, 80) lies well inside.
            const Paper paper =
                Printed(Job({content + " 0 g 0 60 100 40 re f", resources, objects}, AtLevel(level)));
            ASSERT_EQ(paper.Pages(), 1) << content;
            EXPECT_EQ(paper.At(50, 80)[0], 0) << content;
        }
    }
}

// The first bar comes before 999 saves and must be printed. The second comes after them, and the
// test makes no demand on it.
TEST_F(Contents, ThatNestTooDeeplyArePrintedSoFar) {
    std::string tooDeep = "0 60 100 40 re f";
    for (int i = 0; i < 999; i++) tooDeep += " q";
    const Paper paper = Printed(Job({tooDeep + " 0 0 100 40 re f"}));
    ASSERT_EQ(paper.Pages(), 1);
    EXPECT_EQ(paper.At(50, 80)[0], 0);

    // A form needs graphics states, too.
    for (int depth = 160; depth < 170; depth++) {
        // Cuts the string after `depth` saves: from the first q, two characters belong to each
        // save, the letter and a space. With a depth of 2, the bar is followed by "q q /A Do".
        // Going through the depths one by one also meets those where the page still fits but the
        // form does not. CallForm requires two states before it writes a form out, and this form
        // saves one more itself.
        const std::string content = tooDeep.substr(0, tooDeep.find('q') + size_t(2 * depth)) + "/A Do";
        const Paper withForm =
            Printed(Job({content, "/XObject << /A 5 0 R >>", {Form("", "q 0 0 9 9 re f Q")}}));
        ASSERT_EQ(withForm.Pages(), 1) << depth;
        EXPECT_EQ(withForm.At(50, 80)[0], 0) << depth;
    }
}

// Checks that no procedure is too long for a printer of level 1. While such a printer reads a procedure, all
// its elements are on the operand stack, which has room for 500. Ghostscript cannot be limited to fewer than
// 800 operands, so this test first puts 300 operands on the stack. The font is loaded before that, because
// loading needs more room. The print jobs for level 2 have equally short procedures, so they must pass
// the same test.
TEST_F(Contents, OfFormsPatternsAndGlyphsFitThePrinter) {
    const std::string resources =
        "/ExtGState << /Faint << /ca 0.4 >> /None << /ca 0 >> >> /XObject << /Piece 9 0 R >> " + kTimes;
    // The form and the Type 3 font carry the resources in their own dictionaries. The pattern gets
    // the same entries through the parameter of Tile.
    const std::string own = "/Resources << " + resources + " >>";
    // The first content would be 15000 elements in a single procedure, 5 for each rectangle. The
    // second can need extra elements, because WriteText puts a Tr before and after text that it
    // hides. The third draws a form of 20 rectangles 50 times: where CallForm writes it out, the
    // count must run on from one form to the next, which `elements_` ensures.
    for (const std::string& content :
         {"/Faint gs " + Repeated("0 0 9 9 re f ", 3000),
          "/None gs BT /F 9 Tf " + Repeated("(a) Tj ", 300) + "ET", Repeated("/Piece Do ", 50)}) {
        const TestPage page = {
            "/X Do /Pattern cs /P scn " + kBar + "BT /T 9 Tf (a) Tj ET",
            "/XObject << /X 5 0 R >> /Pattern << /P 6 0 R >> /Font << /T 7 0 R >>",
            {Form(own, content), Tile(1, content, resources),
             "<< /Type /Font /Subtype /Type3 /FontMatrix [0.1 0 0 0.1 0 0] /FontBBox [0 0 9 9] /FirstChar 97 "
             "/LastChar 97 /Widths [9] /Encoding << /Differences [97 /a] >> /CharProcs << /a 8 0 R >> " +
                 own + " >>",
             TestStream("", "9 0 d0 " + content), Form("", Repeated("0 0 9 9 re f ", 20))}};
        // The 300 zeros must lie below the operands of the job until it ends, which leaves it 800
        // - 300 = 500 places. They are removed only afterwards, so the job must also leave them on
        // the stack.
        for (const int level : {1, 2})
            Printed(
                Job(page, AtLevel(level)) + "300 { pop } repeat",
                "/Times-Roman findfont pop 1 dict dup /MaxOpStack 500 put setuserparams 300 { 0 } repeat");
    }
}

// Pale outlines would be invisible on paper, because they are very thin.
TEST_F(Contents, ReplaceMostlyTransparentShapesByDarkOutlines) {
    // The fraction puts the left edge, at 20.2, inside the pixel column 20 instead of on the
    // border between two columns.
    const std::string state = "/ExtGState << /G << /ca 0.1 /CA 0.1 >> >>", shape = "20.2 20.2 60 60 re ";
    // A fill, a stroke, and a fill within a form that inherits the transparency. The form shows
    // only the part of the shape inside its box, up to 30, but both points checked below lie
    // there.
    for (const std::string& content :
         {"/G gs " + shape + "f", "/G gs " + shape + "S", std::string("/G gs /A Do")})
        for (const int level : {1, 2}) {
            const Paper paper = Printed(
                Job({content, state + " /XObject << /A 5 0 R >>", {Form("", shape + "f")}}, AtLevel(level)));
            // The edge must be black and the inside white. A pale fill would fail at both points.
            EXPECT_EQ(paper.At(20, 25)[0], 0) << content;
            EXPECT_EQ(paper.At(25, 25)[0], 255) << content;
        }
}

TEST_F(Contents, LoseOnlyWhatIsBroken) {
    // In order: a graphics state and an XObject that do not exist, a table with two of the six
    // bytes it needs, no table at all, a number as tint function, a function with too little data,
    // and a form of an unknown type.
    const TestPage cases[] = {
        {"/G gs"},
        {"/X Do"},
        {"/C cs 1 sc", "/ColorSpace << /C [/Indexed /DeviceRGB 1 <0000>] >>"},
        {"/C cs 1 sc", "/ColorSpace << /C [/Indexed /DeviceRGB 1] >>"},
        {"/C cs 1 sc", "/ColorSpace << /C [/Separation /A /DeviceGray 7] >>"},
        {"/C cs 1 sc",
         "/ColorSpace << /C [/Separation /A /DeviceGray 5 0 R] >>",
         {TestStream("/FunctionType 0 /Domain [0 1] /Range [0 1] /Size 2 /BitsPerSample 8", "x")}},
        {"/X Do", "/XObject << /X 5 0 R >>", {Form("/FormType 2", "")}},
    };
    // Copies the page, because the bar is appended to its content.
    for (TestPage page : cases) {
        page.content += " 0 g 0 60 100 40 re f";
        const Paper paper = Printed(Job(page));
        ASSERT_EQ(paper.Pages(), 1) << page.content;
        EXPECT_EQ(paper.At(50, 80)[0], 0) << page.content;
    }
}

// On the screen, too, such text appears in Helvetica.
TEST_F(Contents, ShowTextForWhichTheySelectNoFont) {
    // Shows text in a form, inside q and Q, under a matrix that enlarges 12 times, and after all
    // of these. Each text must find a font by itself, since one selected inside q or in the form
    // does not last. The form runs before the page has selected a font, a case in which
    // MayNeedFont can make CallForm write the form out instead of calling its definition.
    const auto withFont = [this](const std::string& font, const std::string& enlarged) {
        return Printed(Job({"/X Do q BT " + font + "5 80 Td (in q) Tj ET Q q BT " + enlarged +
                                "12 0 0 12 5 50 Tm (large) Tj ET Q BT " + font + "35 20 Td (after) Tj ET",
                            "/XObject << /X 5 0 R >>",
                            {Form("/Resources << >>", "BT " + font + "5 20 Td (form) Tj ET")}}));
    };
    // The second print selects a font that is missing but gives sizes: 12 normally, and 1 under
    // the enlarging matrix, which makes 12 again. Text without any font must match it exactly,
    // hence the 0.
    EXPECT_EQ(withFont("", "").DifferenceFrom(withFont("/Missing 12 Tf ", "/Missing 1 Tf ")), 0);
}

TEST_F(Contents, ReportOnlyProblemsOfFormsThatTheyDraw) {
    // The resources contain the faulty form in both cases, but only the second content draws it.
    for (const std::string content : {"0 0 9 9 re f", "/A Do"}) {
        const PDDocPtr doc(Open(TextOf(
            {content, "/XObject << /A 5 0 R >>", {Form("/Resources << >>", "BT (without a font) Tj ET")}})));
        TestClient(doc.get()).Print();
        // Compares two truth values, so it fails both if an error is missing and if one is
        // reported for the form that is not drawn.
        EXPECT_EQ(PDDocGetNumErrors(doc.get()) > 0, content == "/A Do");
    }
}

TEST_F(Contents, KeepTheWidthsOfCodesWithoutAGlyph) {
    // Without /Widths, code 1 takes no room, so the text must look like (AB). With them, the codes
    // 1 and 2 are 500 + 1500 = 2000 thousandths wide, and -2000 in the array moves the A by the
    // same distance, 40 units at size 20. These codes are among those that make
    // TextWriter::AddString call PDTextCleanString.
    const struct {
        std::string widths, text, same;
    } cases[] = {{"", "(A\\001B)", "(AB)"},
                 {"/FirstChar 1 /LastChar 2 /Widths [500 1500]", "(\\001\\002A)", "-2000 (A)"}};
    for (const auto& [widths, text, same] : cases) {
        const auto printed = [&](const std::string& shown) {
            return Printed(Job(
                {"BT /F 20 Tf 5 40 Td [" + shown + "] TJ ET",
                 "/Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Helvetica " + widths + " >> >>"}));
        };
        EXPECT_EQ(printed(text).DifferenceFrom(printed(same)), 0) << text;
    }
}

// Both color spaces declare 256 colors, but their tables have only two.
TEST_F(Contents, UseTheColorsOfShortTables) {
    // The second table has seven bytes: the colors abc and def, and a g that is no complete color.
    // Index 9 lies beyond the table and must give its last complete color, def.
    const TestPage page = {"/I cs 1 sc " + kBar + "/J cs 9 sc 0 50 100 40 re f",
                           "/ColorSpace << /I [/Indexed /DeviceRGB 255 <000000 FF8000>] /J 5 0 R >>",
                           {"[/Indexed /DeviceRGB 255 6 0 R]", TestStream("", "abcdefg")}};
    for (const int level : {1, 2}) {
        const Paper paper = Printed(Job(page, AtLevel(level)));
        ASSERT_EQ(paper.Pages(), 1);
        EXPECT_EQ(paper.At(50, 20), (std::array{255, 128, 0})) << level;
        EXPECT_EQ(paper.At(50, 70), (std::array{int('d'), int('e'), int('f')})) << level;
    }
}

TEST_F(Contents, CallSmallFormsAndWriteOthersOut) {
    // The form draws an image of one row, so `imageBytes` sets the amount of data that belongs to
    // the form.
    const auto jobWith = [&](int imageBytes) {
        return Job(
            {"/A Do",
             "/XObject << /A 5 0 R >>",
             {Form("/Resources << /XObject << /I 6 0 R >> >>", "/I Do"),
              TestStream("/Subtype /Image /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray /Width " +
                             std::to_string(imageBytes),
                         std::string(size_t(imageBytes), 'x'))}});
    };
    // An image of 4000 bytes still lets the form be defined once and called by its object number,
    // 5. One byte more, and CallForm writes the content into the page.
    EXPECT_HAS(jobWith(4000), "/N5 /Form findRes EF");
    const std::string large = jobWith(4001);
    // The four numbers are left, bottom, width and height, as WriteFormClip writes them. No matrix
    // appears between the two lines, because that of the form is the identity.
    EXPECT_HAS(large, "gsave\r\n0 0 30 30 rectclip");
    EXPECT_LACKS(large, "/Form defineRes");
    // An opacity of 0.6 still counts as solid, so the definition can be used. The shapes of
    // opacity 0.1 above are drawn as outlines instead.
    EXPECT_HAS(Job({"/G gs /A Do",
                    "/ExtGState << /G << /ca 0.6 >> >> /XObject << /A 5 0 R >>",
                    {Form("/Resources << >>", kBar)}}),
               "/N5 /Form findRes EF");
}

// PostScript in a document could print text that the screen does not show.
TEST_F(Contents, BringNoPostScriptOfTheirOwn) {
    // An XObject can bring PostScript as its own type, or through /Subtype2 in a form or an image.
    // Object 6 is the second program, to which /Level1 or /PS refers.
    for (const char* entries : {"/Subtype /PS /Level1 6 0 R", "/Subtype /Form /Subtype2 /PS /PS 6 0 R",
                                "/Subtype /Image /Subtype2 /PS /PS 6 0 R"}) {
        const TestPage page = {
            "/X Do",
            "/XObject << /X 5 0 R >>",
            {TestStream(entries, "0 0 50 100 rectfill % the end"), TestStream("", "0 0 99 99 rectfill")}};
        for (const int level : {1, 2}) {
            const std::string job = Job(page, AtLevel(level));
            // The comment sign makes the text specific to the document, so a rectfill that belongs
            // to the job itself would not count.
            EXPECT_LACKS(job, "rectfill %");
            EXPECT_LACKS(job, "99 99 rectfill");
            // Both programs would paint this point.
            EXPECT_EQ(Printed(job).At(10, 20)[0], 255) << entries;
        }
    }
}

TEST_F(Contents, TellAPrepressServerWhatToReplace) {
    // The file name contains a line end. Copied as it is, it would end the PostScript comment, and
    // "quit" would run as a command. The color name contains a carriage return for the same
    // reason.
    const std::string job = Job(
        {"/A Do",
         "/XObject << /A 5 0 R >>",
         {Form("/Resources << >> /OPI << /1.3 << /F (a.tif\\nquit) /Size [20 10] /Position [0 0 0 9 9 9 9 0]"
               " /Color [0 0 0 1 (Black\\rquit)] /GrayMap [1 2 3 4 5 6 7 8 9] /Tags [270 [(x)]] >> >>",
               kBar)}});
    // The line end is dropped from the file name but written as an escape in the color name. The
    // ninth gray value moves to a continuation line, which begins with %%+. The path is the one
    // that WriteFormClip makes of /Position.
    for (const char* line :
         {"\n%ALDImageFileName: a.tifquit\r", "\n%ALDImageDimensions: 20 10\r", "\n%ALDImageAsciiTag270: x\r",
          "\n%ALDImageColor: 0 0 0 1 (Black\\rquit)\r", "7 8\r\n%%+ 9\r", "\n%%BeginObject: image\r",
          "0 0 m 0 9 l 9 9 l 9 0 l W n", "\n%%EndObject\r"})
        EXPECT_HAS(job, line);
    // The point lies in the bar and in the box of the form, but outside the corners of /Position,
    // which reach only to 9. It stays white because the position replaces the box as the clip.
    EXPECT_EQ(Printed(job).At(15, 5)[0], 255);
}

TEST_F(Contents, BringTheirHalftonesWhenAskedTo) {
    const auto thresholds = [](int width, int height) {
        return TestStream("/HalftoneType 6 /Width " + std::to_string(width) + " /Height " +
                              std::to_string(height),
                          std::string(size_t(width * height), '\x80'));
    };
    // Left open, so that a case can add the spot function and close the dictionary.
    const std::string spots = "<< /HalftoneType 1 /Frequency 20 /Angle 45 /SpotFunction ";
    // A spot function of two inputs, given by four samples. It becomes object 6 of the page.
    const std::string sampled = TestStream(
        "/FunctionType 0 /Domain [-1 1 -1 1] /Range [-1 1] /Size [2 2] /BitsPerSample 8", "\x01\x50\x90\xF0");
    // `sign` is a text that shows how the halftone was written. Thresholds of 19 * 21 = 399 bytes
    // appear as a hexadecimal string, while 400 bytes are read from the job. 256 * 256 = 65536
    // bytes are one more than a PostScript string can hold. The halftone of type 10 has 3 * 3 + 4
    // * 4 = 25 bytes. The one of type 5 refers to itself, which must not lead to an endless loop.
    const struct {
        std::string halftone, sign;
        bool needsLevel2;
    } cases[] = {
        {spots + "/Round >>", "/Round /Function findRes", false},
        {spots + "6 0 R >>", "1 512 div add", false},
        {"<< /HalftoneType 5 /Default " + spots + "/Line >> /Self 5 0 R >>", "/Default ", false},
        {thresholds(19, 21), "/Thresholds <", false},
        {thresholds(20, 20), "/Thresholds currentfile", false},
        {thresholds(256, 256), "currenthalftone exch sethalftone", true},
        {TestStream("/HalftoneType 10 /Xsquare 3 /Ysquare 4", std::string(25, '\x80')), "/Thresholds <",
         true},
    };
    // Lets the job fail if the printer refuses a halftone. This is not used for halftones of level 2, because
    // Ghostscript refuses the largest one.
    const std::string strict = "/stopped { exec false } def";
    for (const auto& [halftone, sign, needsLevel2] : cases) {
        const TestPage page = {
            "/G gs 0.5 g " + kBar, "/ExtGState << /G << /HT 5 0 R >> >>", {halftone, sampled}};
        // Without the parameter `halftones`, the job must ignore the halftone of the document.
        EXPECT_LACKS(Job(page), "/Halftone defineRes");
        for (const int level : {1, 2}) {
            const PDPrintParams params = {.languageLevel = level, .halftones = true};
            // Here the request must raise an error, so there is no job to examine.
            if (level == 1 && needsLevel2) {
                EXPECT_RAISES(kErrorHalftoneNeedsLevel2, Job(page, params));
                continue;
            }
            const std::string job = Job(page, params);
            EXPECT_HAS(job, sign);
            // `strict` replaces the operator that catches errors by a procedure that just runs its
            // operand, so an error is no longer caught there.
            EXPECT_EQ(Printed(job, needsLevel2 ? "" : strict).Pages(), 1) << sign;
        }
    }
}

// Each page has a mark at its top left, as it is displayed.
TEST_F(Contents, AreTurnedAndFittedOntoThePaper) {
    // The paper is 100 by 100. The first page is 80 wide and gets a margin of 10, so the middle of
    // its mark lands at (15, 85). With `fit`, the page of height 200 is halved and centered: its
    // mark covers 25 to 30 across and 95 to 100 up. The last page is wider than high, so it is
    // turned by a quarter to the left, and its top left corner comes to the bottom.
    const struct {
        const char *entries, *mark;
        bool fit;
        int x, y;
    } cases[] = {
        {"/MediaBox [20 30 100 110]", "20 100", false, 15, 85},
        {"/MediaBox [0 0 100 100] /Rotate 90", "0 0", false, 5, 95},
        {"/MediaBox [0 0 100 100] /Rotate 180", "90 0", false, 5, 95},
        {"/MediaBox [0 0 100 100] /Rotate 270", "90 90", false, 5, 95},
        {"/MediaBox [0 0 100 200]", "0 190", true, 27, 97},
        {"/MediaBox [0 0 100 80]", "0 70", false, 15, 5},
    };
    for (const auto& [entries, mark, fit, x, y] : cases) {
        // Builds the whole file here, because these cases need page entries of their own.
        const PDDocPtr doc(Open(
            FileText({{1, "<< /Type /Catalog /Pages 2 0 R >>"},
                      {2, "<< /Type /Pages /Kids [3 0 R] /Count 1 >>"},
                      {3, std::string("<< /Type /Page /Parent 2 0 R /Contents 4 0 R ") + entries + " >>"},
                      {4, TestStream("", mark + std::string(" 10 10 re f"))}})));
        TestClient client(doc.get(), {.fitToPage = fit});
        // The callback captures nothing and gets what it needs from the client passed to it. The
        // temporary PDPagePtr holds the page until the call that uses it has returned.
        client.pageSetup = [](RTStm* stm, int32_t index, PDPrintClient* self) -> RTBool {
            PDPageEmitPSOrient(PDPagePtr(PDDocAcquirePage(self->doc, index)).get(), 100, 100, stm,
                               self->params->fitToPage, true);
            return true;
        };
        EXPECT_EQ(Printed(client.Print()).At(x, y)[0], 0) << entries;
    }
}

} // namespace
