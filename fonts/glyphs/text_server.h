// Text as pixels and as outlines.
//
// Page text comes in runs: the codes of a string and how far it is from each to the next. A run
// becomes a mask, through which the graphics library paints the color:
//
//     FSTextMask mask;                        // kept from run to run
//     mask.Begin({.across = 8, .down = 4}, clip);
//     mask.Add({font, codes, length, matrix, advances});
//     ... mask.Box() ...                      // the pixels that it covers
//     mask.Paint(rows, box, rowBytes);
//
// Glyphs are cached as they are painted, at every place between two pixels that occurs, so that
// text that was drawn before costs no more than copying it.
//
// Only transient errors are raised (support/error.h), and kErrorListFull for a run that takes too much work.
#pragma once

#include "fontengine/path.h"
#include "fonts/pdfont.h"

#include <functional>
#include <memory>
#include <utility>
#include <vector>

struct FSTextRun {
    PDFont* font;
    const uint8_t* codes; // as the document has them
    int32_t length;       // bytes
    // From ems to device pixels, y downwards. Its translation is the origin of the first glyph.
    FixedMatrix matrix;
    // In ems, from the origin of each glyph to that of the next one; kept at the first byte of the
    // glyph's code.
    const FixedPoint* advances;
    // Called after each glyph whose picture had to be made, with the estimated nanoseconds that this has
    // taken. Can raise an error to give up the run.
    std::function<void(int64_t work)> onWork = nullptr;
};

// The resolution of a mask.
struct FSSampling {
    // The samples in a pixel. 1 x 1 makes masks of one bit, others of 8 bits: 8 x 4, 4 x 4, 4 x 2.
    int across = 1, down = 1;
    // The width of the stems; 64 and more, and 0, are wide enough, thinner ones are darkened.
    int stemWeight = 64;

    bool IsGray() const { return across > 1; }
};

class FSTextMask {
public:
    FSTextMask();
    ~FSTextMask();

    // Forgets what was added. Only what can be seen inside `clip` is kept.
    void Begin(const FSSampling& sampling, const Rect16& clip);
    void Add(const FSTextRun& run);

    // Around all that is covered, within the clip; empty when that is nothing.
    const Rect16& Box() const { return box_; }

    // Whether something is missing, because no font has its characters.
    bool IsIncomplete() const { return isIncomplete_; }

    // The nanoseconds, about, that making glyphs has taken since the last call.
    int64_t TakeWork() { return std::exchange(work_, 0); }

    // Adds the coverage to a mask whose first row is box.bottom, as DRWMaskProcs have it.
    void Paint(uint8_t* rows, const Rect16& box, int32_t rowBytes) const;

private:
    struct Glyph; // a picture and its place
    std::vector<Glyph> glyphs_;
    FSSampling sampling_;
    Rect16 clip_ = {}, box_ = {};
    bool isIncomplete_ = false;
    int64_t work_ = 0;
};

// Delivers the outline of the first code of a text, transformed by the matrix. This works for
// glyphs of any size. False when there is no such glyph.
bool FSGlyphOutline(PDFont* font, const uint8_t* codes, int32_t length, const FixedMatrix& matrix,
                    FEPathProcs& path);

// --- Devices that draw text by themselves -------------------------------------------------
//
// A text server stands for what text is drawn on: memory, or a presentation space that takes
// glyphs as masks, with procedures that the client has installed.

struct FSTextServer;

// The presentation space may be 0. These raise kErrorOutOfMemory.
VELX_API FSTextServer* FSTextServerCreateRaster(RTWord presentationSpace);
VELX_API FSTextServer* FSTextServerCreateBitmap();
VELX_API void FSTextServerReset(FSTextServer* server);
VELX_API void FSTextServerDestroy(FSTextServer* server);

struct FSTextServerDestroyer {
    void operator()(FSTextServer* server) const { FSTextServerDestroy(server); }
};
using FSTextServerPtr = std::unique_ptr<FSTextServer, FSTextServerDestroyer>;

// Draws a run in black, or a rectangle, in the server's own way. False if it has none: use a mask.
bool FSTextServerShow(FSTextServer* server, const FSTextRun& run, const Rect16& clip);
bool FSTextServerFillRect(FSTextServer* server, const Rect16& box);

// Where a presentation space gets its text: a mask with one bit a pixel, the leftmost one in the
// highest bit, the top row first. Its place and the band around it are in device pixels, as all
// boxes here.
struct FSOutputProcs {
    void (*beginBand)(RTWord presentationSpace, const Rect16* band);
    void (*drawMask)(RTWord presentationSpace, int32_t x, int32_t y, int32_t width, int32_t height,
                     const uint8_t* mask, int32_t extraWidth, int32_t extraHeight, int32_t rowBytes);
    void (*endBand)(RTWord presentationSpace);
};
struct FSBackendClient {
    const FSOutputProcs* output;
    int32_t (*deviceKind)(RTWord presentationSpace, RTBool isDevice, RTBool isPrinter, int32_t mode);
    // Bytes for cached glyphs and charstrings, and for the largest glyph to be cached. The caches are
    // as large as pages of text need, or larger when this says so.
    int32_t glyphCache, charStringCache, largestGlyph;
};
VELX_API RTBool FSSetBackendClientProcs(const FSBackendClient* client); // null is ignored
