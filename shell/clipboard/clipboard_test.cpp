#include "platform/windows/controls/clipboard.h"

#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/metafile.h"
#include "shell/test_viewer.h"
#include "support/atom.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/page/page_view.h"
#include "viewer/tools/graphics_selection.h"
#include "viewer/tools/text_selection.h"

#include <fstream>
#include <sstream>

namespace {

uintptr_t OnClipboard(uint32_t format) {
    WinOpenClipbrd();
    const uintptr_t data = WinQueryClipbrdData(format);
    WinCloseClipbrd();
    return data;
}

std::string TextOnClipboard(uint32_t format) {
    const uintptr_t data = OnClipboard(format);
    return data ? reinterpret_cast<const char*>(data) : "(none)";
}

// Returns the pixels that `draw` has drawn on a new bitmap, the lowest row first.
std::vector<uint32_t> Drawn(int32_t width, int32_t height, const std::function<void(HPS)>& draw) {
    const HDC device = DevOpenDC(OD_MEMORY);
    const HPS space = GpiCreatePS(device);
    BITMAPINFO2 info = {{width, height, 1, 24}};
    const HBITMAP bitmap = GpiCreateBitmap(space, &info.header);
    GpiSetBitmap(space, bitmap);
    draw(space);
    std::vector<uint32_t> pixels;
    std::vector<uint8_t> row(size_t(width) * 3 + 3);
    for (int32_t y = 0; y < height; y++) {
        GpiQueryBitmapBits(space, y, 1, row.data(), &info);
        for (size_t x = 0; x < size_t(width) * 3; x += 3)
            pixels.push_back(uint32_t(row[x + 2] << 16 | row[x + 1] << 8 | row[x]));
    }
    GpiDestroyPS(space);
    GpiDeleteBitmap(bitmap);
    DevCloseDC(device);
    return pixels;
}

constexpr char kText[] = "BT /F 12 Tf 20 150 Td (Gr\\373e from) Tj 0 -14 Td 1 0 0 rg /F 18 Tf ({here}) Tj ET";

TEST_F(ViewerTest, TextIsCopiedPlainAndRich) {
    OpenPages({kText});
    Menu("SelectAll");
    Key("Ctrl+c");
    EXPECT_EQ(TextOnClipboard(CF_TEXT), "Gr\xE1"
                                        "e from\r\n{here}");
    const std::string rich = TextOnClipboard(WinFindAtom("Rich Text Format"));
    for (const char* part : {"{\\rtf1\\ansi", "Gr\\u223", "\\{here\\}", "\\red255", "\\fs36"})
        EXPECT_NE(rich.find(part), rich.npos) << part << " in " << rich;
}

TEST_F(ViewerTest, EachFormatOfPageTextBringsItsOwnOutputs) {
    UIDoc* doc = OpenPages({kText});
    const UITextCopyProc note = [](RTAtom format, char*, int32_t, RTWord target) {
        *AddressOf<std::string>(target) += RTAtomGetString(format);
    };
    for (auto [format, expected] :
         {std::pair(atom::All, "TextRTF"), {atom::RTF, "RTF"}, {atom::Style, "Text"}, {atom::Text, "Text"}}) {
        std::string outputs;
        UIDocGetPageText(doc, 0, nullptr, format, note, WordOf(&outputs));
        EXPECT_EQ(outputs, expected);
    }
}

TEST_F(ViewerTest, TheDocumentCanBeClosedBetweenTheOutputsOfItsText) {
    // The font is embedded, so the rich text contains its own name and not that of a similar font.
    std::ostringstream font;
    font << std::ifstream("/usr/share/fonts/type1/urw-base35/P052-Bold.t1").rdbuf();
    Objects objects =
        Pages({"BT /E 12 Tf 20 150 Td (text) Tj ET"}, "", "/Resources << /Font << /E 3 0 R >> >>");
    objects.push_back({3, "<< /Type /Font /Subtype /Type1 /BaseFont /P052-Bold /FontDescriptor 4 0 R >>"});
    objects.push_back({4, "<< /Flags 32 /FontFile 5 0 R >>"});
    objects.push_back({5, Stream(font.str())});
    static UIDoc* doc;
    doc = Open(objects);
    const UITextCopyProc close = [](RTAtom format, char*, int32_t, RTWord target) {
        *AddressOf<std::string>(target) += RTAtomGetString(format);
        if (doc) UIDocClose(std::exchange(doc, nullptr), true);
    };
    std::string outputs;
    UIDocGetPageText(doc, 0, nullptr, atom::All, close, WordOf(&outputs));
    EXPECT_EQ(outputs, "TextRTF");
}

TEST_F(ViewerTest, APartOfAPageIsCopiedAsBitmapAndMetafile) {
    UIDoc* doc = OpenPages({"1 0 0 rg 0 120 200 80 re f 0 0 1 rg 0 0 70 120 re f"});
    UIPageView* pageView = UIDocGetPageView(doc);
    UIPageViewZoomTo(pageView, kZoomFixed, IntToFixed(2));
    const FixedRect box = {
        .left = IntToFixed(50), .top = IntToFixed(130), .right = IntToFixed(90), .bottom = IntToFixed(110)};
    UIDocSetSelection(doc, RTAtomFromString("Bitmap"), WordOf(UIGrafSelectCreate(pageView, &box)), true);

    for (int32_t scale : {2, 1}) {
        if (scale == 1) Hold("Shift");
        Menu("Copy");
        const auto bitmap = HBITMAP(OnClipboard(CF_BITMAP));
        BITMAPINFOHEADER2 size;
        ASSERT_TRUE(GpiQueryBitmapInfoHeader(bitmap, &size));
        ASSERT_EQ(std::pair(size.cx, size.cy), std::pair(40 * scale, 20 * scale));

        std::vector<uint32_t> expected;
        for (int32_t y = 0; y < size.cy; y++)
            for (int32_t x = 0; x < size.cx; x++)
                expected.push_back(y >= size.cy / 2 ? 0xFF0000 : x < size.cx / 2 ? 0x0000FF : 0xFFFFFF);
        const POINTL origin = {0, 0};
        EXPECT_TRUE(expected == Drawn(size.cx, size.cy,
                                      [&](HPS space) { WinDrawBitmap(space, bitmap, nullptr, &origin); }));
        EXPECT_TRUE(expected == Drawn(size.cx, size.cy, [](HPS space) {
                        GpiPlayMetaFile(space, HMF(OnClipboard(CF_METAFILE)), nullptr);
                    }));
    }
}

} // namespace
