/*
 * Tests the enumeration of page contents, forms, glyphs, images and resources on small PDF files
 * that are assembled from text. The callbacks turn what they receive into short texts and append
 * them to the global `told`, which the tests compare with the expected sequence; the global
 * `stopAt` makes a callback return false. `Make` builds the file, opens its page and clears
 * `told`, so it has to run before an enumeration. `WithGraphic` and `WithXObject` do this for a
 * page with a single object and pass that object to a function of the test.
 */
#include "docmodel/resources/enum_resources.h"

#include "content/errors.h"
#include "docmodel/errors.h"
#include "docmodel/test_model.h"
#include "fonts/pdfont.h"
#include "objects/containers.h"

#include <functional>
#include <sstream>

namespace {

// --- A client that writes down what it is told -----------------------------------------------

std::string told;
std::string stopAt; // the client returns false for a text that begins like this

// Fixed numbers have 16 fractional bits, so 16384 is written as 0.25. Each number gets a space in
// front, which is why the expected texts have one after the label.
std::string Numbers(std::initializer_list<Fixed> numbers) {
    std::ostringstream text;
    for (const Fixed number : numbers) text << ' ' << number / 65536.0;
    return text.str();
}
std::string Text(const FixedPoint* point) { return Numbers({point->h, point->v}); }
// The order is that of a rectangle in a PDF file, left, bottom, right, top, so results can be
// compared directly with the BBox in the test's source.
std::string Text(const FixedRect& box) { return Numbers({box.left, box.bottom, box.right, box.top}); }
std::string Text(const FixedMatrix& m) { return Numbers({m.a, m.b, m.c, m.d, m.h, m.v}); }
std::string NameOf(PDFont* font) { return RTAtomGetString(PDFontGetNameAtom(font)); }

// The text is recorded before the decision, so the one that stops an enumeration is still found in
// `told`.
RTBool Tell(const std::string& what) {
    told += what + ";";
    // Every text begins with the empty text. Without the first condition, an empty `stopAt` would
    // stop each enumeration at once.
    return stopAt.empty() || !what.starts_with(stopAt);
}

using Point = const FixedPoint*;
// The labels are the PDF operators for the segments. The second point of a rectangle is its width
// and height, not the opposite corner: `1 2 3 4 re` is expected as "re 1 2 3 4".
const PDPathEnumProcs kSegments = {
    .moveTo = [](Point a, RTWord) { return Tell("m" + Text(a)); },
    .lineTo = [](Point a, RTWord) { return Tell("l" + Text(a)); },
    .curveTo = [](Point a, Point b, Point c, RTWord) { return Tell("c" + Text(a) + Text(b) + Text(c)); },
    .vCurveTo = [](Point a, Point b, RTWord) { return Tell("v" + Text(a) + Text(b)); },
    .yCurveTo = [](Point a, Point b, RTWord) { return Tell("y" + Text(a) + Text(b)); },
    .rectangle = [](Point a, Point b, RTWord) { return Tell("re" + Text(a) + Text(b)); },
    .closePath = [](RTWord) { return Tell("h"); },
};

RTBool TellString(PDFont* font, const char* bytes, int32_t length, Fixed adjustment, RTWord) {
    return Tell(NameOf(font) + "(" + std::string(bytes, size_t(length)) + ")" + Numbers({adjustment}));
}

// The result of PDPathEnum is not used, so the paint operator is told even if a segment ended the
// walk. With `stopAt` "m", the path `1 2 m 3 4 l S` gives "m 1 2;paint 2;".
RTBool TellPath(PDPath* path, RTWord) {
    PDPathEnum(path, &kSegments, 0);
    return Tell("paint " + std::to_string(PDPathGetPaintOp(path)));
}

// The text procedure returns the result of PDTextEnum, so a stop at one string also ends the
// enumeration of the contents around it.
const PDContentEnumProcs kContents = {
    .text = [](PDText* text, RTWord) { return PDTextEnum(text, TellString, 0); },
    .path = TellPath,
    .image = [](PDInlineImage*, RTWord) { return Tell("BI"); },
    .xobject = [](const char* name, const FixedRect* box, RTWord) { return Tell(name + Text(*box)); },
    .save = [](RTWord) { return Tell("q"); },
    .restore = [](RTWord) { return Tell("Q"); },
    .glyphWidth = [](RTWord, FixedPoint width) { return Tell("d0" + Text(&width)); },
    .glyphBox =
        [](const Fixed* six, RTWord) {
            // Only the first and last of the six operands are told: `8 0 0 0 5 6 d1` becomes "d1 8
            // 6".
            return Tell("d1" + Numbers({six[0], six[5]}));
        },
    .beforeXObject = [](FixedMatrix* matrix, RTWord) { return Tell("at" + Text(*matrix)); },
};

// The parentheses around "=" and the value are needed: `name` is a plain pointer, and C++ can't
// add a literal to it. Inside them a std::string is built first, to which the name can be joined.
const PDResourceEnumProcs kResources = {
    .font = [](PDFont* font, const char* name, RTWord) { return Tell(name + ("=" + NameOf(font))); },
    .xobject =
        [](PDXObject* xobject, const char* name, RTWord) {
            return Tell(name + ("=" + std::string(RTAtomGetString(PDXObjectGetSubtype(xobject)))));
        },
    .procSet = [](const char* name, RTWord) { return Tell(name); },
    .colorSpace = [](const char* name, RTWord,
                     LumObj space) { return Tell(name + ("=" + std::string(LumNameString(space)))); },
};

std::string FontText(const char* name) {
    return "<< /Subtype /Type1 /BaseFont /" + std::string(name) + " >>";
}

class Enumeration : public ModelTest {
protected:
    // The two texts are global and outlive the fixture, so a value of `stopAt` left by one test
    // would cut short the next.
    Enumeration() { stopAt = told = ""; }

