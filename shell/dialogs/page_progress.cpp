// A window for plug-ins that shows which page a long operation has reached.
#include "shell/dialogs/page_progress.h"

#include "docmodel/pages/thumbnails.h"
#include "graphics/drawlib.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/paint.h"
#include "shell/dialogs/spaces.h"
#include "support/error.h"

namespace {

constexpr int kTemplate = 259;
constexpr int32_t kInset = 3;
enum : uint32_t { kPageNumber = 259, kPicture = 363 };

// Draws a thumbnail. `left` and `top` count from the top left corner of the presentation space.
void DrawThumbAt(PDThumb* thumb, HPS space, int32_t left, int32_t top) {
    DRWPort* port = DRWNewBitmapPort(space, &shell::portMemory, 0);
    const AtExit release([=] { DRWDeletePort(port); });
    if (!port) Raise(kErrorOutOfMemory);
    DRWTranslate(port, IntToFixed(left), IntToFixed(top));
    PDThumbDraw(thumb, port);
}

} // namespace

shell::PageProgressWindow::PageProgressWindow() : ShellDialog(kTemplate) {
    // If the template cannot be loaded, the constructor returns early and the object has no window
    // to place or paint.
    if (!DialogLoadModeless(this)) return;
    DialogPlace(this);
    BringToFront();
    WinUpdateWindow(Window());
}

shell::PageProgressWindow::~PageProgressWindow() = default;

RTBool NotifyPage(int32_t page, shell::PageProgressWindow* window) {
    window->Item(kPageNumber).SetNumber(page + 1);
    // WinUpdateWindow paints at once. Otherwise the new number would wait for the message loop,
    // which a long operation may not reach for some time.
    WinUpdateWindow(window->Window());
    return true;
}

void DrawThumb(PDThumb* thumb, shell::PageProgressWindow* window) {
    const shell::DialogItem picture = window->Item(kPicture);
    const HPS space = WinGetPS(picture.Window());
    const AtExit release([space] { shell::ReleaseSpace(space); });
    const RECTL room = picture.Rect();
    RECTL ground = room;
    // The gray ground leaves a margin of 3 on each side of the control.
    WinInflateRect(&ground, -kInset, -kInset);
    WinFillRect(space, &ground, CLR_PALEGRAY);

    int16_t width = 0, height = 0;
    PDThumbGetSize(thumb, &width, &height);
    // `top` counts downward for DrawThumbAt, but the rectangles of the window system count upward,
    // so the outline converts it with room.yTop. In a room of 100 by 120, a thumbnail of 60 by 80
    // gets left 20 and top 20. The outline is then 19, 19, 81, 101, one pixel outside the picture.
    const int32_t left = (room.xRight - width) / 2, top = (room.yTop - height) / 2;
    DrawThumbAt(thumb, space, left, top);
    const RECTL outline = {left - 1, room.yTop - top - height - 1, left + width + 1, room.yTop - top + 1};
    WinDrawBorder(space, &outline, 1, 1, CLR_BLACK, DB_STANDARD);
}
