// The lists of texts, zooms and colors that several dialogs have.
// Internal to shell/dialogs.
#pragma once

#include "shell/dialogs/dialog.h"
#include "viewer/base/texts.h"

#include <span>

namespace shell {

// Appends the viewer's texts with these numbers, which become the handles of the rows.
void AppendTexts(const DialogItem& list, viewer::TextId first, viewer::TextId last);

// --- Zoom --------------------------------------------------------------------------------

std::optional<Fixed> ZoomOfPercent(int32_t percent); // none if it is outside the viewer's limits

void FillZoomChoice(const ShellDialog& dialog, uint32_t id); // percentages, then the ways to fit
void ShowZoom(const DialogItem& box, UIZoomType type, Fixed zoom);
// False when the text is neither a way to fit nor a percentage within the limits. A way to fit
// leaves `zoom` as it is.
bool ReadZoom(const DialogItem& box, UIZoomType* type, Fixed* zoom);

// --- Color -------------------------------------------------------------------------------

class ColorChoice {
public:
    ColorChoice(const ShellDialog& dialog, uint32_t id, PDColorSpec* color)
        : dialog_(dialog), id_(id), color_(color) {}

    void Fill(std::span<const viewer::TextId> names);
    // For a row that the user has selected. The row for other colors opens the color dialog.
    void TakeSelection();

private:
    void ShowColor();

    const ShellDialog& dialog_;
    const uint32_t id_;
    PDColorSpec* const color_;
    bool showing_ = false; // the selection is being set by the program
};

} // namespace shell
