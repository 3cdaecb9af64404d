// Laying out text and icons in an appearance.
#pragma once

#include "plugins/forms/appearance/builder.h"
#include "plugins/forms/model/text_appearance.h"

namespace forms {

// These two return whether there is room for the whole text.
//
// One line, in the middle of the height.
bool FormsApTextLine(FormsApBuilder& builder, Fixed inset, FormsTextAppearance appearance,
                     std::string_view text);
// As many lines as fit, from the top. CR and LF each end a line.
bool FormsApTextLines(FormsApBuilder& builder, bool wrap, Fixed inset, const FormsTextAppearance& appearance,
                      std::string_view text);

// Writes lines one below the other. The automatic size is 12 points.
class FormsApLineWriter {
public:
    FormsApLineWriter(FormsApBuilder& builder, Fixed inset, const FormsTextAppearance& appearance);

    int32_t Capacity() const;                                        // with the line that shows only in part
    void Highlight(int32_t line, const FormsColor& color);           // a bar behind it; before any is written
    void Write(std::string_view line, const FormsColor& color = {}); // none: in the appearance's color
    void End();

private:
    FormsApBuilder& builder_;
    const Fixed inset_;
    FormsTextAppearance appearance_;
    Fixed lastX_ = 0;
    bool started_ = false;
};

// Where the caption of a button stands: TP in its MK.
enum CaptionLayout : int32_t {
    kCaptionOnly,
    kIconOnly,
    kCaptionBelow,
    kCaptionAbove,
    kCaptionRight,
    kCaptionLeft,
    kCaptionOver
};

// The icon is a form XObject or null. In glyph mode the caption is a check mark, centered by its own height.
// Returns whether both begin inside the border.
bool FormsApCaptionIcon(FormsApBuilder& builder, Fixed border, int32_t layout, LumObj icon,
                        FormsTextAppearance appearance, std::string_view caption, bool glyphMode);

} // namespace forms
