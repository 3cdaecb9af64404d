// The services of the platform for page views. The shell registers them once. Any procedure may be null.
#pragma once

#include "viewer/base/types.h"

using UIPageViewCancelProc = RTBool (*)(RTWord clientData); // returns whether to stop

struct UIPageViewServer {
    void (*updateUIExtras)(UIPageView* pageView, int16_t changes);
    void (*copyTextSelection)(UIPageView* pageView);
    RTWord (*getMachinePort)(UIPageView* pageView);
    void (*freeMachinePort)(UIPageView* pageView, RTWord port);
    UIPageViewCancelProc (*getDrawCancelProc)(UIPageView* pageView, RTWord* clientData);
};

// Sets the procedures for all page views that are created afterwards. The table is not copied, and may be
// null.
VELX_API void UIPageViewRegisterServer(const UIPageViewServer* server);

// Returns the platform's own drawing context for the view, for plug-ins. Nested calls return the same one.
// Each call needs a call of UIPageViewFreeMachinePort.
VELX_API RTWord UIPageViewGetMachinePort(UIPageView* pageView);
VELX_API void UIPageViewFreeMachinePort(UIPageView* pageView, RTWord port);

// Returns the procedure that decides whether to cancel the drawing of a page. This is the procedure of the
// page view's server or, if that has none, the one of the application. Returns null if there is neither.
VELX_API UIPageViewCancelProc UIPageViewGetDrawCancelProc(UIPageView* pageView, RTWord* clientData);
