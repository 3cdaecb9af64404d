/*
 * Paints an area with a color and, if one is wished, a PNG picture. The finished result is kept in
 * an offscreen bitmap, so a repeated painting with the same settings only copies it. New settings,
 * or a drive that has not answered yet, cause the file to be looked at again. Without a usable
 * picture, the plain color is filled in.
 */
#include "platform/desktop/pmwp/views/background.h"

#include "platform/desktop/pmwp/workplace/seen_files.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/pointer_file.h"

#include <algorithm>
#include <utility>

namespace platform::desktop {

namespace {

constexpr size_t kMaxPictureFile = 64 << 20;
constexpr int32_t kLeastTile = 8;

// Returns the width and height of a picture from the beginning of a valid PNG file.
POINTL SizeOfPng(const std::string& file) {
    // Skips the highest of the four big-endian bytes, so the result stays below 2^24. Bytes 0, 0,
    // 3, 32 give 800.
    const auto number = [&](size_t at) {
        return uint8_t(file[at + 1]) << 16 | uint8_t(file[at + 2]) << 8 | uint8_t(file[at + 3]);
    };
    // At least 1, because DrawPicture divides by both.
    return {std::max(1, number(16)), std::max(1, number(20))};
}

// Draws a picture into an area. If it is scaled, it covers the whole area and keeps its proportions.
void DrawPicture(HPS ps, HPOINTER picture, POINTL size, POINTL area, Looks::Fit fit) {
    if (fit == Looks::Fit::Tiled) {
        size = {std::max(size.x, kLeastTile), std::max(size.y, kLeastTile)};
        // Coordinates grow upward, so tiling starts at the upper edge. With height 100 and tiles
        // of 30, the rows begin at 70, 40, 10 and -20.
        for (int32_t top = area.y; top > 0; top -= size.y)
            for (int32_t x = 0; x < area.x; x += size.x)
                WinStretchPointer(ps, x, top - size.y, size.x, size.y, picture);
        return;
    }
    if (fit == Looks::Fit::Scaled) {
        // The larger ratio leaves no gap: 400x200 in 800x600 gives 3, so 1200x600, and 200 pixels
        // are cut off on each side.
        const double scale = std::max(double(area.x) / size.x, double(area.y) / size.y);
        const auto scaled = [&](int32_t length) { return int32_t(std::min(length * scale + 0.5, 30000.0)); };
        size = {scaled(size.x), scaled(size.y)};
    }
    WinStretchPointer(ps, (area.x - size.x) / 2, (area.y - size.y) / 2, size.x, size.y, picture);
}

} // namespace

void Background::Draw() {
    picture_ = {};
    const bool isWanted = !wish_.picture.empty() && wish_.width > 0 && wish_.height > 0;
    const std::optional<std::string> read =
        isWanted ? LookAtContents(wish_.picture, kMaxPictureFile) : std::string();
    // Only a missing result counts as awaited; an empty string does not.
    isAwaited_ = !read;
    const std::string file = read.value_or("");
    const HPOINTER picture = file.empty() ? 0 : PointerFromPng({file.data(), file.size()});
    if (!picture) return;
    picture_ = OffscreenBitmap(wish_.width, wish_.height);
    const HPS ps = picture_.Space();
    const RECTL whole = {0, 0, wish_.width, wish_.height};
    GpiCreateLogColorTable(ps, LCOL_RESET, LCOLF_RGB);
    WinFillRect(ps, &whole, wish_.ground);
    DrawPicture(ps, picture, SizeOfPng(file), {wish_.width, wish_.height}, wish_.fit);
    WinDestroyPointer(picture);
}

void Background::Paint(HPS ps, const RECTL& area, const Looks& looks, int32_t ground) {
    const Wish wish = {looks.picture, looks.fit, ground, area.xRight - area.xLeft, area.yTop - area.yBottom};
    // The exchange comes first, because Draw reads the new wish_.
    if (std::exchange(wish_, wish) != wish || isAwaited_) Draw();
    const POINTL corner = {area.xLeft, area.yBottom};
    picture_ ? WinDrawBitmap(ps, picture_.Bitmap(), nullptr, &corner) : WinFillRect(ps, &area, ground);
}

} // namespace platform::desktop
