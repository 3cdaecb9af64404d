// Copies a rectangle of a page to the clipboard, as a bitmap and as a metafile. It is drawn again at the zoom
// of the page view, or at its actual size if Shift is pressed.
#include "fonts/glyphs/text_server.h"
#include "graphics/drawlib.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/metafile.h"
#include "platform/windows/drawing/offscreen.h"
#include "shell/clipboard/put.h"
#include "shell/clipboard/servers.h"
#include "shell/dialogs/spaces.h"
#include "shell/utilities.h"
#include "support/error.h"
#include "viewer/base/system.h"
#include "viewer/page/page_view.h"
#include "viewer/page/primitives.h"
#include "viewer/tools/graphics_selection.h"

#include <algorithm>
#include <memory>

namespace shell {

namespace {

// Converts a rectangle of a page from the zoom `from` to the zoom `to`. The result is never empty.
UIRect Rescaled(const UIRect& rect, Fixed from, Fixed to) {
    auto scale = [=](int16_t value) {
        return int16_t(std::clamp<int64_t>(int64_t(value) * to / from, INT16_MIN, INT16_MAX - 1));
    };
    const int16_t left = scale(rect.left), top = scale(rect.top);
    return {left, top, std::max(scale(rect.right), int16_t(left + 1)),
            std::max(scale(rect.bottom), int16_t(top + 1))};
}

void DrawPagePart(PDPage* page, HPS space, const UIRect& part, Fixed zoom) {
    const std::unique_ptr<FSTextServer, decltype(&FSTextServerDestroy)> text(FSTextServerCreateRaster(space),
                                                                             FSTextServerDestroy);
    const std::unique_ptr<DRWPort, decltype(&DRWDeletePort)> port(DRWNewBitmapPort(space, &portMemory, 0),
                                                                  DRWDeletePort);
    if (!port) Raise(kErrorOutOfMemory);
    DRWSetAntiAliasPolicy(port.get(), 1, 1);
    DRWTranslate(port.get(), IntToFixed(-part.left), IntToFixed(-part.top));

    DRWSetPortModalUpdate(port.get(), 1);
    const AtExit finish([&] { DRWSetPortModalUpdate(port.get(), 0); });
    UIPageDrawToPort(page, port.get(), text.get(), zoom, &part, nullptr, 0);
    if (DRWGetError(port.get())) Raise(kErrorNotAvailable);
}

class PagePicture {
    static constexpr auto kOnePerUnit = platform::OffscreenBitmap::Pixels::OnePerUnit;

public:
    explicit PagePicture(UIPageView* pageView) : pageView_(pageView) {}

    void Draw(const UIRect& selected, Fixed viewZoom) {
        const Fixed zoom = UISysShiftKeyIsDown() ? IntToFixed(1) : viewZoom;
        const UIRect part = Rescaled(selected, viewZoom, zoom);
        bounds_ = {0, 0, part.right - part.left, part.bottom - part.top};

        picture_ = platform::OffscreenBitmap(bounds_.xRight, bounds_.yTop, kOnePerUnit);
        if (!picture_) Raise(kErrorOutOfMemory);
        WinFillRect(picture_.Space(), &bounds_, CLR_WHITE);
        DrawPagePart(UIPageViewGetPage(pageView_), picture_.Space(), part, zoom);
    }

    void Copy() {
        if (!picture_) return;
        HMF metafile = UILBitmapToMetafile(picture_.Bitmap(), &bounds_, &bounds_);
        if (!metafile) Raise(kErrorOutOfMemory);
        const AtExit deleteUnlessPut([&] {
            if (metafile) GpiDeleteMetaFile(metafile);
        });
        ClipboardCopy copy;
        copy.PutHandle(CF_BITMAP, picture_.Detach());
        copy.PutHandle(CF_METAFILE, metafile);
        metafile = 0;
    }

private:
    UIPageView* const pageView_;
    platform::OffscreenBitmap picture_;
    RECTL bounds_ = {};
};

constexpr UIGrafSelectBitMapServer kServer = {
    .makeBitmap = [](UIPageView* pageView, const UIRect*,
                     RTBool) { return WordOf(new PagePicture(pageView)); },
    .draw = [](RTWord picture, const UIRect* rect,
               Fixed zoom) { AddressOf<PagePicture>(picture)->Draw(*rect, zoom); },
    .copy = [](RTWord picture) { AddressOf<PagePicture>(picture)->Copy(); },
    .destroy = [](RTWord picture) { delete AddressOf<PagePicture>(picture); },
};

} // namespace

void RegisterGraphicsCopyServer() { UIGrafSelectRegisterBitMapServer(&kServer); }

} // namespace shell
