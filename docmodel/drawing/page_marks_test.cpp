// Tests annotations, thumbnails, transitions and dates.
#include "docmodel/dates.h"
#include "docmodel/navigation/annotations.h"
#include "docmodel/pages/thumbnails.h"
#include "docmodel/pages/transitions.h"
#include "docmodel/test_model.h"
#include "graphics/drawlib.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "support/notifications.h"

#include <numeric>

namespace {

// Serves as the fixture for the tests below. Each listener is registered with the address of the
// fixture as its client data, because the callbacks are static and can only reach `heard` through
// it.
class PageMarks : public ModelTest {
protected:
    // Lists the notifications about changes of annotations in `heard`.
    void Listen() {
        UIExtensionMgrRegisterNotification(kPDAnnotWillChange, nullptr,
                                           UIListener<kPDAnnotWillChange>(WillChange), RTWord(this));
        UIExtensionMgrRegisterNotification(kPDAnnotDidChange, nullptr,
                                           UIListener<kPDAnnotDidChange>(DidChange), RTWord(this));
    }
    // The registrations hold a bare pointer to this object, so they must end before it does;
    // otherwise a later change of an annotation would write to a destroyed `heard`. The procedures
    // and client data are the same as in Listen.
    ~PageMarks() override {
        UIExtensionMgrUnregisterNotification(kPDAnnotWillChange, nullptr,
                                             UIListener<kPDAnnotWillChange>(WillChange), RTWord(this));
        UIExtensionMgrUnregisterNotification(kPDAnnotDidChange, nullptr,
                                             UIListener<kPDAnnotDidChange>(DidChange), RTWord(this));
    }
    static void WillChange(LumObj, RTAtom key, RTWord self) {
        reinterpret_cast<PageMarks*>(self)->heard.push_back(std::string("will ") + RTAtomGetString(key));
    }
    // The error code is ignored, so "did" is listed whether or not the change succeeded.
    static void DidChange(LumObj, RTAtom key, RTErrorCode, RTWord self) {
        reinterpret_cast<PageMarks*>(self)->heard.push_back(std::string("did ") + RTAtomGetString(key));
    }
    std::vector<std::string> heard;
};

} // namespace

TEST_F(PageMarks, AnnotationsChangeWithTheirListenersTold) {
    // The note has no entry C, so its color starts as the default. The corners of the link's Rect
    // are given in the wrong order on purpose.
    const PDDocPtr doc(
        Open(PagesText({"/Annots [<< /Subtype /Text /Rect [0 0 9 9] /T (Somebody) >>"
                        " << /Subtype /Link /Rect [9 2 0 8] /C [0 1 0] /Border [1 2 3 [4 5]] >>]"})));
    // Declared after `doc`, so the page is released before its document is closed.
    const PDPagePtr page(PDDocAcquirePage(doc.get(), 0));
    const PDAnnot note = PDPageGetAnnot(page.get(), 0), link = PDPageGetAnnot(page.get(), 1);
    Listen();

    PDColorSpec color;
    // The result is false because there is no C, but `color` is filled with the default all the
    // same. 0x9999 is 0.6 in 16.16 fixed point.
    EXPECT_FALSE(PDAnnotGetColor(note, &color));
    EXPECT_EQ(color.value[2], 0x9999) << "notes are pale yellow";
    PDAnnotSetColor(note, &color);
    // 0x80 is 128/65536, about 0.002, which is half a step of a color with 8 bits.
    color.value[0] -= 0x80; // too little to see
    PDAnnotSetColor(note, &color);
    PDTextAnnotSetOpen(note, true);
    // The note is already open, so this second call must not notify anyone.
    PDTextAnnotSetOpen(note, true);
    // Of the four calls above, only the first one that opens the note is heard. Neither color was
    // different enough to be written.
    EXPECT_EQ(heard, (std::vector<std::string>{"will Open", "did Open"}));
    EXPECT_FALSE(LumDocIsDirty(PDDocGetLumDoc(doc.get()))) << "opening a note is no change";

    // Without this, the list checked next would still begin with the entries for Open.
    heard.clear();
    color = {1, {0, 0, kFixedOne, 0}};
    PDAnnotSetColor(note, &color);
    PDAnnotSetFlags(note, kAnnotHidden);
    // Flags of 0 are expected to remove the entry F instead of writing a zero. Listeners still
    // hear of it as a change of F.
    PDAnnotSetFlags(note, 0);
    // The order is left, top, right, bottom, with y growing upward, so the top of 20 is above the
    // bottom of 10.
    const FixedRect rect = {0, IntToFixed(20), IntToFixed(30), IntToFixed(10)};
    PDAnnotSetRect(note, &rect);
    EXPECT_EQ(heard, (std::vector<std::string>{"will C", "did C", "will F", "did F", "will F", "did F",
                                               "will Rect", "did Rect"}));
    EXPECT_TRUE(LumDocIsDirty(PDDocGetLumDoc(doc.get())));
    PDColorSpec now;
    FixedRect place;
    EXPECT_TRUE(PDAnnotGetColor(note, &now) && now.value[2] == kFixedOne);
    EXPECT_TRUE(PDAnnotGetRect(note, &place) && place == rect);
    EXPECT_FALSE(LumDictKnown(note, atom::F));
    EXPECT_TRUE(PDAnnotGetRect(link, &place));
    // From [9 2 0 8], the x values 9 and 0 give left 0 and right 9, and the y values 2 and 8 give
    // bottom 2 and top 8.
    EXPECT_EQ(place, (FixedRect{0, IntToFixed(8), IntToFixed(9), IntToFixed(2)})) << "from any two corners";

    // All zeros is the default color of a link, so setting it must remove the entry C that the
    // file had.
    color = {1, {0, 0, 0, 0}};
    PDAnnotSetColor(link, &color);
    EXPECT_FALSE(LumDictKnown(link, atom::C)) << "what every link has is not written";
    PDLinkBorder border;
    // Border is [1 2 3 [4 5]]: two corner radii, the width 3, and the lengths of two dashes.
    PDLinkAnnotGetBorder(link, &border);
    EXPECT_EQ(border.width, 3);
    EXPECT_EQ(border.dashCount, 2);
    EXPECT_EQ(border.dashes[1], IntToFixed(5));
    // Without a buffer, only the length is returned. "Somebody" has 8 characters, and no
    // terminator is counted.
    EXPECT_EQ(PDAnnotGetTitle(note, nullptr, 0), 8);
    EXPECT_RAISES(kErrorBadAnnot, PDAnnotGetFlags(LumDirectInteger(1)));
}

