/*
 * Draws text and rectangles on a presentation space by filling a mask with one bit for each pixel
 * and handing it to the procedures of the installed client. The client is a single static record
 * that all servers share, and a server holds nothing but its presentation space. As long as a
 * procedure is missing, or if the space is 0, the drawing functions return false and draw nothing.
 */
#include "fonts/glyphs/text_server.h"

#include "fonts/font_services.h"
#include "support/memory.h"

#include <cstring>

struct FSTextServer : RTAllocated {
    RTWord presentationSpace;
};

static FSBackendClient client = {};

FSTextServer* FSTextServerCreateRaster(RTWord presentationSpace) {
    return new FSTextServer{{}, presentationSpace};
}
FSTextServer* FSTextServerCreateBitmap() { return FSTextServerCreateRaster(0); }
void FSTextServerReset(FSTextServer*) {} // nothing is stored from one text to the next
void FSTextServerDestroy(FSTextServer* server) { delete server; }

// Copies the record but not the FSOutputProcs it points to, which must stay valid while the client
// is installed.
RTBool FSSetBackendClientProcs(const FSBackendClient* procs) {
    if (!procs) return true;
    client = *procs;
    FSRaiseCacheLimits(client.glyphCache, client.charStringCache, client.largestGlyph);
    return true;
}

int32_t FSTextServerDeviceKind(FSTextServer* server) {
    constexpr int32_t kBitmap = 1;
    if (!server->presentationSpace || !client.deviceKind) return kBitmap;
    return client.deviceKind(server->presentationSpace, true, false, 1) & 0xFF;
}

// --- Drawing onto a presentation space --------------------------------------------------

static bool TakesMasks(const FSTextServer* server) {
    const FSOutputProcs* output = client.output;
    return server->presentationSpace && output && output->beginBand && output->drawMask && output->endBand;
}

// Draws a mask on the presentation space of `server`, through the procedures that the client has installed
// for this (FSOutputProcs). `box` is the area of the mask. `paint` is called to fill the mask.
template <class Paint> static void DrawMask(const FSTextServer* server, const Rect16& box, Paint paint) {
    // Rows are padded to 32 bits: 32 pixels take 4 bytes, and 33 take 8.
    const int32_t width = box.right - box.left, height = box.top - box.bottom,
                  rowBytes = (width + 31) / 32 * 4;
    // The mask is freed on return, so drawMask must not keep the pointer.
    std::vector<uint8_t, RTAllocator<uint8_t>> mask(size_t(rowBytes) * size_t(height));
    paint(mask.data(), rowBytes);
    client.output->beginBand(server->presentationSpace, &box);
    client.output->drawMask(server->presentationSpace, box.left, box.bottom, width, height, mask.data(), 0, 0,
                            rowBytes);
    client.output->endBand(server->presentationSpace);
}

bool FSTextServerShow(FSTextServer* server, const FSTextRun& run, const Rect16& clip) {
    if (!TakesMasks(server)) return false;
    FSTextMask text;
    // The default sampling is 1x1, which gives the one-bit pixels that drawMask expects.
    text.Begin({}, clip);
    text.Add(run);
    if (!Rect16Empty(&text.Box()))
        DrawMask(server, text.Box(),
                 [&](uint8_t* rows, int32_t rowBytes) { text.Paint(rows, text.Box(), rowBytes); });
    // Text that is entirely outside the clip also counts as drawn; false only means that this
    // server cannot take masks.
    return true;
}

bool FSTextServerFillRect(FSTextServer* server, const Rect16& box) {
    if (!TakesMasks(server)) return false;
    if (!Rect16Empty(&box))
        DrawMask(server, box, [&](uint8_t* rows, int32_t rowBytes) {
            // This also sets the padding bits, which lie beyond the width that drawMask gets.
            std::memset(rows, 0xFF, size_t(rowBytes) * size_t(box.top - box.bottom));
        });
    return true;
}
