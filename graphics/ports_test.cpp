// Graphics states, clips, targets and errors of ports.
#include "graphics/test_port.h"

#include "platform/windows/drawing/surface.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <functional>
#include <random>

namespace {

// Sets its own colors but takes the matrix, the clip and the line style from the port. If one of
// these is not restored between two calls, the second picture differs from the first.
void Scene(TestPort& page) {
    page.Color(0.2, 0.4, 0.6);
    page.Circle(50, 50, 30), DRWFill(page.port);
    page.Color(0, 0, 0);
    page.Move(5, 7), page.Line(90, 60), page.Line(20, 88), DRWStroke(page.port);
}

TEST(Ports, StatesComeBackAsTheyWere) {
    TestPort plain(100, 100);
    // The scene is drawn twice because `page` gets it twice as well. A second drawing changes the
    // anti-aliased edges again, so one scene alone would not match byte for byte.
    Scene(plain), Scene(plain);

    TestPort page(100, 100);
    Scene(page);
    FixedMatrix before, after;
    FloatMatrix floats;
    DRWCurrentMatrix(page.port, &before, &floats);
    // Each level changes the matrix, clip, color, line width and dashes on top of the level below.
    // A field that is not restored shows up in the matrix or in the final scene.
    for (int i = 0; i < 169; ++i) {
        DRWGSave(page.port);
        ASSERT_EQ(DRWCurrentGStateLevel(page.port), i + 1);
        // In 16.16 fixed point, 0xF000 is 0.9375 and 0x1000 is 0.0625, so each level shrinks and
        // turns the one before a little. `i` changes only the lowest bits, which makes each matrix
        // different.
        const FixedMatrix turn = {0xF000, 0x1000 + i, -0x1000, 0xF000, i, -i};
        DRWConcat(page.port, &turn, 0);
        page.Circle(50, 50, 60), DRWClip(page.port);
        page.Color(1, 0, 0);
        DRWSetLineWidth(page.port, IntToFixed(i));
        const Fixed dash = IntToFixed(3);
        DRWSetLineDash(page.port, 0, 1, &dash);
    }
    // 169 saves less 100 restores leave level 69, from which DRWGRestoreAll must reach 0 in one
    // call.
    for (int i = 0; i < 100; ++i) DRWGRestore(page.port);
    EXPECT_EQ(DRWCurrentGStateLevel(page.port), 69);
    DRWGRestoreAll(page.port);
    DRWGRestore(page.port); // no state is left, so this does nothing
    EXPECT_EQ(DRWCurrentGStateLevel(page.port), 0);
    EXPECT_EQ(DRWCurrentMatrix(page.port, &after, &floats), 1);
    EXPECT_EQ(before, after);
    Scene(page);
    EXPECT_EQ(page.bytes, plain.bytes);
    EXPECT_EQ(DRWGetError(page.port), 0);
}

TEST(Ports, MatricesThatDoNotFitComeAsFloats) {
    TestPort page(10, 10);
    FixedMatrix fixed;
    FloatMatrix floats;
    DRWTranslate(page.port, IntToFixed(3), 0);
    DRWScale(page.port, IntToFixed(2), IntToFixed(-2));
    ASSERT_EQ(DRWCurrentMatrix(page.port, &fixed, &floats), 1);
    EXPECT_EQ(fixed, (FixedMatrix{0x20000, 0, 0, -0x20000, 0x30000, 0}));
    // The scale becomes 2 * 1000 * 1000 * 1000 = 2e9, far above the 16.16 limit of about 32768, so
    // the result is 2 and only the floats are compared. The offset stays 3 because a new scale
    // acts before the earlier translation.
    for (int i = 0; i < 3; ++i) DRWScale(page.port, IntToFixed(1000), IntToFixed(1000));
    ASSERT_EQ(DRWCurrentMatrix(page.port, &fixed, &floats), 2);
    EXPECT_FLOAT_EQ(floats.a, 2e9f);
    EXPECT_FLOAT_EQ(floats.h, 3);
}

TEST(Ports, NestedClipsAreTheirIntersection) {
    TestPort page(120, 120);
    // The two circles overlap from x = 35 to x = 85. At x = 60 the overlap reaches from about y =
    // 23 to y = 97, so the rectangle cuts off its top and bottom but not its sides.
    page.Circle(45, 60, 40), DRWClip(page.port);
    DRWGSave(page.port);
    page.Circle(75, 60, 40), DRWClip(page.port);
    page.Rect(20, 30.5, 80, 60), DRWClip(page.port);
    page.Rect(0, 0, 120, 120), DRWFill(page.port);
    for (int y = 0; y < 120; ++y) {
        for (int x = 0; x < 120; ++x) {
            // Negative inside both circles, positive outside at least one. The pixel (60, 60) is
            // 15.5 and 14.5 away from the centers, which gives 15.5 - 40 = -24.5.
            const double outside =
                std::max(std::hypot(x + 0.5 - 45, y + 0.5 - 60), std::hypot(x + 0.5 - 75, y + 0.5 - 60)) - 40;
            // Pixels on the edge of a circle are partly covered, so their color is neither black
            // nor white. Half the diagonal of a pixel is about 0.71, so 0.8 leaves them all out.
            if (std::abs(outside) < 0.8) continue;
            // The rectangle reaches from y = 30.5 to y = 90.5, yet rows 30 and 90 must be fully
            // black: a rectangular clip includes whole pixels.
            ASSERT_EQ(page.At(x, y) == 0, outside < 0 && y >= 30 && y < 91) << x << " " << y;
        }
    }
    // `place` is 1 for a box inside the clip, -1 for one outside and 0 for one that crosses its
    // edge. The fifth box is the first with top and bottom swapped, and must give the same answer.
    const struct {
        Rect16 box;
        int place;
    } cases[] = {{{55, 50, 65, 70}, 1}, {{0, 0, 30, 30}, -1},  {{30, 50, 60, 60}, 0},
                 {{55, 20, 65, 40}, 0}, {{55, 70, 65, 50}, 1}, {{-9, -9, 0, 0}, -1}};
    for (const auto& item : cases)
        EXPECT_EQ(DRWClipClassDev(page.port, &item.box), item.place) << item.box.left;

    const Rect16 first = {50, 50, 70, 70}, second = {0, 0, 5, 5}, inside = {55, 55, 60, 60};
    DRWCacheClip(page.port, &first);
    // Only the first DRWCacheClip of a state has an effect. If this one clipped too, nothing would
    // be left, because the two boxes do not touch.
    DRWCacheClip(page.port, &second);
    EXPECT_EQ(DRWClipClassDev(page.port, &inside), 1);
    // After DRWGSave the state may take a cached clip again, so the same call now empties the
    // clip.
    DRWGSave(page.port);
    DRWCacheClip(page.port, &second);
    EXPECT_EQ(DRWClipClassDev(page.port, &inside), -1);
    DRWGRestoreAll(page.port);
    // This box lies in the first circle but not in the second. It can only be inside once the
    // second circle, the rectangle and the cached clip are all gone.
    const Rect16 left = {20, 50, 30, 60};
    EXPECT_EQ(DRWClipClassDev(page.port, &left), 1);

    DRWClip(page.port); // the path is empty, so nothing can be drawn now
    EXPECT_EQ(DRWClipClassDev(page.port, &left), -1);
}

TEST(Ports, ManyClipsInOneState) {
    TestPort page(120, 120);
    // ClipTo turns the previous clip into a shape, and SoftClip::Record then lets go of it, so no
    // chain of 20000 clips builds up. Pixels with full coverage must also keep it through all the
    // rounds.
    for (int i = 0; i < 20000; ++i) page.Circle(60, 60, 4), DRWClip(page.port);
    page.Rect(0, 0, 120, 120), DRWFill(page.port);
    EXPECT_EQ(page.At(60, 60), 0u);
    EXPECT_EQ(page.At(20, 20), 0xFFFFFFu);
}

// The first fill through a clip may use the faster SoftClip::SendDirectly.
TEST(Ports, AClipStaysTheSame) {
    TestPort page(120, 120);
    page.Circle(60.3, 57.8, 45), DRWClip(page.port);
    std::vector<uint8_t> pictures[3];
    // The first fill may send the path directly, the second stores the shape and the third reuses
    // it. The page is made white each time, because painting over old edges would darken them.
    for (std::vector<uint8_t>& picture : pictures) {
        std::fill(page.bytes.begin(), page.bytes.end(), uint8_t(0xFF));
        page.Rect(0, 0, 120, 120), DRWFill(page.port);
        picture = page.bytes;
    }
    EXPECT_EQ(page.At(60, 60), 0u);
    EXPECT_EQ(page.At(20, 20), 0xFFFFFFu);
    EXPECT_EQ(pictures[0], pictures[1]);
    EXPECT_EQ(pictures[1], pictures[2]);
}

TEST(Ports, BoxesAreFilledInsideTheClip) {
    TestPort page(20, 20);
    page.Rect(5, 5, 10, 10), DRWClip(page.port);
    // The box has left 0, top 12, right 8 and bottom 3, so it is upside down but must still fill
    // rows 3 to 11. The clip leaves columns 5 to 7 and rows 5 to 11 of it.
    const DRWFillRecord record = {0, 0x8000, 0x8000, 2, 0, 12, 8, 3, 16};
    DRWCacheFill(page.port, &record);
    EXPECT_EQ(page.At(5, 5), 0u);
    EXPECT_EQ(page.At(7, 11), 0u);
    EXPECT_EQ(page.At(4, 5), 0xFFFFFFu);
    EXPECT_EQ(page.At(8, 5), 0xFFFFFFu);
    EXPECT_EQ(page.At(5, 12), 0xFFFFFFu);
}

// --- Surfaces ---------------------------------------------------------------------------

struct MemorySurface : platform::Surface {
    std::vector<uint32_t> pixels = std::vector<uint32_t>(60 * 40, 0xFFFFFF);
    std::vector<platform::Box> visible = {{0, 0, 60, 40}};
    // Starts inside out, so that the first reported box replaces it: min(99, 5) is 5 and max(0,
    // 50) is 50.
    platform::Box changed = {99, 99, 0, 0};

