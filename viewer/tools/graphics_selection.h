// A rectangle of a page as a document's selection, of type "Bitmap". It is copied as a picture.
#pragma once

#include "viewer/base/types.h"

struct UIGrafSelect;

// On the current page, in its user space. Null for a null or empty rectangle.
VELX_API UIGrafSelect* UIGrafSelectCreate(UIPageView* pageView, const FixedRect* rect);
VELX_API void UIGrafSelectDestroy(UIGrafSelect* selection);
VELX_API void UIGrafSelectGetBoundingRect(UIGrafSelect* selection, FixedRect* rect);

// Called in this order, with the selection's page current and its rectangle in device space. All but
// makeBitmap may be null.
struct UIGrafSelectBitMapServer {
    RTWord (*makeBitmap)(UIPageView* pageView, const UIRect* rect, RTBool reserved) = nullptr;
    void (*draw)(RTWord bitmap, const UIRect* rect, Fixed zoom) = nullptr;
    void (*copy)(RTWord bitmap) = nullptr; // to the clipboard
    void (*destroy)(RTWord bitmap) = nullptr;
};
VELX_API void UIGrafSelectRegisterBitMapServer(const UIGrafSelectBitMapServer* server); // kept by pointer
