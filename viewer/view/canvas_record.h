// The data of a canvas, for the source files that implement canvases.
#pragma once

#include "docmodel/navigation/annotations.h"
#include "viewer/view/canvas.h"
#include "viewer/view/counted.h"

#include <optional>
#include <string>
#include <vector>

struct UICanvas {
    struct Font {
        std::string name;
        int32_t size, style;
        friend bool operator==(const Font&, const Font&) = default;
    };
    struct State {
        PDColorSpec color{};
        uint8_t mode = kCanvasPaint;
        std::optional<Font> font;
    };

    const UICanvasServer* server = nullptr;
    RTWord serverData = 0;
    void (*UICanvasServer::*destroySlot)(UICanvas*) = nullptr;
    UIView* view = nullptr;
    bool clipChildren = true;
    std::optional<UIRect32> offscreenArea; // only for an off-screen bitmap, in the view's space

    State state;
    std::vector<State> saved;
    // Whether the canvas server has received the color, mode and font in `state`.
    bool colorSent = false, modeSent = false, fontSent = false;

    viewer::Counted<DRWPort> port;
    viewer::Counted<FSTextServer> textServer;
    viewer::Counted<UITransitionPort> transitionPort;
};

namespace viewer {

// These functions convert coordinates from the view's space to pixels of the canvas.
Point16 ToDevice(const UICanvas* canvas, int32_t x, int32_t y);
UIRect ToDevice(const UICanvas* canvas, const UIRect32& rect);

// Prepares `port` for drawing a part of a larger picture: clips its output to `part`, and moves its origin to
// the top left corner of `whole`.
void AimPort(UICanvas* canvas, DRWPort* port, const UIRect32& whole, const UIRect32& part);

} // namespace viewer
