// Builds an appearance: operators are collected as one line of text, which then becomes a form XObject.
//
//     FormsApBuilder builder = FormsApNew(rect, rotation);
//     FormsApRectBorder(builder, border, colors, false);
//     FormsApEmit(builder, "1 0 0 1 %f %f cm", {x, y});
//     LumObj form = FormsApMakeForm(doc, builder);
#pragma once

#include "objects/object.h"
#include "plugins/forms/appearance/metrics.h"
#include "plugins/forms/widgets/look.h"

#include <initializer_list>

namespace forms {

struct FormsApBuilder {
    FixedRect rect = {}; // starts at the origin; not rotated yet
    int16_t rotation = 0;
    LumObj resources; // where fonts are looked for first: the field's DR, or null

    std::string text;
    RTAtom fontResource = kNoAtom; // the font of the text that was written, if any
    FormsFontMetrics metrics;
    bool winAnsiFont = false;
    LumObj icon;            // the icon that was placed, if any
    LumObj characteristics; // the entry MK of the new form XObject, or null
};

FormsApBuilder FormsApNew(const FixedRect& rect, int16_t rotation);
void FormsApReset(FormsApBuilder& builder); // forgets what was written
void FormsApAppend(FormsApBuilder& target, const FormsApBuilder& source);

struct FormsApArgument {
    FormsApArgument(int32_t value) : number(value) {}
    FormsApArgument(std::string_view value) : text(value) {}
    FormsApArgument(const std::string& value) : text(value) {}
    FormsApArgument(const char* value) : text(value) {}
    int32_t number = 0;
    std::string_view text;
};
// Adds a command: %f is a fixed number, %d an integer, %b a boolean, %n an atom as a name, %s a text as a
// string, and %c a text as it is.
void FormsApEmit(FormsApBuilder& builder, const char* format,
                 std::initializer_list<FormsApArgument> arguments = {});
std::string FormsApEscapeText(std::string_view text);

void FormsApSetColor(FormsApBuilder& builder, const FormsColor& color, bool fill);
void FormsApMarkedContent(FormsApBuilder& builder, RTAtom tag); // begins marked content; kNoAtom ends it

// FormsApRect and FormsApCircle draw a shape. `paint` is the operator that fills it ("f"), strokes it ("s")
// or clips to it ("W").
void FormsApRect(FormsApBuilder& builder, Fixed x, Fixed y, Fixed width, Fixed height, const char* paint);
void FormsApCircle(FormsApBuilder& builder, Fixed x, Fixed y, Fixed radius, const char* paint);
void FormsApHalfCircle(FormsApBuilder& builder, Fixed x, Fixed y, Fixed radius, bool upperLeft);
void FormsApBevel(FormsApBuilder& builder, const FixedRect& rect, Fixed width, bool upperLeft);

// Saves the graphics state, and clips to the builder's rectangle. `inset` is the distance of the clip from
// each edge.
void FormsApClip(FormsApBuilder& builder, Fixed inset);
void FormsApRestore(FormsApBuilder& builder);

// These functions draw the background and the border of a widget: FormsApRectBorder as the builder's
// rectangle, and FormsApRoundBorder as a circle inside it.
void FormsApRectBorder(FormsApBuilder& builder, const FormsBorder& border, const WidgetColors& colors,
                       bool pressed);
void FormsApRoundBorder(FormsApBuilder& builder, const FormsBorder& border, const WidgetColors& colors,
                        bool pressed);

// Returns a form XObject with what was written, as a new indirect stream. Returns null if nothing was
// written, or if the stream cannot be made.
LumObj FormsApMakeForm(LumDoc* doc, const FormsApBuilder& builder);
// Returns a form XObject with the content of the appearance `old`, in which the builder's text replaces the
// marked content Tx. The builder's text must be such marked content, or empty. `old` is not changed. Returns
// null if the new stream cannot be made, or if its content would be shorter than 16 bytes.
LumObj FormsApSplice(LumObj old, const FormsApBuilder& builder);

} // namespace forms
