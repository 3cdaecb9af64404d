// The bookmark pane: a document's outline as an indented list beside the page.
//
// It is the view class "UIBookmarkView", whose creation data and value 1000 are the document. Only the
// lines in sight are read, and they are drawn from the idle loop, so that the user never has to wait for
// a long outline, or for one that has not arrived yet.
#pragma once

#include "viewer/base/types.h"

struct UIBookmarkView;

VELX_API void UIBookmarkViewRegisterClass();

// The record behind a view of the class. Destroying it leaves the view, if there still is one, empty.
VELX_API UIBookmarkView* UIBookmarkViewCreate(UIDoc* doc, UIView* view);
VELX_API void UIBookmarkViewDestroy(UIBookmarkView* pane);

VELX_API UIDoc* UIBookmarkViewGetUIDoc(UIBookmarkView* pane);
VELX_API UIView* UIBookmarkViewGetUIView(UIBookmarkView* pane);
// Outputs may be null.
VELX_API void UIBookmarkViewGetFont(UIBookmarkView* pane, const char** name, int32_t* size, int32_t* style);
VELX_API void UIBookmarkViewInvalidate(UIBookmarkView* pane);

// Changes of the outline between these two don't repaint the pane; the caller does that afterwards.
VELX_API void UIBookmarkViewBeginOperation(UIBookmarkView* pane);
VELX_API void UIBookmarkViewEndOperation(UIBookmarkView* pane);

// The listeners of a pane, which is their client data, and the cursor procedure of the class.
VELX_API void BookmarkViewNotifyBookmarkChanged(LumObj bookmark, RTAtom key, RTErrorCode error, RTWord pane);
VELX_API void BookmarkViewNotifyBookmarkChangedPosition(LumObj bookmark, RTWord pane);
VELX_API void BookmarkViewNotifyBookmarkDidDestroy(LumObj bookmark, RTErrorCode error, RTWord pane);
VELX_API RTBool BMV_DoAdjustCursor(UIView* view, int32_t x, int32_t y);
