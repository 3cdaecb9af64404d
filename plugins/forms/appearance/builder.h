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
    FixedRect rect = {}; // at the origin, and upright for the text
    int16_t rotation = 0;
    LumObj resources; // where fonts are looked for first: the field's DR, or null

    std::string text;
    RTAtom fontResource = kNoAtom; // of the text that was shown, if any
    FormsFontMetrics metrics;
    bool winAnsiFont = false;
    LumObj icon;            // that was placed, if any
    LumObj characteristics; // the form's MK, or null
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
void FormsApMarkedContent(FormsApBuilder& builder, RTAtom tag); // kNoAtom ends it

// `paint` is an operator: "f", "s" or "W".
void FormsApRect(FormsApBuilder& builder, Fixed x, Fixed y, Fixed width, Fixed height, const char* paint);
void FormsApCircle(FormsApBuilder& builder, Fixed x, Fixed y, Fixed radius, const char* paint);
void FormsApHalfCircle(FormsApBuilder& builder, Fixed x, Fixed y, Fixed radius, bool upperLeft);
void FormsApBevel(FormsApBuilder& builder, const FixedRect& rect, Fixed width, bool upperLeft);

// Saves the graphics state, and clips to what lies so far inside the builder's rectangle.
void FormsApClip(FormsApBuilder& builder, Fixed inset);
void FormsApRestore(FormsApBuilder& builder);

// Background and border of the builder's rectangle.
void FormsApRectBorder(FormsApBuilder& builder, const FormsBorder& border, const WidgetColors& colors,
                       bool pressed);
void FormsApRoundBorder(FormsApBuilder& builder, const FormsBorder& border, const WidgetColors& colors,
                        bool pressed);

// A new indirect stream. Null if nothing was written, or if it cannot be made.
LumObj FormsApMakeForm(LumDoc* doc, const FormsApBuilder& builder);
// The same from an old appearance, whose marked content Tx is replaced by what the builder holds, which is
// such a section or nothing. The old appearance is not changed. Null also if next to nothing is left.
LumObj FormsApSplice(LumObj old, const FormsApBuilder& builder);

} // namespace forms
