// Decides which elements need not be drawn, from their boxes in device space.
// Internal to content/draw.
#pragma once

#include "content/drawing.h"

// Returns whether any part of `box` can be seen. Always returns true in forms and glyphs.
inline bool PDDrawIsVisible(PDContentMachine* machine, const Rect16& box) {
    const PDDrawState& state = machine->State();
    Rect16 seen;
    return state.noCullDepth > 0 || Rect16Intersect(&box, &state.clipBox, &seen);
}

// Returns whether an element with this box has to be drawn.
inline bool PDDrawIsWanted(PDContentMachine* machine, const Rect16& box) {
    return PDDrawIsVisible(machine, box) && PDDrawIsUpdated(machine, box);
}
