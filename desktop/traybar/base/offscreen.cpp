/*
 * Draws pictures in memory and reveals them in a window step by step. A picture gets the window's
 * font first, so that text painted into it matches text painted directly. The caller then paints
 * into the picture and passes its bitmap to one of the two reveal functions. These draw parts of
 * it, show the screen after each step, and return when the whole picture is drawn.
 */
#include "desktop/traybar/base/offscreen.h"

#include "desktop/traybar/base/trace.h"
#include "platform/control/clock.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <cstring>
#include <numeric>
#include <random>
#include <utility>

namespace traybar {

namespace {

// If the metrics cannot be read, the target keeps its font. Later failures are only traced.
void CopyFont(HPS from, HPS to) {
    constexpr int32_t kFontId = 10;
    FONTMETRICS metrics = {};
    if (!GpiQueryFontMetrics(from, &metrics))
        return void(TracePrintf("Error %x querying existing font\n", WinGetLastError()));
    FATTRS font = {{}, metrics.lMatch, metrics.lMaxBaselineExt, metrics.fsSelection, 0};
    std::memcpy(font.szFacename, metrics.szFacename, sizeof font.szFacename);
    if (const FontMatch match = GpiCreateLogFont(to, "12345678", kFontId, &font); match != FONT_MATCH)
        TracePrintf("Error %x creating bitmap font (CreateFont returned %d)\n", WinGetLastError(), match);
    if (!GpiSetCharSet(to, kFontId)) TracePrintf("Error %x selecting bitmap font\n", WinGetLastError());
    int32_t width = 0, height = 0;
    // An outline font takes its size from the character box, so the box must be copied as well.
    if (metrics.fsDefn & FM_DEFN_OUTLINE && GpiQueryCharBox(from, &width, &height))
        GpiSetCharBox(to, width, height);
}

void DrawPart(HPS target, HBITMAP bitmap, const RECTL& part, int32_t y) {
    const POINTL corner = {part.xLeft, y};
    WinDrawBitmap(target, bitmap, &part, &corner);
}

void ShowStep(uint32_t delay) {
    constexpr uint32_t kFirstLongDelay = 32;
    platform::ShowScreenNow();
    // Delays from 1 to 31 become 1, and longer ones are kept. With 0 there is no wait.
    if (delay) platform::Wait(delay < kFirstLongDelay ? 1 : delay);
}

} // namespace

WindowSpace::WindowSpace(HWND window) : ps_(WinGetPS(window)) {}
WindowSpace::~WindowSpace() { WinReleasePS(ps_); }

void DrawLines(HPS ps, int32_t color, std::initializer_list<POINTL> corners) {
    GpiSetColor(ps, color);
    GpiMove(ps, corners.begin());
    // The first corner is only the starting point, so three corners give two lines. The list must
    // not be empty.
    GpiPolyLine(ps, int(corners.size()) - 1, corners.begin() + 1);
}

int32_t WidthOfText(HPS ps, std::string_view text) {
    POINTL box[TXTBOX_COUNT] = {};
    GpiQueryTextBox(ps, int32_t(text.size()), text.data(), TXTBOX_COUNT, box);
    // This is the point where a following text would start, not the edge of the last character's
    // ink.
    return box[TXTBOX_CONCAT].x;
}

// The result is empty if the bitmap could not be created, so callers must test it before they
// paint.
platform::OffscreenBitmap PictureFor(HWND window, int32_t width, int32_t height) {
    platform::OffscreenBitmap picture(width, height);
    if (Assert(bool(picture), {"menu", "CreateBitmap(HWND,PRECTL,HPS*)"}, "hbm"))
        CopyFont(WindowSpace(window), picture.Space());
    else
        TracePrintf("Error %x creating bitmap\n", WinGetLastError());
    return picture;
}

void ScrollReveal(HPS target, const RECTL& area, HBITMAP bitmap, uint8_t flags, uint32_t delay,
                  int32_t step) {
    const int32_t width = area.xRight, height = area.yTop;
    const bool moves = step > 0 && flags & (kOpenUpward | kOpenDownward | kOpenCentered);
    // Stops when less than one step is left. With a height of 10 and a step of 3, it draws 3 and 6
    // rows, and the final drawing completes the picture.
    for (int32_t rows = step; moves && height - rows >= step; rows += step) {
        // Since y counts from the bottom, opening upward puts the picture's top rows at the bottom
        // of the area, and opening downward puts its bottom rows at the top. The picture seems to
        // slide in. Otherwise a middle strip grows in place.
        if (flags & kOpenUpward)
            DrawPart(target, bitmap, {0, height - rows, width, height}, 0);
        else if (flags & kOpenDownward)
            DrawPart(target, bitmap, {0, 0, width, rows}, height - rows);
        else
            DrawPart(target, bitmap, {0, (height - rows) / 2, width, (height + rows) / 2},
                     (height - rows) / 2);
        ShowStep(delay);
    }
    // Without a valid step or direction, this is the only drawing.
    DrawPart(target, bitmap, area, 0);
}

void DissolveReveal(HWND window, HBITMAP bitmap) {
    constexpr int32_t kCell = 6;
    RECTL rect;
    WinQueryWindowRect(window, &rect);
    // The extra cell covers the remainder. A width of 20 gives 4 columns, and the last one, from
    // 18, is cut off at 20 below.
    const int32_t columns = rect.xRight / kCell + 1, rows = rect.yTop / kCell + 1;
    std::vector<int32_t> cells(size_t(columns * rows));
    std::iota(cells.begin(), cells.end(), 0);
    std::shuffle(cells.begin(), cells.end(), std::minstd_rand(WinGetCurrentTime()));
    const WindowSpace ps(window);
    int32_t drawn = 0;
    for (int32_t cell : cells) {
        // With 4 columns, cell 9 is in column 1 and row 2, so its corner is at 6, 12.
        const int32_t x = cell % columns * kCell, y = cell / columns * kCell;
        DrawPart(ps, bitmap, {x, y, std::min(x + kCell, rect.xRight), std::min(y + kCell, rect.yTop)}, y);
        // Shows the screen once per row's worth of cells. The total is a multiple of the columns,
        // so the last cell is shown too.
        if (++drawn % columns == 0) ShowStep(0);
    }
}

} // namespace traybar
