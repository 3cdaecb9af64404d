// The bookmark pane: a document's outline as an indented list beside the page.
//
// The pane is a view of the class "UIBookmarkView". Its creation data is the document, which can also be set
// later with UIViewSetValue and the tag 1000. The document appears without delay, even if its outline is long
// or has not arrived yet.
#pragma once

#include "viewer/base/types.h"

struct UIBookmarkView;

VELX_API void UIBookmarkViewRegisterClass();

// UIBookmarkViewCreate shows the bookmarks of `doc` in `view`. UIBookmarkViewDestroy removes them from the
// view, which remains and is then empty.
VELX_API UIBookmarkView* UIBookmarkViewCreate(UIDoc* doc, UIView* view);
VELX_API void UIBookmarkViewDestroy(UIBookmarkView* pane);

VELX_API UIDoc* UIBookmarkViewGetUIDoc(UIBookmarkView* pane);
VELX_API UIView* UIBookmarkViewGetUIView(UIBookmarkView* pane);
// Returns the font of the bookmark pane. `name`, `size` and `style` may be null.
VELX_API void UIBookmarkViewGetFont(UIBookmarkView* pane, const char** name, int32_t* size, int32_t* style);
VELX_API void UIBookmarkViewInvalidate(UIBookmarkView* pane);

// If the outline changes between these calls, the pane is not updated. The caller must update the pane
// afterwards, for example with UIBookmarkViewInvalidate.
VELX_API void UIBookmarkViewBeginOperation(UIBookmarkView* pane);
VELX_API void UIBookmarkViewEndOperation(UIBookmarkView* pane);

// The BookmarkViewNotify functions are called when an outline changes. Their client data is the pane.
// BMV_DoAdjustCursor sets the mouse cursor for the point (x, y) of the pane.
VELX_API void BookmarkViewNotifyBookmarkChanged(LumObj bookmark, RTAtom key, RTErrorCode error, RTWord pane);
VELX_API void BookmarkViewNotifyBookmarkChangedPosition(LumObj bookmark, RTWord pane);
VELX_API void BookmarkViewNotifyBookmarkDidDestroy(LumObj bookmark, RTErrorCode error, RTWord pane);
VELX_API RTBool BMV_DoAdjustCursor(UIView* view, int32_t x, int32_t y);
