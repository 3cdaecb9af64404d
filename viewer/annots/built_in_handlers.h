// What the built-in annotation handlers have in common.
// Internal to viewer/annots.
#pragma once

#include "docmodel/navigation/annotations.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/page/primitives.h"

namespace viewer {

// Registers a copy of `handler`. At shutdown, the viewer calls handler.NotifyDestroy, which must free the
// copy. DefaultAnnotHandlerNotifyDestroy can be used for this.
void RegisterBuiltInHandler(const UIAnnotHandler& handler);

bool IsInvisible(PDAnnot annot);
bool IsSelected(UIPageView* pageView, PDAnnot annot);

inline constexpr PDColorSpec kBlackInk = {1, {0, 0, 0}};
inline constexpr PDColorSpec kWhiteInk = {1, {kFixedOne, kFixedOne, kFixedOne}};

// Changes the drawing color of a page view until the end of the scope.
class PageInk {
public:
    PageInk(UIPageView* pageView, const PDColorSpec& color) : view_(pageView) {
        UIPageViewGetColor(pageView, &before_);
        Set(color);
    }
    ~PageInk() { Set(before_); }
    PageInk(const PageInk&) = delete;
    PageInk& operator=(const PageInk&) = delete;

    void Set(const PDColorSpec& color) { UIPageViewSetColor(view_, &color); }

private:
    UIPageView* view_;
    PDColorSpec before_;
};

} // namespace viewer
