// Text on a canvas, as single lines or broken to fit a rectangle.
#include "viewer/view/canvas_record.h"

#include "docmodel/text/host_encoding.h"
#include "platform/control/files/shown_names.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"

#include <string_view>

using namespace viewer;

namespace {

struct Extent {
    int32_t width, height;
};

Extent Measure(UICanvas* canvas, std::string_view text) {
    Extent extent;
    UICanvasGetTextExtent(canvas, text.data(), int32_t(text.size()), &extent.width, &extent.height);
    return extent;
}

struct Line {
    size_t length; // of the part of the line that is drawn
    size_t next;   // where the following line begins
};

// Returns the first line of `text`, broken so that it fits `width`. `text` must not be empty. The line has at
// least one character, even if that is too wide, so that the caller reaches the end of the text.
Line FirstLine(UICanvas* canvas, std::string_view text, int32_t width) {
    std::optional<Line> atLastBreak;
    for (size_t at = 0, end; at < text.size(); at = end) {
        const bool doubleByte =
            at + 1 < text.size() && PDIsHostFirstByte(reinterpret_cast<const uint8_t*>(&text[at]));
        // A character that the code page lacks is written as an alias of several bytes, which must stay
        // together.
        const size_t alias = platform::AliasLength(text.substr(at));
        end = at + (alias ? alias : doubleByte ? 2 : 1);
        if (text[at] == '\r' || text[at] == '\n') return {at, text.substr(at, 2) == "\r\n" ? at + 2 : end};
        if (text[at] == ' ') {
            atLastBreak = {at, end};
            continue;
        }
        if (at > 0 && Measure(canvas, text.substr(0, end)).width > width)
            return atLastBreak.value_or(Line{at, at});
        if (doubleByte) atLastBreak = {end, end};
    }
    return {text.size(), text.size()};
}

int32_t LayOut(UICanvas* canvas, const char* bytes, int32_t length, const UIRect32& rect, bool draw) {
    if (!canvas->state.font) return 0;
    std::string_view text(bytes, bytes && length > 0 ? length : 0);
    int32_t y = rect.top;
    while (!text.empty() && y < rect.bottom) {
        const Line line = FirstLine(canvas, text, Width(rect));
        const int32_t height = Measure(canvas, line.length ? text.substr(0, line.length) : " ").height;
        if (line.length && int64_t(y) + height > rect.bottom) break;
        if (line.length && draw) UICanvasDrawText(canvas, text.data(), int32_t(line.length), rect.left, y);
        text.remove_prefix(line.next);
        y += height;
    }
    return y;
}

} // namespace

void UICanvasDrawText(UICanvas* canvas, const char* text, int32_t length, int32_t x, int32_t y) {
    if (!canvas->state.font) return;
    const Point16 corner = ToDevice(canvas, x, y);
    CallSlot(canvas->server, &UICanvasServer::drawText, canvas, text, length, corner.h, corner.v);
}

void UICanvasGetTextExtent(UICanvas* canvas, const char* text, int32_t length, int32_t* width,
                           int32_t* height) {
    Point16 extent{};
    if (canvas->state.font)
        CallSlot(canvas->server, &UICanvasServer::getTextExtent, canvas, text, length, &extent.h, &extent.v);
    if (width) *width = extent.h;
    if (height) *height = extent.v;
}

void UICanvasGetFontMetrics(UICanvas* canvas, int32_t* lineSpacing, int32_t* height, int32_t* ascent) {
    if (HasSlot(canvas->server, &UICanvasServer::getFontMetrics))
        return canvas->server->getFontMetrics(canvas, lineSpacing, height, ascent);
    const int32_t size = canvas->state.font ? canvas->state.font->size : 0;
    if (lineSpacing) *lineSpacing = size * 155 / 100;
    if (height) *height = size * 122 / 100;
    if (ascent) *ascent = size;
}

int32_t UICanvasDrawTextInRect(UICanvas* canvas, const char* text, int32_t length, const UIRect32* rect) {
    return LayOut(canvas, text, length, *rect, true);
}

int32_t UICanvasGetHeightOfTextInRect(UICanvas* canvas, const char* text, int32_t length,
                                      const UIRect32* rect) {
    return LayOut(canvas, text, length, {rect->left, rect->top, rect->right, INT32_MAX}, false);
}
