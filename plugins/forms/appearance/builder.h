// Builds an appearance: collects operators as text, which then becomes a form XObject.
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
    // The resources in which fonts are looked for first: the field's DR, or those of its old appearance. Null
    // if there are none.
    LumObj resources;

    std::string text;
    Fixed clipped = 0;             // the width of the edge on each side that FormsApClip has cut off
    RTAtom fontResource = kNoAtom; // the font of the text that was written, if any
    FormsFontMetrics metrics;
    RTAtom encoding = kNoAtom; // the name of the font's encoding, or of its base encoding
    LumObj icon;               // the icon that was placed, if any
    LumObj characteristics;    // the entry MK of the new form XObject, or null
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
// Adds operators and their operands to the text of `builder`. In `format`, these codes stand for the
// arguments: %f for a fixed number, %d for an integer, %b for a boolean, and %n for an atom, which is written
// as a name. %s stands for a text that is written as a string, in parentheses, and %c for a text that is
// inserted unchanged, such as an operator.
void FormsApEmit(FormsApBuilder& builder, const char* format,
                 std::initializer_list<FormsApArgument> arguments = {});
std::string FormsApEscapeText(std::string_view text);

void FormsApSetColor(FormsApBuilder& builder, const FormsColor& color, bool fill);
void FormsApMarkedContent(FormsApBuilder& builder, RTAtom tag); // begins marked content; kNoAtom ends it

// FormsApRect and FormsApCircle apply the operator `paint` to a shape: "f" fills it, "s" strokes it, and "W"
// clips to it.
void FormsApRect(FormsApBuilder& builder, Fixed x, Fixed y, Fixed width, Fixed height, const char* paint);
void FormsApCircle(FormsApBuilder& builder, Fixed x, Fixed y, Fixed radius, const char* paint);
void FormsApHalfCircle(FormsApBuilder& builder, Fixed x, Fixed y, Fixed radius, bool upperLeft);
void FormsApBevel(FormsApBuilder& builder, const FixedRect& rect, Fixed width, bool upperLeft);

// Saves the graphics state, and clips to the builder's rectangle, reduced by `inset` on each side.
void FormsApClip(FormsApBuilder& builder, Fixed inset);
void FormsApRestore(FormsApBuilder& builder);

// These functions draw a widget's background and border. FormsApRectBorder uses the builder's rectangle, and
// FormsApRoundBorder a circle inside it.
void FormsApRectBorder(FormsApBuilder& builder, const FormsBorder& border, const WidgetColors& colors,
                       bool pressed);
void FormsApRoundBorder(FormsApBuilder& builder, const FormsBorder& border, const WidgetColors& colors,
                        bool pressed);
// Draws the lines that divide the builder's rectangle into `count` boxes of equal width.
void FormsApDividers(FormsApBuilder& builder, const FormsBorder& border, const FormsColor& color,
                     int32_t count);

// Creates a form XObject from the content of `builder`. Returns null if there is no content, or on failure.
LumObj FormsApMakeForm(LumDoc* doc, const FormsApBuilder& builder);
// Returns a copy of the appearance `old`, in which the builder's text replaces the marked content Tx, or all
// text if there is no such marked content. The builder's text must include the operators that begin and end
// this marked content, or be empty. Returns null on failure, or if the content would be shorter than 16
// bytes.
LumObj FormsApSplice(LumObj old, const FormsApBuilder& builder);

} // namespace forms
