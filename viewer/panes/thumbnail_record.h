// The data of a thumbnail pane, and the functions that its source files share.
// Internal to viewer/panes.
#pragma once

#include "viewer/panes/pane.h"
#include "viewer/panes/thumbnail_grid.h"
#include "viewer/panes/thumbnail_pane.h"

namespace viewer {

// The picture of a page in the thumbnail pane: what it is made from, its scale, and its position.
struct Thumbnail {
    enum Kind : uint8_t {
        kNoPage,
        kStored,      // the file contains a picture of the page
        kRendered,    // drawn from the page's contents
        kPlaceholder, // a gray area, because the user does not want pages to be drawn
        kUnavailable, // a gray area, because not even the page's size is known
    };

    int32_t page = -1;
    Kind kind = kNoPage;
    Fixed scale = 0;     // pixels for each point of the page
    Fixed drawScale = 0; // factor by which the stored picture or the page is scaled
    UIRect32 picture = {};
    UIRect32 label = {}; // the box with the page's number
};

} // namespace viewer

struct UIThumbView {
    UIView* view = nullptr;
    UIDoc* doc = nullptr;
    viewer::ThumbnailGrid grid;
    int32_t placeholderWidth = 0, placeholderHeight = 0; // assumed for unavailable pages, 0 until needed

    // The page that the page view shows. Its number is -1 until the next drawing of the pane has determined
    // the size and position of its picture.
    viewer::Thumbnail current;
    // The frame that marks the visible part of the current page. The frame is drawn by inverting pixels. So
    // code that paints the page's picture while the frame is shown must call InvertThumbFrame afterwards.
    UIRect32 frame = {};
    bool frameShown = false;

    int32_t nextPage = 0, lastPage = -1; // pages that the current update still has to draw
    bool drawing = false;                // while this is true, errors are not shown to the user

    viewer::Listening listeners[4] = {
        viewer::Listen<kPDDocDidChangeThumbs>(MyNotifyDidChangeThumbs, this),
        viewer::Listen<kPDDocDidChangePages>(MyNotifyDidChangePages, this),
        viewer::Listen<kUIPageViewDidChange>(MyNotifyPageViewDidChange, this),
        viewer::Listen<kPDPageContentsDidChangeEx>(ThumbViewNotifyPDPageDidChangeContentsEx, this),
    };
};

namespace viewer {

UIThumbView* ThumbPaneOf(UIView* view); // null if the view shows no document
int32_t ThumbPageAt(UIThumbView* pane, int32_t x, int32_t y);
bool ThumbCellIsInSight(UIThumbView* pane, int32_t page);
// Whether the page view is waiting for data of the file. It then has priority over the thumbnails.
bool PageViewIsWaitingForData(UIDoc* doc);

// MeasureThumbnail and DrawThumbnail raise kErrorNotThereYet if the data of `page` has not arrived yet. They
// can also raise this error while the page view is waiting for data, because the page view has priority.
Thumbnail MeasureThumbnail(UIThumbView* pane, int32_t page);
void DrawThumbnail(UIThumbView* pane, int32_t page);
void DrawThumbLabel(UIThumbView* pane, const Thumbnail& thumbnail, bool highlighted);

// Highlights the page number below the thumbnail of `page` instead of the number that was highlighted before.
// If `page` is -1, no number is highlighted any more. In either case, removes the frame around the visible
// part of the page.
void MakeThumbCurrent(UIThumbView* pane, int32_t page);

void InvertThumbFrame(UIThumbView* pane);
void EraseThumbFrame(UIThumbView* pane);
// Moves the frame to the part of the current page that is visible in the page view.
void UpdateThumbFrame(UIThumbView* pane);

RTBool ThumbPaneDoClick(UIView* view, int32_t x, int32_t y, int32_t clicks, int32_t modifiers);

} // namespace viewer
