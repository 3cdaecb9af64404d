// Bookmarks: the items of a document's outline, an indented list whose items open and close.
//
// A bookmark is represented by the dictionary of its outline item, or by the root; null means no bookmark.
// The visible list begins with the root, and has only the children of open items.
#pragma once

#include "docmodel/navigation/actions.h"

using PDBookmark = LumObj;

inline constexpr RTErrorCode kErrorTooManyBookmarks = 0x40030018; // 32000 or more would be visible
inline constexpr RTErrorCode kErrorBadBookmark = 0x20030037;

// Returns the root of the document's outline. Creates it if necessary, without marking the document as
// changed.
VELX_API PDBookmark PDDocGetBookmarkRoot(PDDoc* doc);
// Does the same as PDDocGetBookmarkRoot, but counts the visible bookmarks only for about `milliseconds`. If
// `isDone` is false afterwards, call this function again: some counts may still be wrong. While the file is
// still arriving, this function neither waits for data nor creates a root.
VELX_API PDBookmark PDDocCountBookmarks(PDDoc* doc, uint32_t milliseconds, RTBool* isDone);
// Requests the data of the bookmarks if the document is loaded page by page (PDDocUseQuorvane).
VELX_API void PDDocReadAheadBookmarks(PDDoc* doc);

VELX_API RTBool PDBookmarkIsValid(PDBookmark bookmark);
VELX_API RTBool PDBookmarkEqual(PDBookmark a, PDBookmark b);
VELX_API LumObj PDBookmarkGetLumObj(PDBookmark bookmark);
VELX_API PDBookmark PDBookmarkFromLumObj(LumObj obj); // raises kErrorBadBookmark for null

VELX_API PDBookmark PDBookmarkGetParent(PDBookmark bookmark);
VELX_API PDBookmark PDBookmarkGetFirstChild(PDBookmark bookmark);
VELX_API PDBookmark PDBookmarkGetLastChild(PDBookmark bookmark);
VELX_API PDBookmark PDBookmarkGetNext(PDBookmark bookmark);
VELX_API PDBookmark PDBookmarkGetPrev(PDBookmark bookmark);
VELX_API RTBool PDBookmarkHasChildren(PDBookmark bookmark);
VELX_API int32_t PDBookmarkGetIndent(PDBookmark bookmark); // 0 for the root and the top level

VELX_API int32_t PDBookmarkGetTitle(PDBookmark bookmark, char* buffer, int32_t size);
VELX_API PDAction PDBookmarkGetAction(PDBookmark bookmark);

// --- Open and closed ------------------------------------------------------------------

VELX_API int32_t PDBookmarkGetCount(PDBookmark bookmark); // the number of visible items below it
VELX_API RTBool PDBookmarkIsOpen(PDBookmark bookmark);
VELX_API void PDBookmarkSetOpen(PDBookmark bookmark, RTBool open); // does not mark the document as changed

// --- In the visible list ----------------------------------------------------------------

// Returns the item `n` places after `bookmark` in the visible list. If `n` is negative, counts backwards.
// Returns null if there is no such item.
VELX_API PDBookmark PDBookmarkGetItemRelative(PDBookmark bookmark, int32_t n);
VELX_API PDBookmark PDBookmarkGetNextInSeq(PDBookmark bookmark);
VELX_API PDBookmark PDBookmarkGetPrevInSeq(PDBookmark bookmark);
VELX_API PDBookmark PDBookmarkGetItemPriv(PDDoc* doc, int32_t index); // 0: the first item below the root

// Returns the first item with this title, or null. Searches `bookmark` and `maxDepth` levels below it (-1:
// all levels), even below closed items.
VELX_API PDBookmark PDBookmarkGetByTitle(PDBookmark bookmark, const char* title, int32_t length,
                                         int32_t maxDepth);
