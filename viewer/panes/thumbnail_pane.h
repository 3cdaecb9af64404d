// The thumbnail pane: small pictures of a document's pages in a grid beside the page.
//
// The pane is a view of the class "UIThumbView". Its creation data is the document, which can also be set
// later with UIViewSetValue and the tag 1000. On the picture of the current page, a frame marks the part that
// is visible in the page view. Dragging the frame scrolls the page view. Dragging the frame's lower right
// corner, or drawing a new frame, zooms the page view.
#pragma once

#include "viewer/base/types.h"

struct UIThumbView;

VELX_API void UIThumbViewRegisterClass();

// Deletes the data of a thumbnail pane. If the view still exists, it is then empty.
VELX_API void UIThumbViewDestroyData(UIThumbView* pane);

VELX_API UIDoc* UIThumbViewGetUIDoc(UIThumbView* pane);
VELX_API UIView* UIThumbViewGetUIView(UIThumbView* pane);
VELX_API void UIThumbViewInvalidateAll(UIThumbView* pane);

// Sets the scale of the pages in all thumbnail panes, in pixels for each point. The scale is limited to the
// range from 0.025 to 1.
VELX_API void UIThumbViewSetScale(Fixed scale);

// The Notify functions are called when a document or a page view changes. Their client data is the pane.
// TV_DoAdjustCursor sets the mouse cursor for the point (x, y) of the pane.
VELX_API void MyNotifyDidChangeThumbs(PDDoc* doc, RTWord pane);
VELX_API void MyNotifyDidChangePages(PDDoc* doc, int16_t change, int32_t first, int32_t last,
                                     RTErrorCode error, RTWord pane);
VELX_API void MyNotifyPageViewDidChange(UIPageView* pageView, int16_t change, RTWord pane);
VELX_API void ThumbViewNotifyPDPageDidChangeContentsEx(PDPage* page, int16_t redraw, RTWord pane);
VELX_API RTBool TV_DoAdjustCursor(UIView* view, int32_t x, int32_t y);

// Returns true if the drawing of a thumbnail must stop, because the user has canceled it or it takes too
// long.
VELX_API RTBool DrawThumbCancelProc(RTWord clientData);
