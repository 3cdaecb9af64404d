// The record that a plug-in gets from UIPageViewGetMachinePort, to draw on a page view with the platform's
// functions.
#pragma once

#include "platform/windows/types.h"
#include "viewer/base/types.h"

struct UILMachinePort {
    HWND window;
    HPS space;
    UICanvas* canvas;
    UIRect aperture;
};
