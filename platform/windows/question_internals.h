// Decides which clicks and keys a question ignores, because the user has not had time to read it
// (question.cpp). The rules are in question.h.
//
// Call these functions with the desk's lock, except QuestionActivated.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// Records which parts of the question windows (WS_QUESTION) the user can see now. Call this when everything
// that was painted has been shown.
void QuestionsShown();
// Records a click or key. A question window accepts input only after the user has had time to see it. If this
// time is not over yet, it starts again with each click or key that could answer a question, whichever window
// gets it. `target` is the window that gets the input. It can belong to any process, or be null.
void NotePress(const Window* target, const Input& input);
// Whether `input` must be ignored, because `target` is in a question window that does not accept input yet.
// Returns false if `target` is not in a question window. If the question window is hidden or lies below
// another one, returns true for a pressed key, and brings the question window forward.
bool ComesTooEarly(const Window* target, const Input& input);
// Returns the milliseconds until all visible question windows of this process accept clicks and keys.
uint32_t TimeOfQuestions();
// Records that a question window has become active. Does nothing if `window` is not in a question window.
// Call this without the desk's lock.
void QuestionActivated(HWND window);

} // namespace platform
