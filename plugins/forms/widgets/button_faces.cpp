// The appearances of push buttons, check boxes and radio buttons, drawn from their MK. Without an MK, a
// button keeps its appearances.
#include "plugins/forms/appearance/layout.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/faces.h"

namespace forms {
namespace {

// The usual marks of check boxes and radio buttons, as characters of ZapfDingbats.
constexpr const char* kCheckMark = "4";
constexpr const char* kDot = "l";

struct ButtonLook {
    explicit ButtonLook(LumObj annot)
        : doc(LumObjGetDoc(annot)), blank(FormsApNew(FormsGetDesignRect(annot), FormsGetRotation(annot))),
          border(FormsGetBorder(annot)), colors(FormsGetWidgetColors(annot)) {
        FormField* field = FormsFieldFromAnnot(annot);
        appearance = UsableTextAppearance(field);
        blank.resources = FormsGetAttribute(field, kAttributeResources);
    }

    bool HasSize() const { return !FixedRectEmpty(&blank.rect); }

    // Adds `content` to a button, clipped to the inside of the border. If `shifted` is true, the content
    // looks pushed in.
    void PutInside(FormsApBuilder& face, const FormsApBuilder& content, bool shifted) const {
        if (content.text.empty()) return;
        FormsApClip(face, border.Inset());
        if (shifted) FormsApEmit(face, "1 0 0 1 %d %d cm", {border.width, -border.width});
        FormsApAppend(face, content);
        FormsApRestore(face);
    }

    LumDoc* doc;
    FormsApBuilder blank;
    FormsBorder border;
    WidgetColors colors;
    FormsTextAppearance appearance;
};

LumObj PushButtonForm(LumObj annot, bool pressed) {
    const ButtonLook look(annot);
    if (!look.HasSize()) return {};
    std::string caption = pressed ? FormsGetMKText(annot, names::AC) : "";
    if (caption.empty()) caption = FormsGetMKText(annot, names::CA);
    LumObj icon = pressed ? FormsGetMKEntry(annot, names::IX) : LumObj();
    if (!IsStream(icon)) icon = FormsGetMKEntry(annot, names::I);

    FormsApBuilder face = look.blank, content = look.blank;
    FormsApRectBorder(face, look.border, look.colors, pressed);
    FormsApCaptionIcon(content, look.border.Inset(), FormsGetMKInteger(annot, names::TP, kCaptionOnly), icon,
                       look.appearance, caption, false);
    look.PutInside(face, content, pressed);
    return FormsApMakeForm(look.doc, face);
}

// Draws a check box or a radio button, and returns the form XObject. A radio button whose mark is the dot is
// round.
LumObj ToggleForm(const ButtonLook& look, bool radio, const std::string& mark, bool on, bool pressed) {
    WidgetColors colors = look.colors;
    if (pressed && !colors.background.Present()) colors.background = Rgb(kFixedOne, kFixedOne, kFixedOne);
    const bool round = radio && mark.starts_with(kDot);
    FormsApBuilder face = look.blank;
    (round ? FormsApRoundBorder : FormsApRectBorder)(face, look.border, colors, pressed);

    if (on && round) {
        const Fixed x = face.rect.right / 2, y = face.rect.top / 2;
        FormsApSetColor(face, look.appearance.fillColor, true);
        FormsApCircle(face, x, y, (std::min(x, y) - look.border.Inset()) / 2, "f");
    } else if (on) {
        FormsApBuilder content = look.blank;
        const FormsTextAppearance glyph = {.fillColor = look.appearance.fillColor,
                                           .font = names::ZapfDingbats};
        FormsApCaptionIcon(content, look.border.Inset(), kCaptionOnly, {}, glyph, mark, true);
        look.PutInside(face, content, pressed && !radio && look.border.style == kBorderBeveled);
    }
    return FormsApMakeForm(look.doc, face);
}

// Returns the name of the widget's on state. If FormsWidgetGetOnState finds none, this is the widget's
// present state or else `valueOfCheckBox`. If these are missing or Off, returns On.
RTAtom OnStateFor(LumObj annot, RTAtom valueOfCheckBox) {
    for (RTAtom state : {FormsWidgetGetOnState(annot), FormsWidgetGetState(annot), valueOfCheckBox}) {
        if (state != kNoAtom && state != names::Off) return state;
    }
    return names::On;
}

void MakeToggleAppearances(LumObj annot, bool radio, RTAtom value) {
    const RTAtom on = OnStateFor(annot, radio ? kNoAtom : value);
    std::string mark = FormsGetMKText(annot, names::CA);
    if (mark.empty() && IsStream(FormsWidgetGetAppearance(names::N, on, annot)))
        return; // The widget's own appearance already has a mark.
    if (mark.empty()) mark = radio ? kDot : kCheckMark;

    const ButtonLook look(annot);
    const LumObj normalOn = look.HasSize() ? ToggleForm(look, radio, mark, true, false) : LumObj();
    if (!IsStream(normalOn)) return;
    const LumObj normalOff = ToggleForm(look, radio, mark, false, false);
    const LumObj downOn = ToggleForm(look, radio, mark, true, true);
    const LumObj downOff = ToggleForm(look, radio, mark, false, true);

    if (!Has(annot, names::MK))
        PutOrRemove(annot, names::MK, FormsCopyObject(look.doc, true, FormsGetMK(annot)));
    FormsWidgetSetAppearance(kNoAtom, kNoAtom, annot, {});
    FormsSetAppearance(annot, on, normalOn);
    if (IsStream(normalOff)) FormsSetAppearance(annot, names::Off, normalOff);
    FormsWidgetSetAppearance(names::D, on, annot, downOn);
    FormsWidgetSetAppearance(names::D, names::Off, annot, downOff);
}

void BuildToggleAppearance(LumObj annot, bool radio, RTAtom state, bool rebuild) {
    if (rebuild && IsDict(FormsGetMK(annot))) MakeToggleAppearances(annot, radio, state);
    const bool shown = state != kNoAtom && IsStream(FormsWidgetGetAppearance(names::N, state, annot));
    FormsWidgetClearOnState(annot);
    FormsWidgetSetState(annot, shown ? state : names::Off);
}

} // namespace

void FormsApPushButton(LumObj annot) {
    if (const LumObj form = PushButtonForm(annot, false); IsStream(form))
        FormsSetAppearance(annot, kNoAtom, form);
}

void FormsApPushButtonDown(LumObj annot) {
    FormsApPushButton(annot);
    if (const LumObj form = PushButtonForm(annot, true); IsStream(form))
        FormsWidgetSetAppearance(names::D, kNoAtom, annot, form);
}

void BuildPushButtonAppearance(LumObj annot, RTAtom, bool rebuild, LumObj) {
    if (!rebuild || !IsDict(FormsGetMK(annot))) return;
    (FormsWidgetGetHighlight(annot) == names::P ? FormsApPushButtonDown : FormsApPushButton)(annot);
}

void BuildRadioButtonAppearance(LumObj annot, RTAtom state, bool rebuild, LumObj) {
    BuildToggleAppearance(annot, true, state, rebuild);
}

void BuildCheckBoxAppearance(LumObj annot, RTAtom state, bool rebuild, LumObj) {
    BuildToggleAppearance(annot, false, state, rebuild);
}

} // namespace forms
