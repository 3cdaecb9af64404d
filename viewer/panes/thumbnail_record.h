// The record of a thumbnail pane, and the functions that its source files share: thumbnail.cpp measures
// and draws one page, thumbnail_frame.cpp has the frame and the pointer, thumbnail_pane.cpp the view
// class.
// Internal to viewer/panes.
#pragma once

#include "viewer/panes/pane.h"
#include "viewer/panes/thumbnail_grid.h"
#include "viewer/panes/thumbnail_pane.h"

namespace viewer {

// Where a page's picture comes from, and where it goes.
struct Thumbnail {
    enum Kind : uint8_t {
        kNoPage,
        kStored,      // in the file
        kRendered,    // drawn from the page's contents
        kPlaceholder, // the user wants none drawn
        kUnavailable, // not even its size is known
    };

    int32_t page = -1;
    Kind kind = kNoPage;
    Fixed scale = 0;     // pixels for each point of the page
    Fixed drawScale = 0; // and for each unit of what is drawn
    UIRect32 picture = {};
    UIRect32 label = {}; // the box with the page's number
};

} // namespace viewer

struct UIThumbView {
    UIView* view = nullptr;
    UIDoc* doc = nullptr;
    viewer::ThumbnailGrid grid;
    int32_t placeholderWidth = 0, placeholderHeight = 0; // for unavailable pages; 0 until it is needed

    // The page that the page view shows; -1 until the next step of drawing has measured it.
    viewer::Thumbnail current;
    // The part of it that is in the page view. While it is shown, code that paints that picture must
    // invert the frame again.
    UIRect32 frame = {};
    bool frameShown = false;

    int32_t nextPage = 0, lastPage = -1; // what the update under way has yet to draw
    bool drawing = false;                // errors are not shown to the user meanwhile

    viewer::Listening listeners[4] = {
        viewer::Listen<kPDDocDidChangeThumbs>(MyNotifyDidChangeThumbs, this),
        viewer::Listen<kPDDocDidChangePages>(MyNotifyDidChangePages, this),
        viewer::Listen<kUIPageViewDidChange>(MyNotifyPageViewDidChange, this),
        viewer::Listen<kPDPageContentsDidChangeEx>(ThumbViewNotifyPDPageDidChangeContentsEx, this),
    };
};

namespace viewer {

UIThumbView* ThumbPaneOf(UIView* view); // null when it shows no document
int32_t ThumbPageAt(UIThumbView* pane, int32_t x, int32_t y);
bool ThumbCellIsInSight(UIThumbView* pane, int32_t page);
bool PageViewIsWaitingForData(UIDoc* doc); // it then goes first

// These two raise kErrorNotThereYet for a page that has to wait.
Thumbnail MeasureThumbnail(UIThumbView* pane, int32_t page);
void DrawThumbnail(UIThumbView* pane, int32_t page);
void DrawThumbLabel(UIThumbView* pane, const Thumbnail& thumbnail, bool highlighted);

// Moves the highlight to this page; -1 only takes it away. Either way the frame is gone.
void MakeThumbCurrent(UIThumbView* pane, int32_t page);

void InvertThumbFrame(UIThumbView* pane);
void EraseThumbFrame(UIThumbView* pane);
void UpdateThumbFrame(UIThumbView* pane); // shows it where the page view is

RTBool ThumbPaneDoClick(UIView* view, int32_t x, int32_t y, int32_t clicks, int32_t modifiers);

} // namespace viewer