    // Opens a page that inherits its resources. The XObject X is object 5, and the other objects follow it.
    void Make(const std::string& content,
              const std::vector<std::string>& others = {TestStream("/Subtype /Form /BBox [0 0 10 20]", "")},
              const std::string& fonts = "") {
        // The resources stand in the Pages node, object 2. `fonts` is pasted into its Font
        // dictionary after F, so it has to consist of further names with their values.
        Objects objects = {
            {1, "<< /Pages 2 0 R >>"},
            {2,
             "<< /Kids [3 0 R] /Count 1 /Resources << /ColorSpace << /C /DeviceRGB >> /ProcSet [/PDF /Text] "
             "/XObject << /X 5 0 R >> /Font << /F " +
                 FontText("Courier") + fonts + " >> >> >>"},
            {3, "<< /Parent 2 0 R /MediaBox [0 0 200 200] /Contents 4 0 R >>"},
            {4, TestStream("", content)}};
        // Four objects exist before the loop, so the first text becomes object 5, the next one
        // object 6. The references in the tests, such as `6 0 R`, rely on this order.
        for (const std::string& other : others) objects.push_back({int(objects.size()) + 1, other});
        doc.reset(Open(FileText(objects)));
        page.reset(PDDocAcquirePage(doc.get(), 0));
        // Only `told` is cleared. `stopAt` keeps its value, so a test can set it once and build
        // several files.
        told.clear();
    }

    template <class Object> using Visit = std::function<void(Object*)>;
    // An adapter between a plain callback and a std::function, whose address travels in the client
    // data. `More` lists the types of the arguments between the object and the client data; it
    // can't be deduced and must be written out, as in Call<PDXObject, const char*>.
    template <class Object, class... More> static RTBool Call(Object* object, More..., RTWord visit) {
        (*reinterpret_cast<Visit<Object>*>(visit))(object);
        return true;
    }

    // These functions call `visit` with the only element or XObject of a page.
    void WithGraphic(const std::string& content, Visit<PDGraphic> visit) {
        Make(content);
        // One Visit<PDGraphic> serves all three callbacks. This needs PDText, PDPath and
        // PDInlineImage to be the same type as PDGraphic, because `Call` casts the client data to
        // the Visit of its own type.
        const PDContentEnumProcs procs = {
            .text = Call<PDText>, .path = Call<PDPath>, .image = Call<PDInlineImage>};
        Once(visit, [&](RTWord data) { PDPageEnumContents(page.get(), &procs, data); });
    }
    void WithXObject(const std::vector<std::string>& objects, Visit<PDXObject> visit) {
        // The page has no contents; the first of `objects` becomes X, and the others can be
        // referred to from it.
        Make("", objects);
        const PDResourceEnumProcs procs = {.xobject = Call<PDXObject, const char*>};
        Once(visit, [&](RTWord data) { PDPageEnumResources(page.get(), &procs, data); });
    }