TEST_F(PageMarks, ThumbnailsShowTheirPixels) {
    // The thumbnails have 3 x 2 pixels. The expected colors are 0xRRGGBB.
    const struct {
        const char* dict;
        // Data with zero bytes needs an explicit length, or the string would end at the first
        // zero. With 4 bits per component, a row of 3 pixels takes 2 bytes: 01 20 holds the
        // indices 0, 1, 2 and a padding nibble.
        std::string data;
        uint32_t pixels[6];
    } cases[] = {
        {"/BitsPerComponent 8 /ColorSpace /DeviceGray",
         std::string("\x10\x20\x30\0\x40\x50\x60\0\n", 9), // padded rows, and a byte that is ignored
         {0x101010, 0x202020, 0x303030, 0x404040, 0x505050, 0x606060}},
        {"/BitsPerComponent 8 /ColorSpace [/DeviceRGB]",
         std::string("\1\2\3\4\5\6\7\10\11abcdefghi"),
         {0x010203, 0x040506, 0x070809, 0x616263, 0x646566, 0x676869}},
        {"/BitsPerComponent 4 /ColorSpace [/Indexed /DeviceRGB 2 <102030 405060 708090>]",
         std::string("\x01\x20\x21\x00", 4),
         {0x102030, 0x405060, 0x708090, 0x708090, 0x405060, 0x102030}},
        {"/BitsPerComponent 8 /ColorSpace [/Indexed /DeviceGray 1 <20FF>]",
         std::string("\0\1\0\1\0\1", 6),
         {0x202020, 0xFFFFFF, 0x202020, 0xFFFFFF, 0x202020, 0xFFFFFF}},
    };
    for (const auto& expected : cases) {
        const PDDocPtr doc(
            Open(FileText({{1, "<< /Type /Catalog /Pages 2 0 R >>"},
                           {2, "<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 300 300] >>"},
                           {3, "<< /Type /Page /Parent 2 0 R /Thumb 4 0 R >>"},
                           {4, std::string("<< /Width 3 /Height 2 ") + expected.dict + " /Length " +
                                   std::to_string(expected.data.size()) + " >>\nstream\n" + expected.data +
                                   "\nendstream"}})));
        PDThumb* thumb = PDDocAcquireThumb(doc.get(), 0);
        // Stops the test here, because the drawing and the releases below need a thumbnail.
        ASSERT_TRUE(thumb) << expected.dict;

        uint32_t pixels[6] = {};
        DRWMemObj memory = {[](int32_t size, RTWord) { return RTmalloc(size); },
                            [](void* block, RTWord) { RTfree(block); }, 0};
        // A row has 12 bytes: 3 pixels of 32 bits. The device draws straight into `pixels`, which
        // can therefore be compared without copying.
        DRWPixelMap map = {0, 0, 3, 2, pixels, 12, kDRWRGB, 32, nullptr, 0, nullptr};
        DRWRasterDevice device = {};
        ASSERT_TRUE(DRWInstallRasterDev(&device, "TARVO_LowResMemDevice", &memory, &map, nullptr));
        DRWPort* port = DRWNewRasterPort(&memory, 0, 0, &device);
        PDThumbDraw(thumb, port);
        // The port draws on the device, so it is deleted before the device is cleaned up.
        DRWDeletePort(port);
        DRWCleanupRasterDev(&device);
        // The mask drops the highest byte of each pixel, which holds no color.
        for (int i = 0; i < 6; i++) EXPECT_EQ(pixels[i] & 0xFFFFFF, expected.pixels[i]) << expected.dict << i;

        // This returns the same object and counts as a second acquisition. Two releases are thus
        // in order, and the third must raise.
        EXPECT_EQ(PDDocAcquireThumb(doc.get(), 0), thumb) << "kept";
        PDThumbRelease(thumb);
        PDThumbRelease(thumb);
        EXPECT_RAISES(kErrorOverReleased, PDThumbRelease(thumb));
    }
}

