// The view class "UIProgressView": a bar that fills from the left.
#pragma once

#include "viewer/view/view.h"

enum UIProgressTag : int32_t {
    kProgressMaximum, // 100 initially
    kProgressValue,   // setting it draws the bar at once
};

namespace viewer {
extern const UIViewHandler progressClass;
}
