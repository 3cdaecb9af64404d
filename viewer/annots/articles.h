// Reading an article: a mode of the page view that shows one bead of a thread at a time, as wide as the
// window allows.
//
// A step forward scrolls down inside the bead and then continues with the next one; a small arrow flashes
// where the text continues. A step past either end restores the view from before. Any other movement of the
// page view ends the mode.
#pragma once

#include "viewer/base/types.h"

#include <string>

using PDBead = LumObj;
using PDThread = LumObj;

inline constexpr int32_t kNoThread = -1;

VELX_API void UIPageViewStartReadingThread(UIPageView* pageView, PDThread thread);
VELX_API void UIPageViewStartReadingBead(UIPageView* pageView, PDBead bead);
VELX_API void UIPageViewFollowThread(UIPageView* pageView, RTBool forward); // one step
VELX_API void UIPageViewDoClickInBead(UIPageView* pageView, PDBead bead);   // of the hand tool
VELX_API void UIPageViewDoThreadGoBack(UIPageView* pageView);               // to the view from before
VELX_API void ExitCurrentThread(RTWord unused, UIPageView* pageView);       // the same

VELX_API int32_t UIPageViewGetThreadIndex(UIPageView* pageView); // kNoThread while none is read
VELX_API PDBead UIPageViewGetActiveBead(UIPageView* pageView);   // null then
VELX_API void UIPageViewSetActiveBead(UIPageView* pageView, PDBead bead);
// Of the current page, at a point in device space.
VELX_API RTBool UIPageViewIsBeadAtPoint(UIPageView* pageView, int16_t x, int16_t y, PDBead* bead);

// The page view calls this with kNoThread whenever it moves. It is ignored while a step moves the view.
VELX_API void UIPageViewSetThreadIndex(UIPageView* pageView, int32_t index);
// Records in the page view whether a step forward or backward would leave the thread.
VELX_API void UIPageViewCheckThreadEnds(UIPageView* pageView);

// The drawing procedure of page views that flashes the arrow.
VELX_API void DrawIconCallback(UIPageView* pageView, const UIRect* update, RTWord clientData);

// --- Threads by their titles --------------------------------------------------------------

namespace viewer {
std::string TitleOfThread(PDThread thread, int32_t index); // one without a title gets a number
} // namespace viewer

// In the document's order, until the procedure returns false.
using UIThreadTitleProc = RTBool (*)(int32_t index, const char* title, RTWord clientData, PDThread thread);
VELX_API void EnumThreadsByTitle(UIDoc* doc, UIThreadTitleProc procedure, RTWord clientData);
VELX_API int32_t GetThreadIndexByTitle(UIDoc* doc, const char* title); // the first, or kNoThread
VELX_API void StartThisThread(UIDoc* doc, const char* title);

// A UIThreadTitleProc that looks for a title; its client data is a UIThreadSearch.
struct UIThreadSearch {
    const char* title;
    int32_t index = kNoThread;
};
VELX_API RTBool FindThreadIndex(int32_t index, const char* title, RTWord search, PDThread thread);
