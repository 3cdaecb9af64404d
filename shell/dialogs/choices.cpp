/*
 * Translates between the values that the viewer works with and the rows that its dialogs show.
 * Rows are mostly found by their text, so the same functions that name a zoom or a color also
 * serve to select its row and to recognize it later. A ColorChoice writes straight to the caller's
 * color, which must outlive it.
 */
#include "shell/dialogs/choices.h"

#include "platform/windows/controls/lists/combo_box.h"
#include "shell/language.h"
#include "shell/utilities.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/page/page_view.h"

namespace shell {

namespace {

std::string ZoomText(UIZoomType type, Fixed zoom) {
    char text[128];
    UILZoomText(type, zoom, text, sizeof text);
    return text;
}

} // namespace

void AppendTexts(const DialogItem& list, viewer::TextId first, viewer::TextId last) {
    for (int id = first; id <= last; id++) {
        const std::string text = viewer::Text(viewer::TextId(id));
        if (!list.RowWithText(text)) list.Append(text, id);
    }
}

std::optional<Fixed> ZoomOfPercent(int32_t percent) {
    if (percent < UIPageViewZoomMinInt16 || percent > UIPageViewZoomMaxInt16) return std::nullopt;
    // Converts before it divides, to keep the fraction: 150 becomes 1.5, whereas 150 / 100 in
    // integers would be 1.
    return IntToFixed(percent) / 100;
}

void FillZoomChoice(const ShellDialog& dialog, uint32_t id) {
    UILFillZoomList(dialog.Window(), id);
    AppendTexts(dialog.Item(id), viewer::kTextFitPage, viewer::kTextFitVisible);
}

void ShowZoom(const DialogItem& box, UIZoomType type, Fixed zoom) {
    box.SelectRowWithText(ZoomText(type, zoom));
}

bool ReadZoom(const DialogItem& box, UIZoomType* type, Fixed* zoom) {
    for (UIZoomType fit : {kZoomFitPage, kZoomFitWidth, kZoomFitHeight, kZoomFitVisible}) {
        // Compares the text, not the row, so a typed name of a fitting zoom counts as well.
        if (box.Text() != ZoomText(fit, 0)) continue;
        *type = fit;
        return true;
    }
    const std::optional<Fixed> typed = ZoomOfPercent(box.Number());
    if (typed) *type = kZoomFixed, *zoom = *typed;
    return typed.has_value();
}

void ColorChoice::Fill(std::span<const viewer::TextId> names) {
    for (viewer::TextId name : names) dialog_.Item(id_).Append(viewer::Text(name), name);
    ShowColor();
}

void ColorChoice::ShowColor() {
    char name[128];
    UILColorName(color_, name, sizeof name);
    // Setting the selection can lead back to TakeSelection, which must not take it for a choice of
    // the user.
    showing_ = true;
    dialog_.Item(id_).SelectRowWithText(name);
    showing_ = false;
}

void ColorChoice::TakeSelection() {
    const DialogItem box = dialog_.Item(id_);
    // While the list is open, the user may still be moving through it, so nothing is stored yet.
    if (showing_ || box.Send(CBM_ISLISTSHOWING)) return;
    if (box.SelectedHandle() != viewer::kTextOtherColor) return UILColorFromName(box.Text().c_str(), color_);
    if (uint32_t rgb = UILColorToRGB(color_); UILChooseColor(dialog_.Window(), &rgb))
        *color_ = ColorOfRGB(rgb);
    // Also needed if no color was chosen: the selection returns from the row for other colors to
    // the stored color.
    ShowColor();
}

} // namespace shell
