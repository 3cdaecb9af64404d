// Decides by their device boxes which elements a run needn't draw.
// Internal to content/draw.
#pragma once

#include "content/drawing.h"

// Whether any of it can be seen.
inline bool PDDrawIsVisible(PDContentMachine* machine, const Rect16& box) {
    const PDDrawState& state = machine->State();
    Rect16 seen;
    return state.noCullDepth > 0 || Rect16Intersect(&box, &state.clipBox, &seen);
}

// The same, for elements that are left out of a run for XObjects unless they touch one.
inline bool PDDrawIsWanted(PDContentMachine* machine, const Rect16& box) {
    const bool onlyUpdates = machine->HasFlag(kRunUpdateRects) && !machine->HasFlag(kRunSkipXObjects);
    return PDDrawIsVisible(machine, box) && (!onlyUpdates || PDDrawUpdateRectsHit(machine, box));
}
