// The data of a view. View classes need it only to take a Hold (viewer/base/scopes.h), or to store the state
// of a page that is being drawn.
#pragma once

#include "viewer/base/scopes.h"
#include "viewer/view/counted.h"
#include "viewer/view/region.h"
#include "viewer/view/view.h"

#include <list>
#include <string>
#include <vector>

namespace viewer {

struct ScrollAxis {
    int32_t start = 0, end = 0; // of the scroll area
    int32_t origin = 0;
    int32_t page = 0, line = 0;
    UIView* bar = nullptr;
    bool needed = false; // the scroll area is longer than the view
    int shift = 0;       // how often the bar's range was halved to fit 16 bits
    int32_t maximum = 0; // the highest position of the scroll bar
};

struct PageDrawing; // the state of an unfinished page drawing, which the view keeps until it continues

} // namespace viewer

// The data of a view. If a Hold (viewer/base/scopes.h) keeps the record after UIViewDestroy, the view has no
// class, parent, children or server data.
struct UIView : viewer::Holdable {
    std::string typeName;
    const UIViewServer* server = nullptr;
    RTWord serverData = 0;
    bool fromPlatform = false;
    const UIViewHandler* viewClass = nullptr;
    RTWord classData = 0;

    UIView* parent = nullptr;
    std::vector<UIView*> children; // oldest first
    UIWindow* window = nullptr;    // the window whose main view this is
    std::list<UIView*>::iterator placeAmongAll;

    UIRect32 parentRect{};
    bool visible = true;
    bool dragAndDrop = false;
    bool inSizeChange = false;
    bool forcedResize = false;

    UICanvas* borrowedCanvas = nullptr;
    viewer::Counted<UICanvas> canvas, noClipCanvas;
    viewer::Counted<DRWPort> port;
    viewer::Counted<FSTextServer> textServer;

    viewer::ScrollAxis h, v;
    int32_t suspendCount = 0;
    bool autoScroll = false;
    int32_t autoScrollMargin = 0;
    bool updatingScrollBars = false;
    bool isScrollBar = false; // this view has been attached to another one as its scroll bar

    bool drawing = false;       // the class's DoDraw is running
    bool redrawPending = false; // a paint was requested while DoDraw was running
    bool idleDraw = false;
    UIDrawPass updatePass = kDrawAll;
    int32_t priority = 0;
    viewer::RegionPtr updateRegion; // what is still to be drawn; null when the view is valid
    viewer::RegionPtr validRegion;  // what the running DoDraw has reported as finished

    viewer::PageDrawing* pageDrawing = nullptr;
    void (*releasePageDrawing)(UIView* view) = nullptr; // set together with `pageDrawing`
};
