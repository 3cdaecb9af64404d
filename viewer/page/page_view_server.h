// The platform services for a page view. The shell registers them once; any slot may be null.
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

// Kept by pointer, for the page views that are made from now on. May be null.
VELX_API void UIPageViewRegisterServer(const UIPageViewServer* server);

// The platform's own means of drawing on the view, for plug-ins. Nested users share one port.
VELX_API RTWord UIPageViewGetMachinePort(UIPageView* pageView);
VELX_API void UIPageViewFreeMachinePort(UIPageView* pageView, RTWord port);

// The server's, else the application's. May be null.
VELX_API UIPageViewCancelProc UIPageViewGetDrawCancelProc(UIPageView* pageView, RTWord* clientData);
