// Widget annotations, which are passed as dictionaries. The document model is notified of changes to their
// appearances and states.
#pragma once

#include "plugins/forms/model/field.h"

#include <functional>

namespace forms {

inline constexpr uint32_t kAnnotInvisibleAndHidden = 0x3;

bool IsWidgetDict(LumObj obj);
LumObj FormsFieldGetAnnot(FormField* field);  // null unless the field is a widget
FormField* FormsFieldFromAnnot(LumObj annot); // null if `annot` is not a widget of a field

// Returns the appearance of a widget in `state`, or null if there is none. `kind` is N (normal), R (rollover)
// or D (down). If the widget has a single stream for all states, returns this stream. If `state` is kNoAtom,
// and the widget has a dictionary with an appearance for each state, returns this dictionary.
LumObj FormsWidgetGetAppearance(RTAtom kind, RTAtom state, LumObj annot);
// Whether a widget has a separate appearance for `state`. `kind` is N (normal), R (rollover) or D (down). If
// `state` is kNoAtom, any appearance of this kind counts. If `kind` is kNoAtom, any appearance at all counts.
bool FormsWidgetHasAppearance(LumObj annot, RTAtom kind, RTAtom state);
// Stores `value` as an appearance of a widget, or removes that appearance if `value` is null. If `kind` is
// kNoAtom, removes all appearances.
void FormsWidgetSetAppearance(RTAtom kind, RTAtom state, LumObj annot, LumObj value);

RTAtom FormsWidgetGetState(LumObj annot); // AS, or kNoAtom
void FormsWidgetSetState(LumObj annot, RTAtom state);

RTAtom FormsWidgetGetHighlight(LumObj annot); // I (invert) if the widget has no entry H
void FormsWidgetSetHighlight(LumObj annot, RTAtom mode);

// Calls `change`, and notifies the document model before and after it, even if `change` raises an error.
void AnnounceChange(LumObj annot, RTAtom key, const std::function<void()>& change);

} // namespace forms
