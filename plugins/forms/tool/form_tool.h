// The form tool, with which the widgets of a form are laid out. Only a host that can edit offers it.
#pragma once

#include "viewer/base/types.h"

#include <optional>

namespace forms {

void RegisterFormTool(bool canEdit);
void UnloadFormTool();

enum ToolPointer { kPointerCopy = 204, kPointerMove = 205, kPointerTabOrder = 422 };
void ShowToolPointer(ToolPointer pointer);

// While the order of tabs is being set: the place that the next widget which is clicked gets.
inline std::optional<int32_t> gNextTabPlace;
void EndTabOrderMode(UIPageView* pageView);
void InvalidateWidgets(UIPageView* pageView); // those of the visible pages

} // namespace forms
