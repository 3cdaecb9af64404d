// Notes whether the user has entered something into a form. The viewer cannot save entries, and asks before
// it discards them.
#pragma once

#include "viewer/base/types.h"

#include <functional>

namespace forms {

void NoteEntry(LumObj annot);
void StoreEntry(const std::function<void()>& store); // shows an error to the user, and raises it again

bool HasEntriesToLose(UIDoc* doc);

void RegisterCloseQuestion();

} // namespace forms
