// Functions that other folders declare and don't have yet. Each gives way to the real one as soon
// as there is one; then its line here can go.
#include "fonts/font_services.h"
#include "objects/linearized.h"

#define WEAK __attribute__((weak))

// No file counts as linearized: it is read like any other.
WEAK RTBool PDLinearOpen(PDLinearState**, RTFile*, int32_t, int32_t*, int32_t*) { return false; }
WEAK void PDLinearDispose(PDLinearState*) {}
WEAK void PDLinearSetLumDoc(PDLinearState*, LumDoc*) {}
WEAK RTBool PDLinearIsUsable(PDLinearState*) { return false; }
WEAK int32_t PDLinearGetNumPages(PDLinearState*) { return -1; }
WEAK RTBool PDLinearReadAheadPages(PDLinearState*, int32_t, int32_t) { return false; }
WEAK void PDLinearReadAheadThreads(PDLinearState*) {}
WEAK RTBool PDLinearReadAheadDoc(PDLinearState*, int32_t) { return false; }
WEAK int32_t PDLinearPageNumFromObj(PDLinearState*, LumObj) { return -1; }
WEAK LumObj PDLinearGetPageObj(PDLinearState*, int32_t, LumDoc*) { return {}; }

// The caches of fonts are made when text is drawn.
WEAK void FSInitialize() {}
WEAK void FSShutdown() {}
