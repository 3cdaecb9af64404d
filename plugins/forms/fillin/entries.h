// What the user enters into a form. This viewer cannot save it, so it asks before discarding it.
#pragma once

#include "viewer/base/types.h"

#include <functional>

namespace forms {

void NoteEntry(LumObj annot);
void StoreEntry(const std::function<void()>& store); // an error is shown, and raised again

bool HasEntriesToLose(UIDoc* doc);

void RegisterCloseQuestion();

} // namespace forms
