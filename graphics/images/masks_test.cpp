// DRWMask, with which clients draw text.
#include "graphics/test_port.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

// A client whose mask is a box. In a gray mask, all pixels have the level 128. In a mask with 1 bit for each
// pixel, every second pixel is set.
struct Client {
    // The answer to the bounds procedure. Its top may be larger than its bottom, which DRWMask
    // must accept.
    Rect16 box = {};
    bool gray = true;
    bool draws = false; // whether it draws without a mask
    // The flags, clip and matrix are those of the latest offer to draw without a mask.
    uint32_t flags = 0;
    Rect16 clip = {};
    FixedMatrix matrix = {};
    // Counts how often pixels were asked for. It stays 0 while `draws` is true, because DRWMask
    // then returns after the offer.
    int fills = 0;
};

Client& Of(void* data) { return *static_cast<Client*>(data); }

// The procedures stand in the order in which DRWMask calls them: direct, bounds and fill. The
// lambdas capture nothing, so that they convert to function pointers; their state travels through
// `data`.
const DRWMaskProcs kProcs = {[](const DRWMaskProcs*, void* data, uint32_t flags, DRWPort*, const Rect16* clip,
                                const FixedMatrix* matrix) {
                                 Of(data).flags = flags;
                                 Of(data).clip = *clip;
                                 Of(data).matrix = *matrix;
                                 return int32_t(Of(data).draws);
                             },
                             [](const DRWMaskProcs*, void* data, uint32_t, const FixedMatrix*, const Rect16*,
                                Rect16* box, int16_t* gray) {
                                 *box = Of(data).box;
                                 *gray = Of(data).gray;
                             },
                             [](const DRWMaskProcs*, void* data, const FixedMatrix*, int16_t gray,
                                uint8_t* buffer, const Rect16* box, int32_t rowBytes) {
                                 ++Of(data).fills;
                                 // The box arrives as the client gave it, possibly upside down,
                                 // hence the absolute value.
                                 const int width = box->right - box->left,
                                           height = std::abs(box->top - box->bottom);
                                 EXPECT_EQ(rowBytes % 4, 0);
                                 for (int y = 0; y < height; ++y)
                                     for (int i = 0; i < (gray ? width : (width + 7) / 8); ++i) {
                                         // The buffer must be cleared even if an earlier mask has
                                         // used it, since a client may set only the pixels it
                                         // covers.
                                         EXPECT_EQ(buffer[y * rowBytes + i], 0);
                                         // 0xAA sets the even columns, counted from the left side
                                         // of the box. At a width of 12, the last byte also has
                                         // bits set beyond the box, which must not be painted.
                                         buffer[y * rowBytes + i] = gray ? 128 : 0xAA;
                                     }
                             }};

TEST(Masks, ArePaintedInTheCurrentColor) {
    const struct {
        Rect16 box;
        bool gray;
        // Red over white at level 128 leaves 255 - 128 = 127, or 0x7F, in green and blue.
        uint32_t inside[2]; // colors of two neighboring pixels
    } cases[] = {{{10, 12, 22, 26}, true, {0xFF7F7F, 0xFF7F7F}},
                 {{10, 12, 22, 26}, false, {0xFF0000, 0xFFFFFF}},
                 {{10, 26, 22, 12}, true, {0xFF7F7F, 0xFF7F7F}},
                 {{-30, -40, 90, 90}, true, {0xFF7F7F, 0xFF7F7F}}, // too large for the buffer on the stack
                 {{-30, -40, 90, 90}, false, {0xFF0000, 0xFFFFFF}}};
    for (const auto& item : cases) {
        TestPort page(60, 50);
        page.Color(1, 0, 0);
        Client client = {item.box, item.gray};
        DRWMask(page.port, &kProcs, &client, kDRWMaskPaint);
        // The expected area is the box put upright and cut to the page of 60 by 50 pixels.
        const int left = std::max<int>(item.box.left, 0),
                  top = std::max<int>(std::min(item.box.top, item.box.bottom), 0);
        const int right = std::min<int>(item.box.right, 60),
                  bottom = std::min<int>(std::max(item.box.top, item.box.bottom), 50);
        for (int y = 0; y < 50; ++y)
            for (int x = 0; x < 60; ++x) {
                const bool inside = x >= left && x < right && y >= top && y < bottom;
                ASSERT_EQ(page.At(x, y), inside ? item.inside[(x - item.box.left) % 2] : 0xFFFFFF)
                    << x << " " << y;
            }
    }
}

TEST(Masks, TellTheClientWhatItMayDo) {
    TestPort page(60, 50);
    Client client = {{0, 0, 60, 50}};
    // Clears the flags first, so that a result can't be left over from the previous offer.
    auto offer = [&] {
        client.flags = 0;
        DRWMask(page.port, &kProcs, &client, kDRWMaskPaint);
        return client.flags;
    };
    client.draws = true;
    EXPECT_EQ(offer(), kDRWMaskSmooth | kDRWMaskPlainClip | kDRWMaskPlainColor);
    EXPECT_EQ(client.fills, 0);
    // The color is no longer 0, so kDRWMaskPlainColor disappears.
    page.Color(0, 1, 0);
    DRWTranslate(page.port, IntToFixed(3), IntToFixed(4));
    page.Rect(2, 3, 20, 10), DRWClip(page.port);
    EXPECT_EQ(offer(), kDRWMaskSmooth | kDRWMaskPlainClip);
    // The rectangle from (2, 3) to (22, 13) is moved by (3, 4). A clip of whole pixels still
    // counts as plain.
    EXPECT_EQ(client.clip, (Rect16{5, 7, 25, 17}));
    EXPECT_EQ(client.matrix.v, IntToFixed(4));
    // A circle makes the clip soft, which takes away kDRWMaskPlainClip.
    page.Circle(10, 8, 6), DRWClip(page.port);
    EXPECT_EQ(offer(), kDRWMaskSmooth);
    DRWSetAntiAliasPolicy(page.port, 0, 1);
    EXPECT_EQ(offer(), 0u);

    const FloatMatrix unit = {};
    const DRWPixelMap nothing = {};
    DRWImage(page.port, &nothing, &unit, 1); // gives the port an error
    // No offer yields 99, so if it is still there, DRWMask has returned before calling the client.
    client.flags = 99;
    DRWMask(page.port, &kProcs, &client, kDRWMaskPaint);
    EXPECT_EQ(client.flags, 99u);
}

TEST(Masks, Clip) {
    TestPort page(60, 50);
    page.Color(0, 0, 0);
    // The clip ends at row 20, inside the mask, which reaches down to row 26. Only the rows 12 to
    // 19 may remain.
    page.Rect(0, 0, 60, 20), DRWClip(page.port);
    DRWGSave(page.port);
    Client client = {{10, 12, 22, 26}, false};
    DRWMask(page.port, &kProcs, &client, kDRWMaskClip);
    page.Rect(0, 0, 60, 50), DRWFill(page.port);
    for (int y = 0; y < 50; ++y)
        for (int x = 0; x < 60; ++x)
            ASSERT_EQ(page.At(x, y) == 0, x >= 10 && x < 22 && x % 2 == 0 && y >= 12 && y < 20)
                << x << " " << y;
    DRWGRestore(page.port);
    page.Rect(0, 0, 60, 50), DRWFill(page.port);
    // Restoring brings back the rectangular clip: row 19 is painted in full, and row 20 stays
    // white.
    EXPECT_EQ(page.At(59, 19), 0u);
    EXPECT_EQ(page.At(59, 20), 0xFFFFFFu);
}

} // namespace
