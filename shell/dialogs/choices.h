// Fills and reads the lists of texts, zooms and colors that several dialogs contain.
// Internal to shell/dialogs.
#pragma once

#include "shell/dialogs/dialog.h"
#include "viewer/base/types.h"

#include <span>

namespace shell {

// Appends the viewer's texts from `first` to `last` to a list, except those that it already contains. The
// number of each text becomes the handle of its row.
void AppendTexts(const DialogItem& list, viewer::TextId first, viewer::TextId last);

// --- Zoom --------------------------------------------------------------------------------

std::optional<Fixed> ZoomOfPercent(int32_t percent); // nothing if the viewer does not allow this zoom

void FillZoomChoice(const ShellDialog& dialog, uint32_t id); // percentages, then Fit Page and the like
void ShowZoom(const DialogItem& box, UIZoomType type, Fixed zoom);
// Reads the zoom that the user has chosen or typed in `box`. Returns false if the entry is not valid. `*zoom`
// changes only if the entry is a percentage.
bool ReadZoom(const DialogItem& box, UIZoomType* type, Fixed* zoom);

// --- Color -------------------------------------------------------------------------------

class ColorChoice {
public:
    ColorChoice(const ShellDialog& dialog, uint32_t id, PDColorSpec* color)
        : dialog_(dialog), id_(id), color_(color) {}

    void Fill(std::span<const viewer::TextId> names);
    // Stores the color that is selected in the list. If the row for other colors is selected, lets the user
    // choose the color in the color dialog.
    void TakeSelection();

private:
    void ShowColor();

    const ShellDialog& dialog_;
    const uint32_t id_;
    PDColorSpec* const color_;
    bool showing_ = false; // true while the program sets the selection
};

} // namespace shell
