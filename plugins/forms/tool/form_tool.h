// The form tool, with which a host that can edit lays out the widgets of a form.
#pragma once

#include "viewer/base/types.h"

#include <optional>

namespace forms {

void RegisterFormTool(bool canEdit);
void UnloadFormTool();

enum ToolPointer { kPointerCopy = 204, kPointerMove = 205, kPointerTabOrder = 422 };
void ShowToolPointer(ToolPointer pointer);

// The place in the tab order that the next clicked widget gets. It is set only while the user determines the
// tab order by clicks.
inline std::optional<int32_t> gNextTabPlace;
void EndTabOrderMode(UIPageView* pageView);
void InvalidateWidgets(UIPageView* pageView); // draws the widgets on all visible pages again

} // namespace forms