    // The result points into `pixels` and `visible`, so neither vector may be replaced during a
    // drawing. The test changes `visible` only between fills.
    platform::Pixels Map() override {
        return {reinterpret_cast<uint8_t*>(pixels.data()),
                60 * 4,
                60,
                40,
                platform::PixelFormat::Rgb32,
                visible.data(),
                int32_t(visible.size())};
    }
    void Changed(const platform::Box& box) override {
        changed = {std::min(changed.left, box.left), std::min(changed.top, box.top),
                   std::max(changed.right, box.right), std::max(changed.bottom, box.bottom)};
    }
};

TEST(Ports, BitmapsAndWindowsShowWhatIsVisible) {
    auto surface = std::make_shared<MemorySurface>();
    platform::SetSurface(77, surface);
    const DRWMemObj memory = {TestAllocate, TestFree, 0};
    // No surface is registered as 78, so there is no port to return.
    EXPECT_EQ(DRWNewBitmapPort(78, &memory, 0), nullptr);
    DRWPort* bitmap = DRWNewBitmapPort(77, &memory, 0);
    ASSERT_NE(bitmap, nullptr);
    auto fill = [&](DRWPort* port) {
        const DRWFillRecord record = {0, 0x8000, 0x8000, 2, 5, 5, 50, 30, 16};
        DRWCacheFill(port, &record);
    };

    // Other windows hide all but an L-shaped part.
    surface->visible = {{0, 0, 20, 20}, {0, 20, 60, 40}};
    fill(bitmap);
    // A pixel is visible if x < 20 or y >= 20. So (10, 10) and (30, 25) become black, while (30,
    // 10) lies in the filled box but is hidden.
    for (int y = 0; y < 40; ++y)
        for (int x = 0; x < 60; ++x)
            ASSERT_EQ(surface->pixels[size_t(y * 60 + x)] == 0,
                      x >= 5 && y >= 5 && x < 50 && y < 30 && (x < 20 || y >= 20));
    // One box is reported around all changes, so it also includes hidden pixels such as (30, 10).
    EXPECT_EQ(surface->changed, (platform::Box{5, 5, 50, 30}));
    DRWDeletePort(bitmap);

    // `calls` logs the calls of the procedure: a for acquire, g for release (give back), p for pause, r for
    // resume.
    struct Log {
        std::string calls;
        RTWord space = 77;
    } log;
    DRWPort* window = DRWNewWindowPort(1, &memory, 0);
    fill(window); // draws nothing, because the port has no procedure yet
    // The procedure captures nothing and reaches `log` through the data word, so `log` must
    // outlive the last call that uses the window.
    DRWSetWinDCProc(
        window,
        [](int32_t operation, DRWPort*, DRWWindowDC* dc, RTWord data) {
            Log& to = *reinterpret_cast<Log*>(data);
            to.calls += "agpr"[operation];
            if (operation == kDRWAcquireDC) dc->presentationSpace = to.space;
            // The visible box is filled in only for pause and resume, and only if there is a
            // presentation space. In all other calls its right side must be 0.
            EXPECT_EQ(dc->visible.right, operation >= kDRWPauseDC && to.space ? 60 : 0);
        },
        reinterpret_cast<RTWord>(&log));
    fill(window);
    EXPECT_EQ(log.calls, "ag");
    // Two nested updates share one acquire for both fills. Ending only the inner one must not
    // release the pixels, so the log gains a single "a".
    DRWSetPortModalUpdate(window, 1);
    DRWSetPortModalUpdate(window, 1);
    fill(window);
    fill(window);
    DRWSetPortModalUpdate(window, 0);
    EXPECT_EQ(log.calls, "aga");
    // 2 pauses the update: the procedure hears of the pause before the pixels are released. 3
    // resumes it in the opposite order, acquire first and then resume.
    EXPECT_TRUE(DRWSetPortModalUpdate(window, 2));
    EXPECT_EQ(log.calls, "agapg");
    EXPECT_TRUE(DRWSetPortModalUpdate(window, 3));
    DRWSetPortModalUpdate(window, 2);
    log.space = 0; // the window is minimized
    // Without a presentation space the resume fails and the fill draws nothing, but neither is an
    // error of the port. The final "arg" in the log shows that this acquire is still matched by
    // one release.
    EXPECT_FALSE(DRWSetPortModalUpdate(window, 3));
    fill(window);
    DRWSetPortModalUpdate(window, 0);
    EXPECT_EQ(log.calls, "agapgarpgarg");
    EXPECT_EQ(DRWGetError(window), 0);
    // Unlike a presentation space of 0, a handle that has no surface is an error, which the next
    // fill reports.
    platform::SetSurface(77, nullptr);
    log.space = 77; // the presentation space was destroyed
    fill(window);
    EXPECT_EQ(DRWGetError(window), kDRWErrorTarget);
    DRWDeletePort(window);
}

// --- Devices --------------------------------------------------------------------------------

TEST(Devices, OfEveryDepthShowTheSamePicture) {
    // A pixel of 16 bits cannot hold 8 bits for each of three colors, so it gets the largest
    // tolerance. With 24 bits the picture must match exactly.
    const struct {
        int16_t kind, bits;
        int tolerance; // allowed difference in brightness
    } cases[] = {{kDRWGray, 8, 1}, {kDRWRGB, 16, 8}, {kDRWRGB, 24, 0}};
    TestPort model(100, 100);
    Scene(model);
    auto brightness = [](uint32_t c) {
        // The weights add up to 256 and 128 rounds the result, so white gives (255 * 256 + 128) >>
        // 8 = 255.
        return ((c >> 16) * 77 + (c >> 8 & 255) * 151 + (c & 255) * 28 + 128) >> 8;
    };
    for (const auto& item : cases) {
        TestPort page(100, 100, item.kind, item.bits);
        ASSERT_NE(page.port, nullptr);
        Scene(page);
        // Draws the pixels onto a device of 32 bits, to compare the colors.
        TestPort copy(100, 100);
        const FixedMatrix same = kIdentity;
        DRWImage(copy.port, &page.map, &same, 0);
        for (int y = 0; y < 100; ++y)
            for (int x = 0; x < 100; ++x)
                ASSERT_NEAR(int(brightness(copy.At(x, y))), int(brightness(model.At(x, y))), item.tolerance)
                    << item.bits;
    }

    // On a device with one bit for each pixel, a fill must change exactly the pixels that are at least half
    // covered. The Decode array of this device makes 1 black.
    TestPort page(100, 100, kDRWGray, 1);
    const Fixed inverse[] = {kFixedOne, 0};
    page.map.decode = inverse;
    // With this Decode array a 0 bit is white, so the page starts empty and the number of 1 bits
    // is the number of black pixels.
    std::fill(page.bytes.begin(), page.bytes.end(), uint8_t(0));
    DRWSetGray(page.port, 0);
    page.Circle(50, 50, 30), DRWFill(page.port);
    int count = 0;
    for (uint8_t byte : page.bytes) count += __builtin_popcount(byte);
    // A circle of radius 30 covers about 2827 pixels.
    EXPECT_NEAR(count, M_PI * 900, 15);
}

TEST(Devices, AreFoundByNameAndCanMove) {
    TestPort page(40, 30);
    DRWRasterDevice other = {};
    EXPECT_FALSE(DRWInstallRasterDev(&other, "no such device", &page.memory, &page.map, nullptr));
    DRWPixelMap narrow = page.map;
    // 40 pixels of 4 bytes need 160 bytes in each row, so 159 is one too few and the device must
    // be refused.
    narrow.rowBytes = 159;
    EXPECT_FALSE(DRWInstallRasterDev(&other, "TARVO_LowResMemDevice", &page.memory, &narrow, nullptr));

    // The device keeps its memory, but the memory now shows another part of the page.
    const Rect16 part = {100, 200, 140, 230};
    ASSERT_TRUE(DRWResetRasterDevLite(&page.device, &part, page.bytes.data(), 160));
    // The rectangle spans x = 130 to 160, but the device ends at 140. The last black pixel is
    // therefore in column 139 and row 214.
    page.Rect(130, 210, 30, 5), DRWFill(page.port);
    EXPECT_EQ(page.At(139, 214), 0u);
    EXPECT_EQ(page.At(129, 214), 0xFFFFFFu);
    TestPort copy(100, 100);
    // Moves the pixel (139, 214) to (49, 24). Column 50 stands for 140, which is outside the pixel
    // map, so it stays white.
    DRWTranslate(copy.port, IntToFixed(-90), IntToFixed(-190));
    const FixedMatrix same = kIdentity;
    DRWImage(copy.port, &page.map, &same, 0);
    EXPECT_EQ(copy.At(49, 24), 0u);
    EXPECT_EQ(copy.At(50, 24), 0xFFFFFFu);

    ASSERT_TRUE(DRWInit());
    DRWGlobalRasDevIter* screens = DRWNewGlobalRasDevIter();
    const DRWRasterDevice* screen = DRWNextGlobalRasDev(screens);
    ASSERT_NE(screen, nullptr);
    EXPECT_EQ(screen->data->bitsPerPixel, 32);
    EXPECT_EQ(DRWNextGlobalRasDev(screens), nullptr);
    DRWDeleteGlobalRasDevIter(screens);
    DRWCleanup();
}

// --- Bad numbers and little memory -----------------------------------------------------------

struct Scarce {
    // Goes on falling below zero, so a negative value tells how many requests were refused. Freed
    // memory is not added back.
    int left;
    static void* Allocate(int32_t size, RTWord word) {
        return reinterpret_cast<Scarce*>(word)->left-- > 0 ? std::malloc(size_t(size)) : nullptr;
    }
};

TEST(Ports, LackOfMemoryIsAnErrorOfThePort) {
    int failures = 0;
    // Each round grants one allocation more than the last, so the first refusal moves on through
    // port creation and drawing. The loop ends at the first budget that suffices.
    for (int allocations = 0;; ++allocations) {
        TestPort page(100, 100);
        Scarce scarce = {allocations};
        const DRWMemObj memory = {Scarce::Allocate, TestFree, reinterpret_cast<RTWord>(&scarce)};
        DRWPort* port = DRWNewRasterPort(&memory, 0, 0, &page.device);
        // The helpers of TestPort draw on page.port, so the limited port takes its place and is
        // swapped back before it is deleted. In the first rounds it can be null, which all the
        // calls below must accept.
        std::swap(port, page.port);
        Scene(page);
        DRWGSave(page.port);
        page.Circle(50, 50, 20), DRWClip(page.port);
        uint8_t samples[12 * 12] = {};
        const DRWPixelMap image = {0, 0, 12, 12, samples, 12, kDRWGray, 8};
        const FixedMatrix tilted = {0x50000, 0x10000, -0x10000, 0x50000, 0, 0};
        DRWImage(page.port, &image, &tilted, 0);
        DRWGRestore(page.port);
        const bool failed = !page.port || DRWGetError(page.port) == kDRWErrorMemory;
        std::swap(port, page.port);
        DRWDeletePort(port);
        failures += failed;
        if (!failed) break;
    }
    EXPECT_GT(failures, 10);
}

TEST(Ports, APathWithoutMemoryIsNotTriedPointByPoint) {
    TestPort page(100, 100);
    Scarce scarce = {100};
    const DRWMemObj memory = {Scarce::Allocate, TestFree, reinterpret_cast<RTWord>(&scarce)};
    DRWPort* port = DRWNewRasterPort(&memory, 0, 0, &page.device);
    // The port already exists, so from here on it is only the path that asks for memory in vain.
    scarce.left = 0;
    DRWMoveTo(port, {1, 1});
    for (int i = 0; i < 1000; i++) DRWLineTo(port, {double(i), 50});
    // At most four refusals are allowed for 1000 points: once a path has failed, further points
    // must not ask for memory again.
    EXPECT_GT(scarce.left, -5);
    scarce.left = 100;
    // Starting a new path must end the failed state. The first DRWLineTo then has no current point
    // and begins the triangle at (10, 10), and (40, 20) lies inside it.
    DRWNewPath(port);
    for (const DoublePoint corner : {DoublePoint{10, 10}, {50, 10}, {50, 50}}) DRWLineTo(port, corner);
    DRWFill(port);
    DRWDeletePort(port);
    EXPECT_EQ(page.At(40, 20), 0u);
}

TEST(Ports, CanBeCanceledBetweenLargeFills) {
    TestPort page(1000, 1000);
    int calls = 0;
    // Lets the first call pass and cancels from the second on.
    const auto count = [](RTWord data) -> RTBool { return ++*reinterpret_cast<int*>(data) > 1; };
    DRWSetCancelProc(page.port, count, reinterpret_cast<RTWord>(&calls));
    const auto fill = [&] {
        const DRWFillRecord record = {0, 0x8000, 0x8000, 2, 0, 1000, 1000, 0, 16};
        DRWCacheFill(page.port, &record);
    };
    // The first fill has no earlier work to account for. The second counts the million pixels of
    // the first and asks once. The white fill asks again and is canceled before it paints.
    for (int i = 0; i < 2; i++) fill();
    EXPECT_EQ(calls, 1);
    DRWSetGray(page.port, kFixedOne);
    fill();
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(page.At(500, 500), 0u); // the white fill was canceled
}

// The estimated time must roughly match the real one, whatever is drawn. `fewest` and `most` limit the calls
// of the cancel procedure.
TEST(Ports, CountTheirWork) {
    uint8_t samples[] = {0, 90, 180, 255}, bits[] = {0x40, 0x80};
    const DRWPixelMap gray = {0, 0, 2, 2, samples, 2, kDRWGray, 8}, mask = {0, 0, 2, 2, bits, 1, kDRWGray, 1};
    const FloatMatrix unit = {0.5f, 0, 0, -0.5f, 0, 1};
    const auto place = [](TestPort& page, double a, double b) {
        // Scales the unit square by `a`, tilts it by `b` and shifts it right by `b`. With 900 and
        // 90 its corners land between 0 and 990 in both directions, so it just fits the page.
        const DoubleMatrix matrix = {a, b, -b, a, b, 0};
        DRWConcatDouble(page.port, &matrix);
    };
    const struct {
        const char* name;
        int times;
        std::function<void(TestPort&)> draw;
        int fewest, most;
    } cases[] = {
        {"markers", 1000, [](TestPort& page) { page.Circle(50, 50, 2), DRWFill(page.port); }, 1, 16},
        {"unseen markers", 1000, [](TestPort& page) { page.Circle(-50, 50, 2), DRWFill(page.port); }, 0, 2},
        {"curves that leave on the right", 10,
         [](TestPort& page) {
             // Only column 999 of these curves is on the page, while the rest runs on to the
             // right. The limits make sure that the unseen part is not charged as if it were
             // painted.
             for (int i = 0; i < 200; i++) page.Move(999, 500), page.Curve(32000, 500, 32000, 501, 999, 501);
             DRWFill(page.port);
         },
         4, 40},
        {"long lines", 100,
         [](TestPort& page) { page.Move(0, 9), page.Line(999, 990), DRWStroke(page.port); }, 8, 80},
        {"an image", 1,
         [&](TestPort& page) {
             place(page, 1000, 0), DRWImage(page.port, &gray, &unit, kDRWImageFloatMatrix);
         },
         4, 16},
        {"small images", 1000,
         [&](TestPort& page) { DRWImage(page.port, &gray, &unit, kDRWImageFloatMatrix); }, 4, 16},
        {"small calibrated images", 1000,
         [&](TestPort& page) {
             DRWImage(page.port, &gray, &unit, kDRWImageFloatMatrix | kDRWImageCalibrated);
         },
         30, 120},
        {"a tilted image", 1,
         [&](TestPort& page) {
             place(page, 900, 90), DRWImage(page.port, &gray, &unit, kDRWImageFloatMatrix);
         },
         30, 120},
        {"a mask that is hidden", 1,
         [&](TestPort& page) {
             // The clip leaves only a few pixels of a mask that covers most of the page, so the
             // number of calls may be as low as 0.
             page.Circle(1, 1, 1), DRWClip(page.port);
             place(page, 900, 90);
             DRWImage(page.port, &mask, &unit, kDRWImageFloatMatrix | kDRWImageMask);
         },
         0, 16},
        {"clips inside clips", 10,
         [](TestPort& page) {
             // The fill paints very little. The work lies in the 20 clips, each of which makes
             // ClipTo convert the one before it to a shape.
             for (int i = 0; i < 20; i++) page.Circle(500, 500, 480 - i), DRWClip(page.port);
             page.Rect(500, 500, 1, 1), DRWFill(page.port);
         },
         50, 500},
        {"a clip of many parts", 10,
         [](TestPort& page) {
             // Gives 250 narrow strips over 1000 rows, so the clip has about 250000 separate runs
             // of pixels.
             for (int x = 0; x < 1000; x += 4) page.Circle(x, 500, 1), page.Rect(x, 0, 1.5, 1000);
             DRWClip(page.port);
             page.Rect(0, 0, 1000, 1000), DRWFill(page.port);
         },
         100, 1000},
    };
    for (const auto& each : cases) {
        TestPort page(1000, 1000);
        int calls = 0;
        // Only counts the calls and never cancels.
        const auto count = [](RTWord data) -> RTBool { return ++*reinterpret_cast<int*>(data) < 0; };
        DRWSetCancelProc(page.port, count, reinterpret_cast<RTWord>(&calls));
        for (int i = 0; i < each.times; i++) {
            // Without this pair, clips and matrices would add up over the repetitions, and later
            // ones would draw something else.
            DRWGSave(page.port);
            each.draw(page);
            DRWGRestore(page.port);
        }
        page.Rect(0, 0, 1, 1), DRWFill(page.port); // each operation counts the painting of those before it
        EXPECT_GE(calls, each.fewest) << each.name;
        EXPECT_LE(calls, each.most) << each.name;
    }
}

TEST(Ports, SurviveAnyNumbers) {
    std::mt19937 random(unsigned(testing::UnitTest::GetInstance()->random_seed())); // --gtest_random_seed=N
    // A third of the numbers are extreme values. The others are shifted right by 0 to 30 bits to
    // get all magnitudes: a shift by 16 leaves values between -0.5 and 0.5.
    auto number = [&]() -> Fixed {
        constexpr Fixed kNasty[] = {
            0, 1, -1, kFixedOne, kFixedMax, kFixedMin, kFixedMin + 1, 0x7FFF0000, 0x100, 0x640000};
        const uint32_t bits = random();
        return bits % 3 == 0 ? kNasty[bits / 3 % std::size(kNasty)] : Fixed(random()) >> (bits / 3 % 31);
    };
    // The largest image has 80 rows of 100 pixels with 32 bits, which is 32000 bytes and fits into
    // these 65536.
    std::vector<uint8_t> samples(1 << 16);
    for (uint8_t& sample : samples) sample = uint8_t(random());
    // There are no expectations: the test passes if all calls return. A new port in each round
    // keeps one ruined state from hiding the rest.
    for (int round = 0; round < 50; ++round) {
        TestPort page(64, 48);
        for (int step = 0; step < 60; ++step) {
            const FixedPoint p = {number(), number()}, q = {number(), number()}, r = {number(), number()};
            const FixedMatrix matrix = {number(), number(), number(), number(), number(), number()};
            const Fixed numbers[] = {number(), number(), number(), number(),
                                     number(), number(), number(), number()};
            switch (random() % 20) {
            case 0: DRWMoveTo(page.port, &p); break;
            case 1:
            case 2: DRWLineTo(page.port, &p); break;
            case 3:
            case 4: DRWCurveTo(page.port, &p, &q, &r); break;
            case 5: DRWClosePath(page.port); break;
            case 6: DRWFill(page.port); break;
            case 7: DRWStroke(page.port); break;
            case 8: DRWEOClip(page.port); break;
            case 9: DRWGSave(page.port); break;
            case 10: DRWGRestore(page.port); break;
            case 11: DRWConcat(page.port, &matrix, 0); break;
            case 12: DRWSetMatrix(page.port, &matrix); break;
            case 13:
                DRWSetLineWidth(page.port, p.h), DRWSetMiterLimit(page.port, p.v);
                DRWSetLineCap(page.port, int32_t(random() % 3)),
                    DRWSetLineJoin(page.port, int32_t(random() % 3));
                break;
            case 14: DRWSetLineDash(page.port, p.h, int32_t(random() % 9), numbers); break;
            // The count is at most 8, the length of `numbers`.
            case 15: {
                const DRWColor color = {
                    0, kFixedOne, int32_t(random() % 5), int32_t(random() % 2), {p.h, p.v, q.h, q.v}};
                const DRWRGBCalibration calibration = {
                    {p.h, q.h, r.h}, {p.v, q.v, r.v}, {numbers[0], numbers[1], numbers[2]}, {}};
                DRWSetRGBCalibration(page.port, &calibration);
                DRWSetColor(page.port, &color);
                break;
            }
            case 16: {
                const DRWFillRecord record = {
                    0, 0, 0, 0, int16_t(p.h), int16_t(p.v), int16_t(q.h), int16_t(q.v), 0};
                DRWCacheFill(page.port, &record);
                break;
            }
            default: {
                // The rows of the image lie inside `samples`. All other numbers are random.
                constexpr int16_t kBits[] = {1, 2, 4, 8, 3, 6, 12, 24, 16, 32};
                DRWPixelMap image = {0,
                                     0,
                                     1 + int32_t(random() % 100),
                                     1 + int32_t(random() % 80),
                                     samples.data(),
                                     0,
                                     int16_t(random() % 4),
                                     kBits[random() % std::size(kBits)]};
                image.rowBytes = (image.right * image.bitsPerPixel + 7) / 8;
                if (random() % 3 == 0) image.decode = numbers;
                if (random() % 3 == 0) image.palette = samples.data(), image.paletteCount = number();
                // The shift by 4 bits keeps the sums below from overflowing. Top and bottom move
                // together, so the image keeps its height and its rows stay inside `samples`.
                const int32_t shift = number() >> 4;
                if (random() % 4 == 0) image.top += shift, image.bottom += shift;
                const FloatMatrix unit = {1.0f / float(image.right), 0, 0, -1.0f / float(image.bottom), 0, 1};
                const FloatMatrix any = {FixedToFloat(p.h), std::nanf(""),     INFINITY,
                                         FixedToFloat(q.h), FixedToFloat(q.v), 0};
                // The flags are random as well, so they need not agree with the type of matrix
                // that is passed.
                if (random() % 3 == 0)
                    DRWImage(page.port, &image, &matrix, random() % 8);
                else
                    DRWImage(page.port, &image, random() % 4 ? &unit : &any, random() % 8);
            }
            }
        }
    }
}

} // namespace
