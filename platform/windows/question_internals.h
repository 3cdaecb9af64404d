// Decides which clicks and keys questions accept (question.cpp). See question.h.
//
// Call these functions with the desk's lock, except those marked otherwise.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// Records which parts of the question windows (WS_QUESTION) the user can see now. Call this when everything
// that was painted has been shown.
void QuestionsShown();
// Tells the question windows about a click or key. Questions that the user has not had time to see wait
// longer. `target` is the window of any process that gets the input, or null.
void NotePress(const Window* target, const Input& input);
// Whether the question window that contains `target` does not accept `input` yet. A question that is hidden
// or lies below another question accepts no keys. It comes forward instead.
bool ComesTooEarly(const Window* target, const Input& input);
// Returns the milliseconds until all visible question windows of this process accept clicks and keys.
uint32_t TimeOfQuestions();
// Records that a question window has become active. Does nothing if `window` is not in a question window.
// Call this without the lock.
void QuestionActivated(HWND window);

} // namespace platform
