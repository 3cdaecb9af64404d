// The appearances of text fields, combo boxes and list boxes. Their text is marked content Tx, on a
// background made from the widget's MK. Without an MK, the new text replaces the marked content Tx of the old
// appearance.
#include "plugins/forms/appearance/layout.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/fonts.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/contents.h"
#include "plugins/forms/widgets/faces.h"

namespace forms {
namespace {

// Draws the background and the border of a widget, if any.
FormsApBuilder Background(LumObj annot) {
    FormsApBuilder builder = FormsApNew(FormsGetDesignRect(annot), FormsGetRotation(annot));
    FormsApRectBorder(builder, FormsGetBorder(annot), FormsGetWidgetColors(annot), false);
    return builder;
}

LumObj NormalStream(LumObj annot) {
    const LumObj normal = FormsWidgetGetAppearance(names::N, kNoAtom, annot);
    return IsStream(normal) ? normal : LumObj();
}

// Returns the number of boxes if `field` is a text field with a box for each character, otherwise 0. Also
// returns 0 if MaxLen is so large that digits would overlap.
int32_t CountBoxes(FormField* field, Fixed width) {
    constexpr Fixed kNarrowest = IntToFixed(3);
    if (!field || field->type != names::Tx) return 0;
    const uint32_t kind = field->fieldFlags & (kFieldComb | kFieldMultiLine | kFieldPassword);
    const int32_t count = kind == kFieldComb ? FormsGetMaxLen(field) : 0;
    return count <= width / kNarrowest ? count : 0;
}

class TextFace {
public:
    explicit TextFace(LumObj widget)
        : annot(widget), field(FormsFieldFromAnnot(widget)), border(FormsGetBorder(widget)),
          inset(border.Inset()), appearance(UsableTextAppearance(field)),
          section(FormsApNew(FormsGetDesignRect(widget), FormsGetRotation(widget))),
          boxes(CountBoxes(field, section.rect.right)) {
        section.resources = FormsGetAttribute(field, kAttributeResources);
        if (!KeepsOldAppearance()) return;
        // The old appearance and the form can have different fonts with the same name. The new text is shown
        // in the font of the appearance, so it must have the codes of that font.
        const LumObj old = LumDictGet(NormalStream(annot), names::Resources);
        if (IsDict(FontInResources(old, appearance.ResourceName()))) section.resources = old;
    }

    bool CanBeDrawn() const { return field && !FixedRectEmpty(&section.rect); }

    // Whether the new text replaces that of the old appearance, and the rest of the appearance stays.
    bool KeepsOldAppearance() const { return !IsDict(FormsGetMK(annot)) && IsStream(NormalStream(annot)); }

    // Whether the old appearance must be kept, because it may have characters that our fonts lack.
    bool BetterKept(LumObj value, bool rebuild) const {
        return rebuild && !FitsDocEncoding(value) && IsStream(NormalStream(annot));
    }

    template <class Draw> void WriteSection(Draw draw) {
        FormsApMarkedContent(section, names::Tx);
        // Fields are often hardly higher than their text. If no border is drawn, the text can use its place.
        FormsApClip(section, FormsGetWidgetColors(annot).border.Present() ? inset : 0);
        draw();
        FormsApRestore(section);
        FormsApMarkedContent(section, kNoAtom);
    }

    void Store() const {
        const LumObj characteristics = FormsGetMK(annot);
        const LumObj form = KeepsOldAppearance() ? FormsApSplice(NormalStream(annot), section)
                                                 : OnBackground(characteristics);
        if (IsStream(form) && IsDict(characteristics)) return SetAppearanceWithMK(annot, form);
        // `form` is null if there is nothing to draw, or if drawing has failed. If a text could not be drawn,
        // the old appearance stays.
        if (IsStream(form) || section.text.empty()) FormsSetAppearance(annot, kNoAtom, form);
    }

