// The thumbnail pane: small pictures of a document's pages in a grid beside the page.
//
// It is the view class "UIThumbView", whose creation data and value 1000 are the document. A frame on the
// current page's picture shows the part that is in the page view. Dragging the frame scrolls that, and
// dragging its corner or a new rectangle zooms it.
#pragma once

#include "viewer/base/types.h"

struct UIThumbView;

VELX_API void UIThumbViewRegisterClass();

// Destroys the record behind a view of the class, and leaves the view, if there still is one, empty.
VELX_API void UIThumbViewDestroyData(UIThumbView* pane);

VELX_API UIDoc* UIThumbViewGetUIDoc(UIThumbView* pane);
VELX_API UIView* UIThumbViewGetUIView(UIThumbView* pane);
VELX_API void UIThumbViewInvalidateAll(UIThumbView* pane);

// Pixels for each point of a page, in all panes; held between 0.025 and 1.
VELX_API void UIThumbViewSetScale(Fixed scale);

// The listeners of a pane, which is their client data, and the cursor procedure of the class.
VELX_API void MyNotifyDidChangeThumbs(PDDoc* doc, RTWord pane);
VELX_API void MyNotifyDidChangePages(PDDoc* doc, int16_t change, int32_t first, int32_t last,
                                     RTErrorCode error, RTWord pane);
VELX_API void MyNotifyPageViewDidChange(UIPageView* pageView, int16_t change, RTWord pane);
VELX_API void ThumbViewNotifyPDPageDidChangeContentsEx(PDPage* page, int16_t redraw, RTWord pane);
VELX_API RTBool TV_DoAdjustCursor(UIView* view, int32_t x, int32_t y);

// Whether to give up drawing a page as a thumbnail: the user has canceled, or it takes too long.
VELX_API RTBool DrawThumbCancelProc(RTWord clientData);
