// The record of a canvas.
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
    std::optional<UIRect32> offscreenArea; // in the view's space

    State state;
    std::vector<State> saved;
    bool colorSent = false, modeSent = false, fontSent = false; // the server has that of `state`

    viewer::Counted<DRWPort> port;
    viewer::Counted<FSTextServer> textServer;
    viewer::Counted<UITransitionPort> transitionPort;
};

namespace viewer {

// From the view's space to the pixels of the canvas.
Point16 ToDevice(const UICanvas* canvas, int32_t x, int32_t y);
UIRect ToDevice(const UICanvas* canvas, const UIRect32& rect);

// Prepares a port for a part of something larger, whose top left corner becomes the origin.
void AimPort(UICanvas* canvas, DRWPort* port, const UIRect32& whole, const UIRect32& part);

} // namespace viewer
