// Drawing shapes on the canvas of a page view, in one color and mode. Coordinates are in the device space of
// the current page.
// Internal to viewer.
#pragma once

#include "viewer/page/internals.h"
#include "viewer/view/canvas.h"

namespace viewer {

// A pen that draws shapes on a page view. It draws nothing if the page view has no canvas.
class Pen {
public:
    using PolygonProc = void (*)(UICanvas* canvas, const int32_t* xs, const int32_t* ys, int32_t count);

    Pen(UIPageView* pageView, const PDColorSpec& color, UICanvasMode mode = kCanvasPaint)
        : canvas_(pageView->view), page_(PageOffset(pageView)) {
        if (canvas_) UICanvasSetMode(canvas_, mode);
        SetColor(color);
    }
    ~Pen() {
        if (canvas_) UICanvasSetMode(canvas_, kCanvasPaint);
    }

    UICanvas* Canvas() const { return canvas_; }

    void SetColor(const PDColorSpec& color) const {
        if (canvas_) UICanvasSetColor(canvas_, &color);
    }
    void Fill(const UIRect32& rect) const {
        const UIRect32 place = Moved(rect, page_.x, page_.y);
        if (canvas_) UICanvasFillRect(canvas_, &place);
    }
    void Frame(const UIRect32& rect) const {
        const UIRect32 place = Moved(rect, page_.x, page_.y);
        if (canvas_) UICanvasFrameRect(canvas_, &place);
    }
    void Lines(std::initializer_list<Offset> points) const {
        for (const Offset* to = points.begin() + 1; canvas_ && to < points.end(); to++)
            UICanvasDrawLine(canvas_, to[-1].x + page_.x, to[-1].y + page_.y, to->x + page_.x,
                             to->y + page_.y);
    }
    void Polygon(const std::vector<Offset>& corners, PolygonProc draw) const {
        std::vector<int32_t> xs, ys;
        for (const Offset& corner : corners)
            xs.push_back(corner.x + page_.x), ys.push_back(corner.y + page_.y);
        if (canvas_ && !corners.empty()) draw(canvas_, xs.data(), ys.data(), int32_t(corners.size()));
    }
    void Text(const char* text, int32_t length, int32_t x, int32_t y) const {
        if (canvas_) UICanvasDrawText(canvas_, text, length, x + page_.x, y + page_.y);
    }

private:
    ViewCanvas canvas_;
    Offset page_;
};

} // namespace viewer
