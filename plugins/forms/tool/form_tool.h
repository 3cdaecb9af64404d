// The form tool, with which a host that can edit lays out the widgets of a form.
#pragma once

#include "viewer/base/types.h"

#include <optional>

namespace forms {

void RegisterFormTool(bool canEdit);
void UnloadFormTool();

enum ToolPointer { kPointerCopy = 204, kPointerMove = 205, kPointerTabOrder = 422 };
void ShowToolPointer(ToolPointer pointer);

// The place in the order of tabs that the next clicked widget gets, while the user sets this order.
inline std::optional<int32_t> gNextTabPlace;
void EndTabOrderMode(UIPageView* pageView);
void InvalidateWidgets(UIPageView* pageView); // draws the widgets on all visible pages again

} // namespace forms
