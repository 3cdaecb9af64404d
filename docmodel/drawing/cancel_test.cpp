// Tests that a drawing can be canceled, whatever takes the time.
#include "docmodel/drawing/test_contents.h"
#include "fonts/glyphs/text_server.h"

namespace {

std::string Repeated(const std::string& text, int count) {
    std::string result;
    while (count-- > 0) result += text;
    return result;
}

class Canceling : public ContentsTest {
protected:
    // Draws the page with a cancel procedure that returns true only once, like a key press in the queue.
    // Returns how often it was called.
    static int DrawUntil(int question, PDPage* page, TestPort& port) {
        // The cancel procedure gets a single word of data, so the address of this record is passed
        // in it.
        struct Questions {
            int asked, last;
        } questions = {0, question};
        const PDPollProc cancel = [](RTWord data) -> RTBool {
            auto* each = reinterpret_cast<Questions*>(data);
            // Equality makes the answer true just once. If `last` is 0, it is never true, because
            // `asked` is already 1 at the first comparison; this gives an undisturbed drawing.
            return ++each->asked == each->last;
        };
        const FSTextServerPtr text(FSTextServerCreateBitmap());
        PDPageDrawContents(page, port.port, text.get(), kFixedOne, kDrawErase | kDrawAnnots, nullptr, cancel,
                           reinterpret_cast<RTWord>(&questions));
        return questions.asked;
    }
};

// Each case spends its time in another part of the drawing code. The page is first drawn
// undisturbed to count the questions, then canceled at several of them and drawn again. The second
// drawing must look as if the first had never happened.
TEST_F(Canceling, EndsTheDrawingAndLeavesNothingHalfDone) {
    const std::string form = "/Subtype /Form /BBox [0 0 100 100] ";
    // The first of the additional objects has the number 5. Depending on the case it is a form, an
    // image or a font, so both names point to it.
    const std::string useOf5 = "/Resources << /XObject << /X 5 0 R >> /Font << /T 5 0 R >> >>";
    // One path with more than 24,000 segments, so that a single operator takes long.
    const std::string zigzag = "0 0 m " + Repeated("90 3 l 2 7 l ", 12000) + "50 90 l ";
    constexpr int kToRead = 480; // how often `cancel` is called while the zigzag is read
    const std::string squares = Repeated("0 0 9 9 re f 1 0 0 1 .5 .5 cm ", 100);
    const struct {
        const char* what;
        std::string contents, entries;
        std::vector<std::string> objects;
        // A lower bound for the questions: the case fails if some stretch of work stops asking.
        int leastQuestions;
    } cases[] = {
        {"operators", squares, "", {}, 20},
        {"reading a path", zigzag + "n", "", {}, kToRead},
        {"painting a path", "/X Do /X Do /X Do /X Do", useOf5, {Stream(zigzag + "S", form)}, kToRead + 50},
        {"a clip", zigzag + "W* n 0 0 60 60 re f 1 0 0 rg 9 9 60 60 re f", "", {}, kToRead + 4},
        {"an image",
         "90 0 0 90 0 0 cm /X Do",
         useOf5,
         {Stream(std::string(500 * 1000, 'A'),
                 "/Subtype /Image /Width 500 /Height 1000 /BitsPerComponent 8 /ColorSpace /DeviceGray")},
         10},
        {"reading a form", "/X Do", useOf5, {Stream(zigzag + "n 0 0 9 9 re f", form)}, kToRead},
        {"forms in forms",
         "/X Do 1 0 0 1 40 0 cm /X Do",
         useOf5,
         {Stream("/Y Do 1 0 0 1 0 40 cm /Y Do", form + "/Resources << /XObject << /Y 6 0 R >> >>"),
          Stream("0 0 9 9 re f", form)},
         7},
        {"glyphs that are yet to be measured",
         "BT /T 50 Tf 60 60 Td (a) Tj ET",
         useOf5,
         {"<< /Subtype /Type3 /FontBBox [0 0 0 0] /FontMatrix [.01 0 0 .01 0 0] /FirstChar 97 /LastChar 97 "
          "/Widths [50] /Encoding << /Differences [97 /a] >> /CharProcs << /a 6 0 R >> >>",
          Stream("50 0 d0 " + squares)},
         20},
        {"annotations",
         "0 0 9 9 re f",
         "/Annots [" + Repeated("<< /Rect [50 50 90 90] /AP << /N 5 0 R >> >> ", 9) + "]",
         {Stream("0 0 50 50 re f", form)},
         10},
    };
    const RacingClock clock(1000);
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        // A new document each time, so that nothing kept from an earlier drawing shortens the work
        // and shifts the questions.
        const auto open = [&] { return OpenPage(Stream(each.contents), each.entries, each.objects); };
        TestPort undisturbed(100, 100);
        const int all = DrawUntil(0, open().get(), undisturbed);
        EXPECT_GE(all, each.leastQuestions);
        // Covers the start, the middle and the very last question. With 20 questions in all, these
        // are 1, 2, 5, 10, 18 and 20.
        for (const int question : {1, 2, all / 4, all / 2, all - 2, all}) {
            const PDPagePtr page = open();
            TestPort port(100, 100);
            // The drawing must not ask again after the answer true. The next answer would be
            // false, and a caller further up would carry on with a half-finished result.
            EXPECT_EQ(DrawUntil(question, page.get(), port), question);
            EXPECT_TRUE(PDPageWasCancelled(page.get())) << question;
            // The graphics states saved by forms and annotations must be restored on the way out
            // too.
            EXPECT_EQ(DRWCurrentGStateLevel(port.port), 0);
            // Uses the same page and port again, so contents or glyphs that were kept half done
            // would show up as different pixels.
            DrawUntil(0, page.get(), port);
            EXPECT_FALSE(PDPageWasCancelled(page.get()));
            EXPECT_EQ(Differences(port, undisturbed), 0) << question;
            // A cancel must not be recorded as a problem of the document.
            EXPECT_EQ(PDDocGetNumErrors(doc.get()), 0);
        }
    }
}

} // namespace
