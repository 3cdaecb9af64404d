// Widget annotations: their fields, appearance streams, states and highlight modes. An annotation is its
// dictionary. Changes of appearance and state are announced to the document model.
#pragma once

#include "plugins/forms/model/field.h"

#include <functional>

namespace forms {

inline constexpr uint32_t kAnnotInvisibleAndHidden = 0x3;

bool IsWidgetDict(LumObj obj);
LumObj FormsFieldGetAnnot(FormField* field);  // null unless the field is a widget
FormField* FormsFieldFromAnnot(LumObj annot); // finds or builds it; null unless it is valid

// `kind` is N, R or D, and `state` may be kNoAtom. A single stream serves every state when it is fetched,
// but does not count as an appearance of that state.
LumObj FormsWidgetGetAppearance(RTAtom kind, RTAtom state, LumObj annot);
bool FormsWidgetHasAppearance(LumObj annot, RTAtom kind, RTAtom state); // kind kNoAtom: any
// A null value removes the appearance; the kind kNoAtom removes them all.
void FormsWidgetSetAppearance(RTAtom kind, RTAtom state, LumObj annot, LumObj value);

RTAtom FormsWidgetGetState(LumObj annot); // AS, or kNoAtom
void FormsWidgetSetState(LumObj annot, RTAtom state);

RTAtom FormsWidgetGetHighlight(LumObj annot); // I if it says nothing
void FormsWidgetSetHighlight(LumObj annot, RTAtom mode);

// Runs a change between the two notifications, and raises its error after the second.
void AnnounceChange(LumObj annot, RTAtom key, const std::function<void()>& change);

} // namespace forms
