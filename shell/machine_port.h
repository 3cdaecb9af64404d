// What UIPageViewGetMachinePort gives a plug-in.
#pragma once

#include "platform/windows/types.h"
#include "viewer/base/types.h"

struct UILMachinePort {
    HWND window;
    HPS space;
    UICanvas* canvas;
    UIRect aperture;
};
