// Draws text: filled and stroked glyphs, text that becomes a clip, and the glyphs of Type 3 fonts.
// Internal to content/text.
#pragma once

#include "content/text/layout.h"
#include "fonts/glyphs/text_server.h"

struct PDTextRequest {
    PDFont* font;
    const PDTextLayout& layout;
    DoubleMatrix matrix; // from ems to user space; its translation is the origin of the first glyph
};

// Draws a text as the render mode of the graphics state requires.
void PDTextRender(PDContentMachine* machine, const PDTextRequest& text);

// Fills the glyphs of a text.
void PDTextFill(PDContentMachine* machine, const PDTextRequest& text);

// Adds the work for a glyph to that of the machine. Raises an error if the client has canceled the machine,
// or if the work exceeds its limit. Call this after each glyph, because a string of complex glyphs can take
// minutes.
void PDTextCountWork(PDContentMachine* machine, int64_t work);

// Runs the content streams of a Type 3 font's glyphs, even if nothing is drawn, for example to find the fonts
// that they use.
void PDTextRunType3Glyphs(PDContentMachine* machine, const PDTextRequest& text);

// Returns the matrix from ems to the pixels of the port. `text` is the matrix from ems to user space.
FixedMatrix PDTextOnDevice(const DRWPort* port, const DoubleMatrix& text);

// --- Text as a clip -----------------------------------------------------------------------
//
// PDTextClipAdd collects the strings that are shown in a clipping render mode. At the end of the text object,
// or when the render mode changes, PDTextClipApply makes them the clip.

void PDTextClipAdd(PDContentMachine* machine, const PDTextRequest& text);
void PDTextClipApply(PDContentMachine* machine);

// --- Small text -------------------------------------------------------------------------------

// If a text is too small to be read, draws a bar instead and returns true. Otherwise returns false.
bool PDTextGreek(PDContentMachine* machine, const PDTextRequest& text);

// Returns whether the machine can fill text or use it as a clip. For this, it needs a text server that draws
// on a presentation space that accepts text (`deviceKind` is 0), or on a bitmap or a screen (1).
inline bool PDTextHasDevice(const PDContentMachine* machine) {
    return machine->deviceKind == 0 || machine->deviceKind == 1;
}
