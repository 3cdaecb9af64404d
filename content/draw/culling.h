// Decides which elements a run does not need to draw, from the boxes of the elements in device space.
// Internal to content/draw.
#pragma once

#include "content/drawing.h"

// Returns whether any part of `box` can be seen. In forms and glyphs, every box counts as visible.
inline bool PDDrawIsVisible(PDContentMachine* machine, const Rect16& box) {
    const PDDrawState& state = machine->State();
    Rect16 seen;
    return state.noCullDepth > 0 || Rect16Intersect(&box, &state.clipBox, &seen);
}

// Returns whether an element with this box has to be drawn. In a run that updates XObjects, that is so only
// if it touches one of them.
inline bool PDDrawIsWanted(PDContentMachine* machine, const Rect16& box) {
    const bool onlyUpdates = machine->HasFlag(kRunUpdateRects) && !machine->HasFlag(kRunSkipXObjects);
    return PDDrawIsVisible(machine, box) && (!onlyUpdates || PDDrawUpdateRectsHit(machine, box));
}