    PDDocPtr doc;
    PDPagePtr page;

private:
    template <class Object, class Run> static void Once(const Visit<Object>& visit, Run run) {
        int calls = 0;
        // The wrapper counts the calls and is what the client data points to, so it has to live
        // until `run` returns.
        Visit<Object> counted = [&](Object* object) { calls++, visit(object); };
        run(reinterpret_cast<RTWord>(&counted));
        // Without this check, a test whose function was never called would pass without testing
        // anything.
        EXPECT_EQ(calls, 1);
    }
};

// --- Contents --------------------------------------------------------------------------------

constexpr char kInline[] = "BI /W 1 /H 1 /BPC 8 /CS /G ID x EI ";

// In a TJ array, a number is told with the strings after it, divided by 1000 and with its sign
// changed: -250 gives 0.25 for (b) and still for (c), until 500 gives -0.5. `50 Tz` halves it to
// 0.125, but the font size 9 has no influence. The form's box is told in the space of the page: 10
// by 20 under `2 0 0 2 5 5 cm` ends at 2*10+5 = 25 and 2*20+5 = 45. The unknown name in `/Missing
// Do` is passed over silently.
TEST_F(Enumeration, ReportsTheElementsUntilItIsStopped) {
    const struct {
        std::string content;
        const char *stopAt, *told;
    } cases[] = {
        {"BT /F 9 Tf (a) Tj (b) ' 1 2 (c) \" ET", "", "Courier(a) 0;Courier(b) 0;Courier(c) 0;"},
        {"BT /F 9 Tf [(a) -250 (b) (c) 500 (d)] TJ 50 Tz [-250 (e)] TJ ET", "",
         "Courier(a) 0;Courier(b) 0.25;Courier(c) 0.25;Courier(d) -0.5;Courier(e) 0.125;"},
        {"1 2 m 3 4 l 1 2 3 4 5 6 c 1 2 3 4 v 5 6 7 8 y h s", "",
         "m 1 2;l 3 4;c 1 2 3 4 5 6;v 1 2 3 4;y 5 6 7 8;h;paint 3;"},
        {"1 2 3 4 re B* 1 2 m f 1 2 m W n 1 2 m W* n 1 2 m n", "",
         "re 1 2 3 4;paint 10;m 1 2;paint 4;m 1 2;paint 16;m 1 2;paint 32;m 1 2;paint 0;"},
        {"q 2 0 0 2 5 5 cm /X Do Q /Missing Do /X Do", "",
         "q;at 2 0 0 2 5 5;X 5 5 25 45;Q;at 1 0 0 1 0 0;X 0 0 10 20;"},
        {"BT /F 9 Tf [(a) (b)] TJ (c) Tj ET", "Courier", "Courier(a) 0;"},
        {"1 2 m 3 4 l S q Q", "m", "m 1 2;paint 2;"},
        {"/X Do q Q", "at", "at 1 0 0 1 0 0;"},
        {kInline + std::string(kInline) + "q Q", "BI", "BI;"},
    };
    for (const auto& each : cases) {
        Make(each.content);
        stopAt = each.stopAt;
        for (int run = 0; run < 2; run++) { // while the contents are compiled, and afterwards
            // Both runs have to tell the same, so the text of the first must not remain.
            told.clear();
            PDPageEnumContents(page.get(), &kContents, 0);
            EXPECT_EQ(told, each.told) << each.content;
        }
    }
}

TEST_F(Enumeration, PassesOverProceduresThatAreNotThere) {
    Make("q BT /F 9 Tf (a) Tj ET 0 0 m S /X Do Q " + std::string(kInline));
    // `size` ends just before beforeXObject, like the record of a client that doesn't know this
    // member. The member is set all the same, to show that it isn't called: otherwise "at" would
    // come before X. The other elements on the page have null procedures.
    const PDContentEnumProcs older = {.size = offsetof(PDContentEnumProcs, beforeXObject),
                                      .xobject = kContents.xobject,
                                      .beforeXObject = kContents.beforeXObject};
    PDPageEnumContents(page.get(), &older, 0);
    EXPECT_EQ(told, "X 0 0 10 20;");
}

TEST_F(Enumeration, EndsWithAnErrorOfTheClientAndCanBeRepeated) {
    Make("q Q");
    // The error comes at Q, when the enumeration is already under way. The second run has to start
    // again at q, unaffected by the one that was broken off.
    const PDContentEnumProcs failing = {.restore = [](RTWord) -> RTBool { Raise(kErrorNoOperation); }};
    EXPECT_RAISES(kErrorNoOperation, PDPageEnumContents(page.get(), &failing, 0));
    PDPageEnumContents(page.get(), &kContents, 0);
    EXPECT_EQ(told, "q;Q;");
}

TEST_F(Enumeration, TellsTheGraphicsState) {
    WithGraphic("2 0 0 2 10 10 cm 1 .5 0 rg 0 0 1 .25 K 3 i 1 J 2 j 4 w 5 M [1 2 3 4 5 6 7 8 9 10 11] 6 d "
                "10 20 30 40 re f",
                [](PDPath* path) {
                    PDGraphicStateRec state;
                    PDGraphicGetState(path, &state, 200);
                    EXPECT_EQ(Text(state.ctm), " 2 0 0 2 10 10");
                    EXPECT_EQ(state.fillSpace, atom::DeviceRGB);
                    EXPECT_EQ(state.strokeSpace, atom::DeviceCMYK);
                    // The indexes select the green part of `1 .5 0 rg`, the last part of `0 0 1
                    // .25 K` and the tenth of eleven dashes.
                    EXPECT_EQ(Numbers({state.fillColor[1], state.strokeColor[3], state.flatness,
                                       state.lineWidth, state.miterLimit, state.dashPhase, state.dashes[9]}),
                              " 0.5 0.25 3 4 5 6 10");
                    EXPECT_EQ(std::tuple(state.lineCap, state.lineJoin, state.dashCount),
                              std::tuple(1, 2, 11));
                    FixedRect box;
                    PDGraphicGetBBox(path, &box);
                    // The rectangle spans 10 to 40 and 20 to 60. The matrix doubles this and adds
                    // 10, which gives 30 to 90 and 50 to 130; the box is 6 larger on each side.
                    EXPECT_EQ(Text(box), " 24 44 96 136"); // with room for the corners of a line

                    EXPECT_RAISES(kErrorBadParameter, PDGraphicGetState(path, &state, 127));
                    // The same object is passed to functions for other kinds. They have to notice
                    // this by the kind in the object, since the compiler accepts the calls, the
                    // last one by means of a cast.
                    EXPECT_RAISES(kErrorNotAvailable, PDTextEnum(path, TellString, 0));
                    EXPECT_RAISES(kErrorNotAvailable, PDInlineImageGetData(path, &state, 1));
                    EXPECT_RAISES(kErrorNotAvailable, PDXObjectGetLumObj(reinterpret_cast<PDXObject*>(path)));
                });
}

TEST_F(Enumeration, TellsTheTextState) {
    WithGraphic("BT /F 9 Tf 1 Tc 2 Tw 50 Tz 3 TL 4 Ts 1 Tr 2 0 0 2 50 60 Tm (a) ' ET", [](PDText* text) {
        PDTextStateRec state = {};
        // The size ends before textMatrix, so only the members in front of it may be written. The
        // last number expected below, 0, is textMatrix.a as it was initialized.
        PDTextGetState(text, &state, offsetof(PDTextStateRec, textMatrix));
        EXPECT_EQ(NameOf(state.font), "Courier");
        EXPECT_EQ(Numbers({state.charSpacing, state.wordSpacing, state.horizontalScale, state.leading,
                           state.rise, state.fontSize, IntToFixed(state.renderMode), state.textMatrix.a}),
                  " 1 2 0.5 3 4 9 1 0");
        PDTextGetState(text, &state, sizeof state);
        // The operator ' first moves down by the leading. 3 units under a matrix that doubles are
        // 6, so the vertical position goes from 60 to 54.
        EXPECT_EQ(Text(state.textMatrix), " 2 0 0 2 50 54");
        // A record may end before textMatrix, as above, but not before renderMode.
        EXPECT_RAISES(kErrorBadParameter, PDTextGetState(text, &state, offsetof(PDTextStateRec, renderMode)));
        EXPECT_RAISES(kErrorNotAvailable, PDPathGetPaintOp(text));
    });
}

TEST_F(Enumeration, HandsOverInlineImages) {
    WithGraphic(
        "9 0 0 8 1 2 cm BI /W 3 /H 2 /BPC 4 /CS [/I /RGB 1 (abcdef)] /D [1 0] /F /AHx ID 30313233> EI",
        [](PDInlineImage* image) {
            PDImageAttrsRec attrs;
            PDInlineImageGetAttrs(image, &attrs, sizeof attrs);
            // An indexed pixel is one number of 4 bits. A row of 3 needs 12 bits, rounded up to 2
            // bytes, and 2 rows make 4, which is the length after the hexadecimal filter is
            // undone.
            EXPECT_EQ(std::tuple(attrs.width, attrs.height, attrs.bitsPerComponent, attrs.dataLength),
                      std::tuple(3, 2, 4, 4));
            EXPECT_EQ(std::tuple(attrs.family, attrs.indexed, attrs.hival, attrs.hasDecode, attrs.decode[0]),
                      std::tuple(atom::DeviceRGB, 1, 1, 1, kFixedOne));
            // Seven zero bytes leave a terminator after the 4 bytes of data and also after the 6
            // bytes of the table, as EXPECT_STREQ requires.
            char bytes[7] = "";
            PDInlineImageGetData(image, bytes, 4);
            EXPECT_STREQ(bytes, "0123");
            // The highest index is 1, so the table has 2 colors of 3 bytes. Below, a buffer of 5
            // is one byte short.
            PDInlineImageColorSpaceGetIndexLookup(image, bytes, 6);
            EXPECT_STREQ(bytes, "abcdef");
            FixedRect box;
            PDGraphicGetBBox(image, &box);
            // An image fills the unit square, which the matrix stretches to 9 by 8 and moves to 1
            // 2.
            EXPECT_EQ(Text(box), " 1 2 10 10");
            EXPECT_RAISES(kErrorBadParameter, PDInlineImageGetData(image, bytes, 3));
            EXPECT_RAISES(kErrorBadParameter, PDInlineImageColorSpaceGetIndexLookup(image, bytes, 5));
        });
    WithGraphic(kInline, [](PDInlineImage* image) {
        char bytes[9];
        EXPECT_RAISES(kErrorBadParameter, PDInlineImageColorSpaceGetIndexLookup(image, bytes, sizeof bytes));
    });
}

// --- Resources -------------------------------------------------------------------------------

TEST_F(Enumeration, ReportsResourcesByCategory) {
    Make("");
    PDPageEnumResources(page.get(), &kResources, 0);
    stopAt = "X";
    PDPageEnumResources(page.get(), &kResources, 0);
    // `told` isn't cleared between the two runs. The second one stops at X, so the categories
    // ProcSet and ColorSpace are missing from it.
    EXPECT_EQ(told, "F=Courier;X=Form;PDF;Text;C=DeviceRGB;F=Courier;X=Form;");

    // The entry G is the number 7, from which no font can be made.
    Make("", {"null"}, " /G 7");
    EXPECT_RAISES(kContentFontMissing, PDPageEnumResources(page.get(), &kResources, 0));
}

TEST_F(Enumeration, LooksIntoForms) {
    const std::string content = "BT /F 9 Tf (a) Tj ET";
    WithXObject(
        {TestStream("/Subtype /Form /BBox [9 8 1 2.5] /Matrix [1 2 3 4 5 6] /XUID [7] /Resources << /Font "
                    "<< /F " +
                        FontText("Symbol") + " >> >>",
                    content)},
        [](PDXObject* form) {
            FixedRect box;
            FixedMatrix matrix;
            PDFormGetBBox(form, &box);
            PDFormGetMatrix(form, &matrix);
            // The corners come back unsorted, with the left one greater than the right.
            EXPECT_EQ(Text(box) + Text(matrix), " 9 8 1 2.5 1 2 3 4 5 6");
            EXPECT_EQ(PDFormGetFormType(form), 1);
            EXPECT_EQ(LumArrayLength(PDFormGetXUIDLumObj(form)), 1);
            PDFormEnumResources(form, &kResources, 0);
            PDFormEnumPaintProc(form, &kContents, 0);
            // The form's own font F hides the F of the page, which is Courier.
            EXPECT_EQ(told, "F=Symbol;Symbol(a) 0;");
        });
    WithXObject({TestStream("/Subtype /Form", content)}, [](PDXObject* form) {
        PDFormEnumResources(form, &kResources, 0);
        PDFormEnumPaintProc(form, &kContents, 0);
        // This form has no Resources: listing them tells nothing, while its text finds F on the
        // page.
        EXPECT_EQ(told, "Courier(a) 0;");
        FixedMatrix matrix;
        EXPECT_RAISES(kErrorNotArray, PDFormGetMatrix(form, &matrix));
    });
}

TEST_F(Enumeration, LooksIntoGlyphs) {
    const auto glyphsOf = [](PDFont* font, const char*, RTWord) -> RTBool {
        const auto glyph = [](const char* name, PDCharProc* procedure, RTWord) {
            // The object number after the name shows which stream was handed over, such as "a6"
            // for object 6.
            const RTBool goesOn = Tell(name + std::to_string(LumObjGetID(PDCharProcGetLumObj(procedure))));
            PDCharProcEnum(procedure, &kContents, 0);
            return goesOn;
        };
        PDFontEnumCharProcs(font, glyph, 0);
        return true;
    };
    const auto type3 = [](const char* rest) {
        return "<< /Subtype /Type3 /CharProcs << /a 6 0 R /b 7 0 R >> " + std::string(rest) + " >>";
    };
    // Object 5 is the page's X, 6 and 7 are the glyphs, and 8 is another form. The fonts T and U
    // share the glyphs; only U has its own Resources, where X is object 8. Glyph a therefore draws
    // a box of 1 by 1 for T and of 2 by 2 for U.
    Make("",
         {TestStream("/Subtype /Form /BBox [0 0 1 1]", ""), TestStream("", "7 0 d0 /X Do"),
          TestStream("", "8 0 0 0 5 6 d1 0 0 m f"), TestStream("/Subtype /Form /BBox [0 0 2 2]", "")},
         " /T " + type3("") + " /U " + type3("/Resources << /XObject << /X 8 0 R >> >>"));
    const PDResourceEnumProcs procs = {.font = glyphsOf};
    PDPageEnumResources(page.get(), &procs, 0);
    EXPECT_EQ(told, "a6;d0 7 0;at 1 0 0 1 0 0;X 0 0 1 1;b7;d1 8 6;m 0 0;paint 4;"
                    "a6;d0 7 0;at 1 0 0 1 0 0;X 0 0 2 2;b7;d1 8 6;m 0 0;paint 4;");

    // This font comes straight from the document's fonts and never passed through PDHandOutFont.
    // The null procedure does no harm, because the mark is checked first.
    PDFont* notHandedOut =
        PDDocGetFont(PDDocGetFonts(doc.get()), LumNewDict(PDDocGetLumDoc(doc.get()), true, 1));
    EXPECT_RAISES(kErrorNotAvailable, PDFontEnumCharProcs(notHandedOut, nullptr, 0));
}

TEST_F(Enumeration, HandsOverTheDataOfXObjects) {
    // Two digits 4 make one byte D, so 5000 digits decode to 2500 bytes: 1024 + 1024 + 452. The
    // stored length also counts the closing character.
    const std::string stored = std::string(5000, '4') + ">";
    WithXObject({TestStream("/Filter [/ASCIIHexDecode] /DecodeParms [<< >>]", stored)},
                [](PDXObject* xobject) {
                    EXPECT_EQ(PDXObjectGetDataLength(xobject), 5001);
                    const auto piece = [](const void* bytes, int32_t length, RTWord) -> RTBool {
                        // A single character joined to a string: the last byte of the piece, then
                        // its length. The result false must not end the pieces.
                        Tell(static_cast<const char*>(bytes)[length - 1] + std::to_string(length));
                        return false;
                    };
                    PDXObjectGetData(xobject, piece, 0);
                    EXPECT_EQ(told, "D1024;D1024;D452;");
                });

    // A plus sign means that the filter came with parameters. Invented filter names are enough,
    // since only the dictionary is read and nothing is decoded. In the fourth case the parameters
    // array is shorter than the list of filters, so Stop has none, and C is never reached.
    const std::pair<const char*, const char*> filters[] = {
        {"", ""},
        {"/Filter /A /DecodeParms << >>", "A+;"},
        {"/Filter [/A /B]", "A;B;"},
        {"/Filter [/A /B /Stop /C] /DecodeParms [null << >>]", "A;B+;Stop;"},
        {"/Filter [/A] /DecodeParms << >>", "A+;"},
    };
    stopAt = "Stop";
    for (const auto& [entries, expected] : filters) {
        WithXObject({TestStream(entries, "")}, [](PDXObject* xobject) {
            const auto filter = [](const char* name, LumObj parameters, RTWord) {
                return Tell(name + std::string(LumObjIsNull(parameters) ? "" : "+"));
            };
            PDXObjectEnumFilters(xobject, filter, 0);
        });
        EXPECT_EQ(told, expected);
    }
}

TEST_F(Enumeration, DescribesImages) {
    const struct {
        std::string entries;
        RTAtom family;
        int32_t hival, dataLength;
    } cases[] = {
        {"/BitsPerComponent 8 /ColorSpace [/Indexed /DeviceRGB 7 ()]", atom::Indexed, 7, 1010},
        {"/BitsPerComponent 4 /ColorSpace /DeviceRGB", atom::DeviceRGB, 0, 1520},
        {"/BitsPerComponent 8 /ColorSpace [/Lab << >>]", atom::Lab, 0, 3030},
        {"/BitsPerComponent 16 /ColorSpace /DeviceGray", atom::DeviceGray, 0, 0},
        {"/BitsPerComponent 8 /ColorSpace 7", 0, 0, 0},
        {"/ImageMask true", 0, 0, 130},
        {"/BitsPerComponent 8 /ColorSpace /DeviceCMYK /Height 2000000000", atom::DeviceCMYK, 0, 0},
    };
    for (const auto& each : cases) {
        // Every case gets the height 10 unless it brings its own, so that the key doesn't occur
        // twice.
        const std::string height = each.entries.find("Height") == std::string::npos ? " /Height 10" : "";
        WithXObject({TestStream(each.entries + height + " /Width 101 /Decode [0 1 2 3 4 5 6 7 8]", "")},
                    [&](PDXObject* image) {
                        PDImageAttrsRec attrs;
                        PDImageGetAttrs(image, &attrs, sizeof attrs);
                        // The width is 101. RGB with 4 bits needs 1212 bits, so 152 bytes a row
                        // and 1520 in all; a mask needs 101 bits, so 13 bytes a row. The length is
                        // 0 for 16 bits, for an unusable color space and for a result above the
                        // range of int32_t.
                        EXPECT_EQ(std::tuple(attrs.family, attrs.indexed, attrs.hival, attrs.dataLength),
                                  std::tuple(each.family, each.hival > 0, each.hival, each.dataLength))
                            << each.entries;
                        EXPECT_EQ(LumObjIsNull(attrs.colorSpace), each.family == 0);
                        EXPECT_EQ(attrs.decode[7], IntToFixed(7));
                        EXPECT_RAISES(kErrorBadParameter, PDImageGetAttrs(image, &attrs, 71));
                    });
    }
}

TEST_F(Enumeration, HandsOverColorTablesThatFit) {
    const struct {
        const char* space;
        int32_t room;
        RTErrorCode error;
    } cases[] = {
        {"[/Indexed /DeviceRGB 1 (abcdef)]", 6, 0},
        {"[/Indexed /DeviceGray 5 6 0 R]", 8, 0},
        {"[/Indexed /DeviceRGB 1 (abcdef)]", 5, kErrorBadParameter},
        {"[/Indexed /DeviceRGB 1 (abcdefg)]", 6, kErrorBadParameter},
        {"[/Indexed /DeviceCMYK 2147483647 ()]", 8, kErrorBadParameter},
        {"[/Indexed /Pattern 1 (ab)]", 8, kErrorBadParameter},
        {"/DeviceRGB", 8, kErrorBadParameter},
        {"[/Indexed /DeviceRGB 1 (abcde)]", 8, kErrorBadLookup},
        {"[/Indexed /DeviceGray 6 6 0 R]", 8, kErrorBadLookup},
    };
    for (const auto& each : cases) {
        WithXObject(
            {TestStream("/ColorSpace " + std::string(each.space), ""), TestStream("", "abcdef")},
            [&](PDXObject* image) {
                // The buffer has exactly the size that is passed on, with nothing to spare.
                std::vector<char> table(size_t(each.room));
                // The error 0 in the table stands for a call that has to succeed. The hival
                // 2147483647 tests that adding 1 doesn't overflow.
                EXPECT_RAISES(each.error, PDImageColorSpaceGetIndexLookup(image, table.data(), each.room))
                    << each.space;
                if (each.error) return;
                EXPECT_EQ(std::string(table.data(), 6), "abcdef");
            });
    }
}

} // namespace