    const LumObj annot;
    FormField* const field;
    const FormsBorder border;
    const Fixed inset;
    const FormsTextAppearance appearance;
    FormsApBuilder section;
    int32_t boxes; // the number of boxes with one character in each; 0 if the text has no boxes

private:
    LumObj OnBackground(LumObj characteristics) const {
        FormsApBuilder whole = {.rect = section.rect, .rotation = section.rotation};
        if (IsDict(characteristics)) {
            const WidgetColors colors = FormsGetWidgetColors(annot);
            FormsApRectBorder(whole, border, colors, false);
            FormsApDividers(whole, border, colors.border, boxes);
        } else {
            whole = FormsApNew(FormsGetDesignRect(annot), 0);
        }
        whole.characteristics = characteristics;
        if (section.text.empty() && !whole.text.empty()) FormsApEmit(whole, "%n BMC EMC", {names::Tx});
        FormsApAppend(whole, section);
        return FormsApMakeForm(LumObjGetDoc(annot), whole);
    }
};

bool WriteText(TextFace& face, std::string text, bool multiLine) {
    // If there are more characters than boxes, the boxes are left out, because their lines would go through
    // the text.
    if (text.size() > size_t(face.boxes)) face.boxes = 0;
    if (face.boxes > 0)
        return FormsApTextInBoxes(face.section, face.inset, face.appearance, text, face.boxes);
    if (multiLine) text = WithoutSoftBreaks(text);
    // Blanks at the end count for the alignment of a text only if its font size is fixed.
    if (face.appearance.size == 0) text.resize(WithoutBlankEnd(text).size());
    return multiLine ? FormsApTextLines(face.section, true, face.inset, face.appearance, text)
                     : FormsApTextLine(face.section, face.inset, face.appearance, text);
}

void ShowText(TextFace& face, const std::string& text, bool multiLine) {
    if (!text.empty()) face.WriteSection([&] { WriteText(face, text, multiLine); });
    face.Store();
}

std::vector<int32_t> SelectedOptions(LumObj value, LumObj options) {
    std::vector<int32_t> selected;
    for (LumObj one : IsArray(value) ? Elements(value) : std::vector{value}) {
        if (const int32_t index = OptionIndex(one, options); index >= 0) selected.push_back(index);
    }
    return selected;
}

// Scrolls the list so that the selected line is shown in full. Returns the first visible line.
int32_t FollowSelection(FormField* field, int32_t selected, int32_t count, int32_t lines) {
    const int32_t whole = std::max(lines - 1, 1);
    int32_t top = std::min(FormsGetTopIndex(field), count - 1);
    if (selected >= 0 && selected < top) top = selected;
    if (selected >= top + whole) top = std::min(selected, count - whole);
    FormsSetTopIndex(field, top);
    return top;
}

void WriteList(TextFace& face, LumObj options, const std::vector<int32_t>& selected) {
    FormsApLineWriter writer(face.section, face.inset, face.appearance);
    const int32_t count = LengthOf(options), lines = writer.Capacity();
    if (lines == 0) return;
    const int32_t top = FollowSelection(face.field, selected.empty() ? -1 : selected.front(), count, lines);
    for (int32_t index : selected) writer.Highlight(index - top, SystemHighlightColor(false));
    for (int32_t index = top; index < std::min(count, top + lines); index++) {
        const bool highlighted = std::ranges::count(selected, index) > 0;
        writer.Write(FormsValueToText(OptionDisplayValue(LumArrayGet(options, index))),
                     highlighted ? SystemHighlightColor(true) : FormsColor());
    }
    writer.End();
}

} // namespace

LumObj FormsGetWidgetBackground(LumObj annot) {
    return IsDict(FormsGetMK(annot)) ? FormsApMakeForm(LumObjGetDoc(annot), Background(annot))
                                     : NormalStream(annot);
}

void BuildTextAppearance(LumObj annot, RTAtom, bool rebuild, LumObj value) {
    TextFace face(annot);
    if (!face.CanBeDrawn() || face.BetterKept(value, rebuild)) return;
    std::string text = FormsValueToText(value);
    if (face.field->fieldFlags & kFieldPassword) text.assign(text.size(), '*');
    FormsFieldClearEditMark(face.field);
    ShowText(face, text, face.field->fieldFlags & kFieldMultiLine);
}

void BuildComboAppearance(LumObj annot, RTAtom, bool rebuild, LumObj value) {
    TextFace face(annot);
    const LumObj options = FieldOptions(face.field);
    const int32_t index = OptionIndex(value, options);
    const LumObj shown = index < 0 ? value : OptionDisplayValue(LumArrayGet(options, index));
    if (face.CanBeDrawn() && !face.BetterKept(shown, rebuild)) ShowText(face, FormsValueToText(shown), false);
}

bool HasRoomFor(LumObj annot, const std::string& text) {
    TextFace face(annot);
    if (!face.CanBeDrawn()) return false;
    const uint32_t flags = face.field->fieldFlags;
    if (face.field->type != names::Ch || (flags & kFieldCombo))
        return WriteText(face, text, face.field->type == names::Tx && (flags & kFieldMultiLine));
    const FormsApLineWriter writer(face.section, face.inset, face.appearance);
    return LengthOf(FieldOptions(face.field)) <
           writer.Capacity(); // The last line may be visible only in part.
}

void BuildListAppearance(LumObj annot, RTAtom, bool, LumObj value) {
    TextFace face(annot);
    if (!face.CanBeDrawn()) return;
    const LumObj options = FieldOptions(face.field);
    if (LengthOf(options) > 0)
        face.WriteSection([&] { WriteList(face, options, SelectedOptions(value, options)); });
    face.Store();
}

} // namespace forms
