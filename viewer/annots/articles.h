// Reading an article: a mode of the page view that shows one bead (a part of the article) at a time, as wide
// as the window and the preferences allow.
//
// A step forward scrolls down inside the bead and then continues with the next one. A small arrow flashes
// where the text continues. A step past either end of the article restores the view that the page view had
// before. Any other movement of the page view ends the mode.
#pragma once

#include "viewer/base/types.h"

#include <string>

using PDBead = LumObj;
using PDThread = LumObj;

inline constexpr int32_t kNoThread = -1;

VELX_API void UIPageViewStartReadingThread(UIPageView* pageView, PDThread thread);
VELX_API void UIPageViewStartReadingBead(UIPageView* pageView, PDBead bead);
// Goes forward or backward in the article that is being read. If the current bead (a part of the article)
// continues outside the window in this direction, scrolls by a screen. Otherwise, shows another bead. If
// there is nothing more to read in this direction, restores the view that was shown before the article.
//
// The Option key changes this. If `forward` is true, the beginning of the article is shown. If `forward` is
// false, the view from before the article is restored.
VELX_API void UIPageViewFollowThread(UIPageView* pageView, RTBool forward);
VELX_API void UIPageViewDoClickInBead(UIPageView* pageView, PDBead bead); // for a click of the hand tool
VELX_API void UIPageViewDoThreadGoBack(UIPageView* pageView); // restores the view from before the article
VELX_API void ExitCurrentThread(RTWord unused, UIPageView* pageView); // calls UIPageViewDoThreadGoBack

VELX_API int32_t UIPageViewGetThreadIndex(UIPageView* pageView); // kNoThread if none is being read
VELX_API PDBead UIPageViewGetActiveBead(UIPageView* pageView);   // null if no article is being read
VELX_API void UIPageViewSetActiveBead(UIPageView* pageView, PDBead bead);
// Whether there is a bead (a part of an article) at a point of the current page, in device space. Stores it
// in `bead`.
VELX_API RTBool UIPageViewIsBeadAtPoint(UIPageView* pageView, int16_t x, int16_t y, PDBead* bead);

// Sets the article that is being read. The page view calls this with kNoThread whenever it moves, to end the
// reading mode. The call is ignored while article.keepDepth is above 0, for example while
// UIPageViewFollowThread moves the view inside the article.
VELX_API void UIPageViewSetThreadIndex(UIPageView* pageView, int32_t index);
// Stores in the page view whether UIPageViewFollowThread would now leave the article, for both directions.
// The mouse cursor shows this to the reader. If the file is slow to read, the answer is always no.
VELX_API void UIPageViewCheckThreadEnds(UIPageView* pageView);

// A drawing procedure for page views. Flashes the arrow that shows where an article continues.
VELX_API void DrawIconCallback(UIPageView* pageView, const UIRect* update, RTWord clientData);

// --- Threads by their titles --------------------------------------------------------------

namespace viewer {
// Returns the title of an article, or a text with its number if it has no title.
std::string TitleOfThread(PDThread thread, int32_t index);
} // namespace viewer

// The callback of EnumThreadsByTitle. Returns false to end the enumeration.
using UIThreadTitleProc = RTBool (*)(int32_t index, const char* title, RTWord clientData, PDThread thread);
// Calls `procedure` for each article (thread) of the document, in the order of their indexes. The procedure
// gets the title of the article, or a text with its number if it has no title.
VELX_API void EnumThreadsByTitle(UIDoc* doc, UIThreadTitleProc procedure, RTWord clientData);
// Returns the index of the first article with this title, or kNoThread.
VELX_API int32_t GetThreadIndexByTitle(UIDoc* doc, const char* title);
VELX_API void StartThisThread(UIDoc* doc, const char* title);

// The client data of FindThreadIndex, a callback for EnumThreadsByTitle that looks for a title.
struct UIThreadSearch {
    const char* title;
    int32_t index = kNoThread;
};
VELX_API RTBool FindThreadIndex(int32_t index, const char* title, RTWord search, PDThread thread);
