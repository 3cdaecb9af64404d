// Widget annotations: their fields, appearance streams, states and highlight modes. An annotation is passed
// as its dictionary. The document model is notified of changes to appearances and states.
#pragma once

#include "plugins/forms/model/field.h"

#include <functional>

namespace forms {

inline constexpr uint32_t kAnnotInvisibleAndHidden = 0x3;

bool IsWidgetDict(LumObj obj);
LumObj FormsFieldGetAnnot(FormField* field);  // null unless the field is a widget
FormField* FormsFieldFromAnnot(LumObj annot); // null if `annot` is not a widget of a field

// FormsWidgetGetAppearance returns an appearance of a widget, or null. `kind` is N (normal), R (rollover) or
// D (down). If `state` is kNoAtom, returns the whole entry. If the widget has a single stream for all states,
// FormsWidgetGetAppearance returns this stream for every state, but FormsWidgetHasAppearance returns false
// for every state except kNoAtom.
LumObj FormsWidgetGetAppearance(RTAtom kind, RTAtom state, LumObj annot);
bool FormsWidgetHasAppearance(LumObj annot, RTAtom kind, RTAtom state); // kNoAtom as `kind`: any kind
// Stores `value` as an appearance of a widget. If `value` is null, removes that appearance. If `kind` is
// kNoAtom, removes all appearances.
void FormsWidgetSetAppearance(RTAtom kind, RTAtom state, LumObj annot, LumObj value);

RTAtom FormsWidgetGetState(LumObj annot); // AS, or kNoAtom
void FormsWidgetSetState(LumObj annot, RTAtom state);

RTAtom FormsWidgetGetHighlight(LumObj annot); // I (invert) if the widget has no entry H
void FormsWidgetSetHighlight(LumObj annot, RTAtom mode);

// Calls `change`, and notifies the document model before and after it. If `change` raises an error, this is
// raised again after the second notification.
void AnnounceChange(LumObj annot, RTAtom key, const std::function<void()>& change);

} // namespace forms
