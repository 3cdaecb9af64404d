// Drawing text: filled and stroked glyphs, text that becomes a clip, the glyphs of
// Type 3 fonts.
// Internal to content/text.
#pragma once

#include "content/text/layout.h"
#include "fonts/glyphs/text_server.h"

struct PDTextRequest {
    PDFont* font;
    const PDTextLayout& layout;
    DoubleMatrix matrix; // from ems to user space; its translation is the origin of the first glyph
};

// By the render mode of the state.
void PDTextRender(PDContentMachine* machine, const PDTextRequest& text);

// Paints through a mask of the glyphs.
void PDTextFill(PDContentMachine* machine, const PDTextRequest& text);

// Runs the glyph procedures of a Type 3 font, even when nothing is drawn.
void PDTextRunType3Glyphs(PDContentMachine* machine, const PDTextRequest& text);

// From ems to the pixels of the port.
FixedMatrix PDTextOnDevice(const DRWPort* port, const DoubleMatrix& text);

// --- Text as a clip -----------------------------------------------------------------------
//
// Strings are gathered until the text object or the render mode ends; then they are the clip.

void PDTextClipAdd(PDContentMachine* machine, const PDTextRequest& text);
void PDTextClipApply(PDContentMachine* machine); // does nothing when there is none

// --- Small text -------------------------------------------------------------------------------

// Draws a gray bar in place of text that is too small to be read. False when it is not.
bool PDTextGreek(PDContentMachine* machine, const PDTextRequest& text);

// What may be drawn on: without a text server there is no text.
inline bool PDTextHasDevice(const PDContentMachine* machine) {
    return machine->deviceKind == 0 || machine->deviceKind == 1;
}
