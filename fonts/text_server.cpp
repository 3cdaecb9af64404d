/*
 * Tells what kind of device text is drawn on, by asking a callback of the client about the
 * server's presentation space.
 */
#include "fonts/text_server.h"

#include "support/memory.h"

struct FSTextServer : RTAllocated {
    RTWord presentationSpace;
};

static FSBackendClient client = {};

FSTextServer* FSTextServerCreateRaster(RTWord presentationSpace) {
    return new FSTextServer{{}, presentationSpace};
}
FSTextServer* FSTextServerCreateBitmap() { return FSTextServerCreateRaster(0); }
void FSTextServerReset(FSTextServer*) {} // nothing is kept from run to run
void FSTextServerDestroy(FSTextServer* server) { delete server; }

// The procedures are copied, so `procs` need not outlive the call. Null keeps the earlier ones.
RTBool FSSetBackendClientProcs(const FSBackendClient* procs) {
    if (procs) client = *procs;
    return true;
}

int32_t FSTextServerDeviceKind(FSTextServer* server) {
    constexpr int32_t kBitmap = 1;
    // A server for bitmaps has the presentation space 0 and ends here.
    if (!server->presentationSpace || !client.deviceKind) return kBitmap;
    return client.deviceKind(server->presentationSpace, true, false, 1) & 0xFF;
}
