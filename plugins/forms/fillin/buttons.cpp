#include "plugins/forms/fillin/buttons.h"

#include "plugins/forms/actions/triggers.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/fillin/entries.h"
#include "plugins/forms/fillin/feedback.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/look.h"
#include "plugins/forms/widgets/on_screen.h"
#include "viewer/app/app.h"

namespace forms {

static bool IsOn(FormField* field, LumObj states) {
    const LumObj value = FormsFieldGetValue(field);
    const RTAtom state = IsString(value) ? RTAtomFromString(StringText(value).c_str()) : NameOf(value);
    return state != kNoAtom && state != names::Off && Has(states, state);
}

void FormsButtonToggle(LumObj annot) {
    FormField* field = FormsFieldFromAnnot(annot);
    const LumObj states = FormsWidgetGetAppearance(names::N, kNoAtom, annot);
    if (!field || !IsDict(states) || (field->fieldFlags & kFieldPushButton)) return;
    LumObj value;
    if (!IsOn(field, states)) {
        value = LumDirectName(FirstOnState(annot));
        if (NameOf(value) == names::Off) Raise(kErrorBadStructure);
    } else if (field->fieldFlags & kFieldNoToggleToOff) {
        return;
    }
    NoteEntry(annot);
    FormsFieldSetValue(FormsFieldFromAnnot(annot), value);
}

bool FormsButtonDraw(LumObj annot, UIPageView* pageView, bool) {
    DrawAppearance(pageView, CurrentAppearance(annot), annot);
    return true;
}

void FormsButtonKey(LumObj annot, uint16_t key, int16_t) {
    if (key != ' ') return;
    const ViewWatch doc(UIAppGetActiveDoc());
    RunTrigger(doc.Get(), annot, names::U);
    if (doc) FormsButtonToggle(annot);
}

void ButtonClick(LumObj annot, UIPageView*, int16_t, int16_t, int16_t, int16_t) { FormsButtonToggle(annot); }

// Draws the radio button again, even if it was on already. Otherwise it would still look pressed.
void RadioClick(LumObj annot, UIPageView* pageView, int16_t, int16_t, int16_t, int16_t) {
    FormsInvalidateWidget(pageView, annot, 0, kInvalidateWhole);
    FormsButtonToggle(annot);
}

} // namespace forms
