// Text as pixels and as outlines.
//
// FSTextMask turns runs of text into a mask, through which the graphics library paints the color:
//
//     FSTextMask mask;                        // can be used for many runs
//     mask.Begin({.across = 8, .down = 4}, clip);
//     mask.Add({font, codes, length, matrix, advances});
//     ... mask.Box() ...                      // the pixels that the text covers
//     mask.Paint(rows, box, rowBytes);
//
// The pictures of glyphs are cached, except very large ones.
//
// These functions raise only transient errors (support/error.h), and those that the callback
// FSTextRun::onWork raises.
#pragma once

#include "fontengine/path.h"
#include "fonts/pdfont.h"

#include <functional>
#include <memory>
#include <utility>
#include <vector>

struct FSTextRun {
    PDFont* font;
    const uint8_t* codes; // the bytes of the string in the document
    int32_t length;       // bytes
    // Maps ems to device pixels, whose rows are counted from the top. Its translation is the first glyph's
    // origin.
    FixedMatrix matrix;
    // The distances from the origin of each glyph to that of the next one, in ems. There is an entry for each
    // byte in `codes`, but only the entry for the first byte of a code counts.
    const FixedPoint* advances;
    // Called after each glyph that took some work, with the estimated nanoseconds. If the callback raises an
    // error, the rest of the text is not added to the mask.
    std::function<void(int64_t work)> onWork = nullptr;
};

// The resolution of a text mask.
struct FSSampling {
    // The number of samples in a pixel, across and down. 1x1 creates a mask with 1 bit for each pixel; 8x4,
    // 4x4 and 4x2 create one with 8 bits.
    int across = 1, down = 1;
    // The stem width of the font (StemV, in thousandths of an em), multiplied by the number of pixels per
    // point of the page. The farther it is below 64, the darker text is painted, because thin stems would
    // look too light. 0 is treated as 64.
    int stemWeight = 64;

    bool IsGray() const { return across > 1; }
};

// The pixels that the glyphs of one or more runs of text cover.
class FSTextMask {
public:
    FSTextMask();
    ~FSTextMask();

    // Removes all text from the mask, and sets its resolution. Text outside `clip` will be ignored.
    void Begin(const FSSampling& sampling, const Rect16& clip);
    void Add(const FSTextRun& run);

    // A box around the pixels that the text covers inside the clip. The box is empty if there are no such
    // pixels.
    const Rect16& Box() const { return box_; }

    // Whether some text cannot be shown because no font has its characters.
    bool IsIncomplete() const { return isIncomplete_; }

    // Returns the estimated time that was spent on glyphs since the last call, in nanoseconds. This does not
    // include work that was passed to FSTextRun::onWork.
    int64_t TakeWork() { return std::exchange(work_, 0); }

    // Adds the text to the mask in `rows`, which covers the pixels of `box`. `rows` begins with the uppermost
    // row, which has the number box.bottom. Rows are numbered downward, so box.bottom is smaller than
    // box.top.
    void Paint(uint8_t* rows, const Rect16& box, int32_t rowBytes) const;

private:
    struct Glyph; // the picture of a glyph, and its position
    std::vector<Glyph> glyphs_;
    FSSampling sampling_;
    Rect16 clip_ = {}, box_ = {};
    bool isIncomplete_ = false;
    int64_t work_ = 0;
};

// Passes the outline of the first glyph in a text to `path`, transformed by `matrix`. Returns false if there
// is no such glyph.
bool FSGlyphOutline(PDFont* font, const uint8_t* codes, int32_t length, const FixedMatrix& matrix,
                    FEPathProcs& path);

// --- Devices that draw text by themselves -------------------------------------------------
// A text server represents a bitmap in memory, or a presentation space. A client can install procedures
// through which a presentation space draws masks by itself.

struct FSTextServer;

// Creates a text server for a presentation space, or for a bitmap if `presentationSpace` is 0. Raises
// kErrorOutOfMemory if memory runs out.
VELX_API FSTextServer* FSTextServerCreateRaster(RTWord presentationSpace);
VELX_API FSTextServer* FSTextServerCreateBitmap(); // the same as FSTextServerCreateRaster(0)
VELX_API void FSTextServerReset(FSTextServer* server);
VELX_API void FSTextServerDestroy(FSTextServer* server);

struct FSTextServerDestroyer {
    void operator()(FSTextServer* server) const { FSTextServerDestroy(server); }
};
using FSTextServerPtr = std::unique_ptr<FSTextServer, FSTextServerDestroyer>;

// These functions draw a run of text in black, or fill a rectangle, on a presentation space. They call the
// FSOutputProcs that the client has installed with FSSetBackendClientProcs. They return false if a procedure
// is missing, or if the server draws on a bitmap.
bool FSTextServerShow(FSTextServer* server, const FSTextRun& run, const Rect16& clip);
bool FSTextServerFillRect(FSTextServer* server, const Rect16& box);

// The procedures through which text and rectangles are drawn on a presentation space. For each run of text
// and each rectangle, a mask is created: a bitmap that says which pixels are painted. Then the three
// procedures are called in this order.
//
// beginBand gets the rectangle that the mask covers. A mask has one bit for each pixel, with the leftmost one
// in the highest bit, and the top row first. All positions are in device pixels.
struct FSOutputProcs {
    void (*beginBand)(RTWord presentationSpace, const Rect16* band);
    void (*drawMask)(RTWord presentationSpace, int32_t x, int32_t y, int32_t width, int32_t height,
                     const uint8_t* mask, int32_t extraWidth, int32_t extraHeight, int32_t rowBytes);
    void (*endBand)(RTWord presentationSpace);
};
struct FSBackendClient {
    const FSOutputProcs* output;
    int32_t (*deviceKind)(RTWord presentationSpace, RTBool isDevice, RTBool isPrinter, int32_t mode);
    // The arguments for FSRaiseCacheLimits.
    int32_t glyphCache, charStringCache, largestGlyph;
};
VELX_API RTBool FSSetBackendClientProcs(const FSBackendClient* client); // nothing happens if `client` is null
