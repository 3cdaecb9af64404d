// A rectangle of a page as a document's selection, of type "Bitmap". It is copied as a picture.
#pragma once

#include "viewer/base/types.h"

struct UIGrafSelect;

// Creates the data of a selection. `rect` is in the user space of the current page. Returns null if `rect` is
// null or empty.
VELX_API UIGrafSelect* UIGrafSelectCreate(UIPageView* pageView, const FixedRect* rect);
VELX_API void UIGrafSelectDestroy(UIGrafSelect* selection);
VELX_API void UIGrafSelectGetBoundingRect(UIGrafSelect* selection, FixedRect* rect);

// The procedures with which the shell copies the selected rectangle as a bitmap, in the order of their calls.
// Meanwhile, the page of the selection is the current page. `rect` is in device space. All procedures except
// makeBitmap may be null.
struct UIGrafSelectBitMapServer {
    RTWord (*makeBitmap)(UIPageView* pageView, const UIRect* rect, RTBool reserved) = nullptr;
    void (*draw)(RTWord bitmap, const UIRect* rect, Fixed zoom) = nullptr;
    void (*copy)(RTWord bitmap) = nullptr; // to the clipboard
    void (*destroy)(RTWord bitmap) = nullptr;
};
// Registers the procedures that copy the selected rectangle as a bitmap. Only the pointer is kept, so
// `server` must remain valid.
VELX_API void UIGrafSelectRegisterBitMapServer(const UIGrafSelectBitMapServer* server);
