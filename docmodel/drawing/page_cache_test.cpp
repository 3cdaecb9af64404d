/*
 * Tests the page cache through its public functions. A typical test notes the visible page and the
 * next one, lets the cache work until nothing is pending, and then asks which pages have a bitmap,
 * or copies one to a port and looks at its middle pixel. The cache is one global object, so the
 * fixture starts it for each test and empties it afterwards. The order of questions matters,
 * because asking for a page also uses it and drops its bitmaps of other scales.
 */
#include "docmodel/drawing/page_cache.h"

#include "docmodel/drawing/offscreen.h"
#include "docmodel/drawing/test_contents.h"
#include "docmodel/records.h"
#include "fonts/glyphs/text_server.h"
#include "objects/containers.h"
#include "platform/control/memory.h"

#include <functional>

namespace {

constexpr Fixed kOne = kFixedOne;
constexpr int32_t kPageBytes = 100 * 100 * 4, kRoom = 20000; // kRoom: for a port and the entries
// These lie on both sides of the threshold of 12 ticks that Start sets.
constexpr uint32_t kQuick = 5, kSlow = 20;
constexpr uint32_t kNotDrawn = 0x1000000;

// The clock makes every page slow to render.
class PageCache : public ContentsTest {
protected:
    PageCache() { Start(-1); }
    ~PageCache() override {
        PDPageCacheCleanup();
        // Starting the cache doesn't reset this switch, so it would stay on for the next test.
        PDPageCacheSetDLOnly(false);
    }

    // Another start keeps the cached pages: initialization sets the threshold to 12, so setting it
    // to 12 again flushes nothing, and neither does the same device. Tests use this to change the
    // budget of a filled cache.
    static void Start(int32_t budget, PDPageCacheOtherWorkProc otherWork = nullptr) {
        PDPageCacheInit(budget, 2 * kOne, 12, otherWork, true);
        PDPageCacheSetDevice(1);
    }
    // Opens a document with four pages of 100 x 100 points. The contents of the third, black page are object
    // 5.
    void OpenPages(const std::string& second = "0 1 0 rg 0 0 99 99 re f") {
        Objects objects = {{1, "<< /Pages 2 0 R >>"},
                           {2, "<< /MediaBox [0 0 100 100] /Kids [7 0 R 8 0 R 9 0 R 10 0 R] /Count 4 >>"},
                           {3, Stream("1 0 0 rg 0 0 99 99 re f")},
                           {4, Stream(second)},
                           {5, Stream("0 0 99 99 re f")},
                           {6, Stream("45 35 10 10 re f")}};
        // Page object 7 + i shows contents 3 + i, so page 0 is red, and page 3 has a black square
        // just below its middle.
        for (int i = 0; i < 4; i++)
            objects.push_back({7 + i, "<< /Parent 2 0 R /Contents " + std::to_string(3 + i) + " 0 R >>"});
        doc.reset(Open(FileText(objects)));
    }

    void Note(int32_t page, int32_t next = -1, uint32_t ticks = kSlow, Fixed scale = kOne) {
        PDPageCacheNoteRenderedPage(doc.get(), page, scale, doc.get(), next, scale, ticks);
    }
    // Renders pages until no work is left. Returns the number of calls.
    static int Idle() {
        int slices = 0;
        for (; PDPageCacheWorkPending() && slices < 10; slices++) PDPageCacheDoSomething(nullptr, 0);
        return slices;
    }
    // Renders a page, and calls `event` once meanwhile. If this returns true, the rendering is canceled.
    static bool SliceWith(std::function<bool()> event) {
        const PDPollProc poll = [](RTWord data) -> RTBool {
            auto& pending = *reinterpret_cast<std::function<bool()>*>(data);
            // The function is emptied before it is called, so later polls find nothing to call and
            // let the rendering continue.
            return pending && std::exchange(pending, nullptr)();
        };
        return PDPageCacheDoSomething(poll, reinterpret_cast<RTWord>(&event));
    }
    // Returns the numbers of the cached pages, such as "02", and so uses these pages in this order.
    std::string Cached() {
        std::string pages;
        for (int i = 0; i < 4; i++)
            pages += PDPageCacheIsPageCached(doc.get(), i, kOne) ? std::to_string(i) : "";
        return pages;
    }
    static uint32_t Shown(PDDoc* of, int32_t page) {
        TestPort port(100, 100);
        const FixedMatrix flipped = {kOne, 0, 0, -kOne, 0, IntToFixed(100)};
        DRWConcat(port.port, &flipped, 0);
        return PDPageCacheDrawPage(port.port, of, page, kOne) ? port.At(50, 50) : kNotDrawn;
    }

