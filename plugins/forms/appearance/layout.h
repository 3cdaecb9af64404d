// Lays out text and icons in an appearance.
#pragma once

#include "plugins/forms/appearance/builder.h"
#include "plugins/forms/model/text_appearance.h"

namespace forms {

// Writes one line of text, centered vertically. With an automatic font size, the text fills the height. With
// any font size, it becomes smaller if it would be too wide or too high. Returns whether the field is wide
// enough for the whole text.
bool FormsApTextLine(FormsApBuilder& builder, Fixed inset, FormsTextAppearance appearance,
                     std::string_view text);
// Writes one line of text into `count` boxes of equal width, with one character in the middle of each. Boxes
// before centered or right-aligned text stay empty. If a character would be too wide for its box, the whole
// text becomes smaller. There must be a box for each character. Returns whether each character fits into its
// box.
bool FormsApTextInBoxes(FormsApBuilder& builder, Fixed inset, FormsTextAppearance appearance,
                        std::string_view text, int32_t count);
// Writes several lines of text, from the top. CR and LF each end a line. If `wrap` is true, long lines are
// wrapped. An automatic font size starts at 12 points. If not all lines fit, the font size is reduced, even a
// fixed one, down to 5 points. Lines that still do not fit are left out. There is one exception: if a text
// with a fixed font size has a single line, and this line is too high but not too wide, it is written
// unchanged. Returns whether the whole text fits.
bool FormsApTextLines(FormsApBuilder& builder, bool wrap, Fixed inset, FormsTextAppearance appearance,
                      std::string_view text);

// Writes lines one below the other. An automatic font size means 12 points.
class FormsApLineWriter {
public:
    FormsApLineWriter(FormsApBuilder& builder, Fixed inset, const FormsTextAppearance& appearance);

    // The number of visible lines. The last one may be visible only in part.
    int32_t Capacity() const;
    // Draws a bar behind a line. Call this before Write.
    void Highlight(int32_t line, const FormsColor& color);
    // Writes the next line in `color`. Without a color, uses that of the text appearance.
    void Write(std::string_view line, const FormsColor& color = {});
    void End();

private:
    FormsApBuilder& builder_;
    const Fixed inset_;
    FormsTextAppearance appearance_;
    Fixed lastX_ = 0;
    bool started_ = false;
};

// The position of a button's caption relative to its icon: the entry TP in its MK.
enum CaptionLayout : int32_t {
    kCaptionOnly,
    kIconOnly,
    kCaptionBelow,
    kCaptionAbove,
    kCaptionRight,
    kCaptionLeft,
    kCaptionOver
};

// Draws the icon and the caption of a button. `icon` is a form XObject or null. If `glyphMode` is true, the
// caption is a check mark, and is centered by the height of this mark instead of the height of a line.
// Returns false if there is so little room inside the border that the icon or the caption begins outside.
bool FormsApCaptionIcon(FormsApBuilder& builder, Fixed border, int32_t layout, LumObj icon,
                        FormsTextAppearance appearance, std::string_view caption, bool glyphMode);

} // namespace forms