TEST_F(PageMarks, DatesAndTransitions) {
    const struct {
        // Missing parts get their lowest value: "1997" becomes January 1 at midnight. A year of
        // three digits, a month 13 and a letter in the day are refused.
        const char* text;
        bool valid;
        const char* again; // the text that is written for this date
    } dates[] = {
        {"D:19970315", true, "D:19970315000000"}, {"D:19970315103000Z", true, "D:19970315103000"},
        {"1997", true, "D:19970101000000"},       {"D:199", false, nullptr},
        {"D:19971301", false, nullptr},           {"D:1997031x", false, nullptr},
    };
    for (const auto& expected : dates) {
        PDTimeRec date;
        // "D:", 14 digits and the terminator take 17 bytes.
        char text[20];
        EXPECT_EQ(PDStringToTimeRec(expected.text, &date), expected.valid) << expected.text;
        if (!expected.valid) continue;
        PDTimeRecToString(&date, text, sizeof text);
        EXPECT_STREQ(text, expected.again);
    }

    // The second page has entries of the wrong types, which must read as if they were missing.
    const PDDocPtr doc(
        Open(PagesText({"/Trans << /S /Blinds /D 3 >> /Dur 2.5 /Rotate 90 /MediaBox [0 0 612 792]",
                        "/Trans 7 /Dur /Wrong"})));
    const PDPagePtr first(PDDocAcquirePage(doc.get(), 0)), second(PDDocAcquirePage(doc.get(), 1));
    EXPECT_STREQ(RTAtomGetString(PDTransGetSubtype(PDPageGetTransition(first.get()))), "Blinds");
    EXPECT_EQ(PDTransGetDuration(PDPageGetTransition(first.get())), IntToFixed(3));
    // 2.5 * 65536 is 0x28000.
    EXPECT_EQ(PDPageGetDuration(first.get()), 0x28000);
    EXPECT_TRUE(PDTransEqual(PDPageGetTransition(second.get()), PDTransNull()));
    EXPECT_EQ(PDPageGetDuration(second.get()), kNoDuration);
    PDPageSetDuration(first.get(), kNoDuration);
    PDPageSetHidden(first.get(), true);
    EXPECT_EQ(PDPageGetDuration(first.get()), kNoDuration);
    EXPECT_TRUE(PDPageGetHidden(first.get()));

    FixedMatrix matrix;
    PDPageGetFlippedMatrix(first.get(), &matrix);
    // The upper right corner of the unrotated page. After a clockwise turn by 90 degrees, the page
    // is 792 wide and 612 high, and this corner is at the lower right. As y grows downward in the
    // flipped matrix, that is (792, 612).
    FixedPoint corner = {IntToFixed(612), IntToFixed(792)};
    FixedMatrixTransform(&corner, &matrix, &corner);
    EXPECT_EQ(corner, (FixedPoint{IntToFixed(792), IntToFixed(612)}));
}