    RacingClock clock{200};
};

TEST_F(PageCache, ShowsWhatADrawingShows) {
    PDPrefSetAntialiasLevel(1);
    const AtExit restore([] { PDPrefSetAntialiasLevel(0); });
    const std::string contents = "q 61.3 0 0 30 5 40 cm BI /W 2 /H 2 /BPC 8 /CS /G ID 0Az~ EI Q 1 0 0 rg "
                                 "20 20 m 90 30 80 95 30 70 c B BT /F 14 Tf 15 25 Td (Cache) Tj ET";
    for (const char* rotation : {"0", "90", "180", "270"}) {
        for (const Fixed scale : {kOne, kOne * 4 / 3}) {
            const PDPagePtr page =
                OpenPage(Stream(contents), "/CropBox [11 17 96 92] /Rotate " + std::string(rotation),
                         {"null", "null", "null", "null", "<< /Subtype /Type1 /BaseFont /Times-Roman >>"});
            Note(0, -1, kSlow, scale);
            EXPECT_EQ(Idle(), 1);

            FixedMatrix matrix;
            PDPageGetFlippedMatrix(page.get(), &matrix);
            FixedMatrixPostScale(&matrix, scale, scale);
            Fixed width, height;
            PDPageGetSize(page.get(), &width, &height);
            const Rect16 place = {7, 12, int16_t(7 + FixedRound(FixedMul(width, scale))),
                                  int16_t(12 + FixedRound(FixedMul(height, scale)))};
            TestPort direct(130, 130), copied(130, 130);
            for (TestPort* each : {&direct, &copied}) {
                each->bytes.assign(each->bytes.size(), 0x55);
                DRWTranslate(each->port, IntToFixed(7), IntToFixed(12));
                DRWConcat(each->port, &matrix, 0);
            }
            // The cached bitmap has a whole number of pixels, so the direct drawing is clipped to
            // the same rounded rectangle.
            DRWCacheClip(direct.port, &place);
            const FSTextServerPtr text(FSTextServerCreateBitmap());
            PDPageDrawContents(page.get(), direct.port, text.get(), scale, kDrawErase, nullptr, nullptr, 0);
            EXPECT_TRUE(PDPageCacheDrawPage(copied.port, doc.get(), 0, scale));
            EXPECT_EQ(Differences(direct, copied), 0) << rotation << " " << scale;

            DRWTranslate(copied.port, IntToFixed(32767), 0); // now the matrix is out of range
            DRWTranslate(copied.port, IntToFixed(32767), 0);
            EXPECT_FALSE(PDPageCacheDrawPage(copied.port, doc.get(), 0, scale));
        }
    }
}

// --- What is rendered ------------------------------------------------------------------------

TEST_F(PageCache, RendersSlowPagesOnly) {
    OpenPages();
    // The quick page 0 gets an entry without a bitmap in the same call that renders page 1, so one
    // call is enough.
    Note(0, 1, kQuick);
    EXPECT_EQ(Idle(), 1);
    EXPECT_EQ(Cached(), "1");
    Note(0, 1, kSlow);
    EXPECT_EQ(Idle(), 1);
    EXPECT_EQ(Shown(doc.get(), 0), kRed);
    EXPECT_EQ(Shown(doc.get(), 1), kGreen);

    // The page was quick only because it came from the cache. After its removal, it must be rendered again.
    Note(1, -1, 0);
    while (PDPageCacheFreeSomeMem()) continue;
    EXPECT_EQ(Idle(), 1);
    EXPECT_EQ(Cached(), "1");

    // With this clock, rendering takes no time. Page 2 still keeps its bitmap, because it was
    // noted as slow, but page 3 was rendered ahead and turns out to be quick.
    const RacingClock standing(0);
    Note(2, 3);
    EXPECT_EQ(Idle(), 2);
    EXPECT_EQ(Cached(), "12");
}

TEST_F(PageCache, KeepsOneScaleOfAPage) {
    OpenPages();
    Note(0, 1);
    Idle();
    EXPECT_FALSE(PDPageCacheIsPageCached(doc.get(), 1, kOne / 2));
    EXPECT_EQ(Cached(), "0");
    Note(0, -1, kSlow, 3 * kOne);
    EXPECT_EQ(Idle(), 0); // the scale is too large
    EXPECT_EQ(Cached(), "");
}

TEST_F(PageCache, RestsWhenToldTo) {
    OpenPages();
    // Each case starts with page 0 in the cache, calls `tell`, and then notes page 1. `slices` is
    // the result of Idle, whose limit is 10, and `kept` names the pages with a bitmap at the end.
    // A flush also removes the device, so a new threshold leaves no work, while a new device still
    // lets page 1 be rendered. The case without bitmaps comes last, because the loop doesn't undo
    // it.
    const struct {
        const char* what;
        void (*tell)();
        int slices;
        const char* kept;
    } cases[] = {
        {"nothing", [] { PDPageCacheSetDevice(1), PDPageCacheSetSlowPagesOnly(12); }, 1, "01"},
        {"no budget", [] { Start(0); }, 0, "0"},
        {"other work", [] { Start(-1, []() -> RTBool { return true; }); }, 10, "0"},
        {"off", PDPageCacheOff, 0, ""},
        {"another device", [] { PDPageCacheSetDevice(2); }, 1, "1"},
        {"another threshold", [] { PDPageCacheSetSlowPagesOnly(1); }, 0, ""},
        {"disabled", [] { PDPageCacheDisable(), PDPageCacheDisable(), PDPageCacheEnable(); }, 0, "0"},
        {"no bitmaps", [] { PDPageCacheSetDLOnly(true); }, 1, "0"},
    };
    for (const auto& each : cases) {
        PDPageCacheFlushAll();
        // Balances the call that the "disabled" case leaves open. If the count is 0 already, it
        // stays 0.
        PDPageCacheEnable();
        Start(-1);
        Note(0);
        Idle();
        each.tell();
        Note(1);
        EXPECT_EQ(Idle(), each.slices) << each.what;
        EXPECT_EQ(Cached(), each.kept) << each.what;
    }
}

TEST_F(PageCache, TriesAgainAfterACancelButNotAfterAFailure) {
    std::string tooDeep = "0 0 99 99 re f";
    for (int i = 0; i < 999; i++) tooDeep += " q";
    OpenPages(tooDeep);
    Note(0, 1);
    EXPECT_TRUE(SliceWith([] { return true; }));
    EXPECT_EQ(Cached(), "");
    // Page 0 is still noted after the cancel and is rendered now. Page 1 then fails and is
    // forgotten, so there is no third call.
    EXPECT_EQ(Idle(), 2);
    EXPECT_EQ(Cached(), "0");

    PDPageSetDrawError(PDPagePtr(PDDocAcquirePage(doc.get(), 2)).get(), true);
    Note(2, 7); // there is no page 7
    // Page 2 gets an entry without a bitmap because of its error. Page 7 can't be loaded and is
    // forgotten.
    EXPECT_EQ(Idle(), 2);
    EXPECT_EQ(Cached(), "0");
}

// --- What is dropped ---------------------------------------------------------------------------

TEST_F(PageCache, ForgetsPagesThatChangeOrClose) {
    const auto first = [&] { return PDPagePtr(PDDocAcquirePage(doc.get(), 0)); };
    const std::function<void()> changes[] = {
        [&] { PDPageAddLumContents(first().get(), LumDocGetObject(doc->lumDoc, 5)); },
        [&] { PDPageNotifyContentsDidChange(first().get()); },
        [&] { PDDocRenumberPages(doc.get()); },
        [&] { PDPageReloadAttributes(doc.get(), first()->dict); },
        [&] { PDPageCacheFlushPage(doc.get(), 0); },
        [&] { doc.reset(); },
    };
    for (const auto& change : changes) {
        for (const bool whileRendering : {false, true}) {
            OpenPages();
            PDDoc* const address = doc.get();
            Note(0);
            // The event returns false, so the rendering is not canceled but runs on. The cache
            // must discard its result, because the page was flushed meanwhile.
            SliceWith([&] { return whileRendering && (change(), false); });
            if (!whileRendering) {
                ASSERT_EQ(Shown(address, 0), kRed);
                change();
            }
            EXPECT_EQ(Shown(address, 0), kNotDrawn) << &change - changes << " " << whileRendering;
            EXPECT_FALSE(PDPageCacheWorkPending());
        }
    }

    // The next page is not rendered if its document is closed.
    OpenPages();
    const PDDocPtr other = std::move(doc);
    OpenPages();
    PDPageCacheNoteRenderedPage(other.get(), 0, kOne, doc.get(), 0, kOne, kSlow);
    doc.reset();
    EXPECT_EQ(Idle(), 1);
}

TEST_F(PageCache, KeepsToItsBudget) {
    OpenPages();
    Start(2 * kPageBytes + kRoom);
    Note(0, 1);
    Idle();
    // Copying page 0 leaves page 1 as the least recently used, so page 1 must go when page 2 needs
    // room: three bitmaps take 120000 bytes, and the budget is 100000.
    EXPECT_EQ(Shown(doc.get(), 0), kRed);
    Note(2);
    Idle();
    EXPECT_EQ(Cached(), "02");

    // The budget of 60000 bytes has room for one bitmap. Page 0 is removed in favor of page 3, but
    // the visible page 2 stays, so page 3 gets no memory and is forgotten.
    Start(kPageBytes + kRoom);
    Note(2, 3);
    EXPECT_EQ(Idle(), 1);
    EXPECT_EQ(Cached(), "2"); // the next page must not replace the one on the screen

    // Now even an empty cache has no room for a bitmap. Page 3 is the visible page itself, so
    // nothing is protected, and page 2 is removed in vain. Page 0 is not tried, since no work is
    // pending without a visible page.
    Start(kPageBytes / 2);
    Note(3, 0);
    EXPECT_EQ(Idle(), 1);
    EXPECT_EQ(Cached(), "");
}

TEST_F(PageCache, GivesItsMemoryBack) {
    OpenPages();
    // Page 3 gets an entry without a bitmap, which becomes the least recently used. Removing it
    // frees hardly any memory, so the cache must go on to page 0.
    Note(3, -1, kQuick);
    Idle();
    const uint64_t before = platform::MemoryUsed();
    Note(0, 1);
    Idle();
    EXPECT_GE(platform::MemoryUsed(), before + 2 * kPageBytes);

    // With the budget used up, the allocation below needs the memory of a cached bitmap.
    const uint64_t budget = platform::SetMemoryBudget(platform::MemoryUsed());
    const AtExit restore([=] { platform::SetMemoryBudget(budget); });
    EXPECT_TRUE(RTBlock<>(static_cast<uint8_t*>(RTmalloc(kPageBytes))));
    EXPECT_EQ(Cached(), "1");
}

TEST_F(PageCache, KeepsNoPageThatLacksSomething) {
    // Drawing the triangle fails because the port gets no memory. The text makes the port forget this error.
    const PDPagePtr page =
        OpenPage(Stream("0 0 m 99 0 l 50 99 l f BT /F 9 Tf (a) Tj ET"), "",
                 {"null", "null", "null", "null", "<< /Subtype /Type1 /BaseFont /Courier >>"});
    static bool isShort;
    const DRWMemObj memory = {
        [](int32_t size, RTWord) { return isShort && size > 4000 ? nullptr : RTmalloc(size); },
        pdGraphicsMemory.free, 0};
    const PDBitmapProcs& procs = pdDefaultBitmapProcs;
    PDPageCacheInitialize(-1, &memory, nullptr, nullptr, procs.draw, procs.newBitmap, procs.freeBitmap,
                          procs.lock, procs.unlock, 0);
    for (const bool fails : {true, false}) {
        isShort = false;
        Note(0);
        // Memory becomes short during the drawing, when the bitmap exists already. Otherwise
        // creating the bitmap would fail, and not the drawing of the triangle.
        SliceWith([=] { return isShort = fails, false; });
        EXPECT_EQ(Shown(doc.get(), 0), fails ? kNotDrawn : kBlack);
        EXPECT_FALSE(PDPageCacheWorkPending());
    }
    EXPECT_EQ(PDDocGetNumErrors(doc.get()), 0); // the user has seen nothing of the failure
}

// --- Procedures of the client --------------------------------------------------------------------

std::string calls;

TEST_F(PageCache, UsesTheProceduresOfItsClient) {
    static const PDBitmapProcs& usual = pdDefaultBitmapProcs;
    static bool mayLock;
    PDPageCacheInitialize(
        -1, &pdGraphicsMemory, nullptr, [](RTBool busy) { calls += busy ? "(" : ") "; },
        [](RTWord, PDPage* page, DRWPort*, DRWRasterDevice*, RTWord, Fixed, PDPollProc, RTWord) -> RTBool {
            calls += "draw ";
            // The cache refuses to draw from its bitmaps while it renders a page, even for a call
            // from this procedure.
            EXPECT_EQ(Shown(page->doc, 0), kNotDrawn);
            return PDPCacheDrawingPage(page);
        },
        [](RTWord data, RTWord device, int32_t x, int32_t y, int32_t width, int32_t height,
           DRWRasterDevice** bitmap, RTWord* aux, const DRWMemObj* memory) {
            *aux = data;
            return usual.newBitmap(0, device, x, y, width, height, bitmap, aux, memory);
        },
        [](RTWord, DRWPort* port, DRWRasterDevice* bitmap, RTWord aux, DRWPixelMap*, void*,
           const DRWMemObj* memory) {
            calls += bitmap ? "free" + std::to_string(aux) + " " : "port ";
            usual.freeBitmap(0, port, bitmap, aux, nullptr, nullptr, memory);
        },
        [](RTWord, DRWRasterDevice*, RTWord) -> RTBool { return calls += "lock ", mayLock; },
        [](RTWord, DRWRasterDevice*, RTWord) { calls += "unlock "; }, 7);
    OpenPages();
    calls.clear();
    Note(0, 1);
    Idle();
    // A new bitmap is locked already, so "unlock" comes without a "lock" before it. "port" is the
    // call that frees the port alone after the drawing.
    EXPECT_EQ(std::exchange(calls, ""), "(draw port unlock ) (draw port unlock ) ");
    mayLock = false;
    EXPECT_EQ(Shown(doc.get(), 0), kNotDrawn);
    EXPECT_EQ(std::exchange(calls, ""), "lock ");

    // While the bitmap is being copied to a window, the window's procedure empties the cache.
    mayLock = true;
    DRWPort* window = DRWNewWindowPort(1, &pdGraphicsMemory, 0);
    const DRWWinDCProc flush = [](int32_t operation, DRWPort*, DRWWindowDC*, RTWord) {
        if (operation != kDRWAcquireDC) return;
        while (PDPageCacheFreeSomeMem()) calls += "evicted ";
        PDPageCacheFlushAll();
    };
    DRWSetWinDCProc(window, flush, 0);
    EXPECT_TRUE(PDPageCacheDrawPage(window, doc.get(), 0, kOne));
    DRWDeletePort(window);
    // Page 1 is evicted and freed at once. Page 0 is being copied and is not evicted. The flush
    // then removes its entry, but the copying code shares the bitmap, so it is freed after the
    // unlock.
    EXPECT_EQ(calls, "lock free7 evicted unlock free7 ");
}

// An origin can't be removed again, so it is tested in another process.
TEST_F(PageCache, PutsPagesAtAnOrigin) {
    OpenPages();
    Note(3);
    Idle();
    EXPECT_EQ(Shown(doc.get(), 3), kWhite);
    // The black square covers the rows 55 to 64 of the bitmap. With the origin at row 10, the
    // middle pixel of the port shows row 60 instead of the white row 50.
    EXPECT_EXIT((PDPageCacheSetOrigin(0, 10), _exit(Shown(doc.get(), 3) == kBlack ? 7 : 8)),
                testing::ExitedWithCode(7), "");
}

} // namespace
