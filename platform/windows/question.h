// Questions: windows that ask for a decision without having been called for by the user. Neither the second
// half of a double click nor a letter that was typed for another window must answer them. So a question
// accepts clicks and keys only after the user has had time to see it:
//
//  - It must have been painted and shown for 0.7 s. This time starts again when more of the question becomes
//    visible. But it does not start again for clicks if a click has brought the host's window forward,
//    because the user could see the question before that click.
//  - The time also starts again with each click or key that comes too early, even for another window: a user
//    who keeps clicking or typing has not read the question.
//  - For keys, the question and the host's window must also have been active for 0.7 s.
//  - A click or key that the question does not accept yet is lost. The buttons look disabled until the time
//    is over. A key that is held down counts from the moment at which it went down.
//  - Esc is accepted as soon as the question is shown, and so is text for an entry field.
//  - A key never answers a question that is hidden or lies below another question. It only brings the
//    question forward.
//
// Message boxes with several buttons are questions, even after a command. Other questions are the dialogs
// whose layout says `question`, and those that open because an untrusted document wants it.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

inline constexpr uint32_t WS_QUESTION = 0x00800000; // a style of questions, set when they are created
inline constexpr uint32_t CS_TEXT = 0x8; // a class style: typed characters become the window's text

inline constexpr uint32_t WM_PRESSLOST = 0x5B; // posted to a question that has lost a click or key

namespace platform {

// Returns for how many milliseconds a question window (WS_QUESTION) still ignores input, because the user has
// clicked or typed before there was time to read the question. It does not matter for which window this click
// or key was. `window` is the question window or a window inside it.
//
// Returns 0 if there was no such click or key, or if `window` is not in a question window.
VELX_TYPE uint32_t WaitAfterLostPress(uint32_t window);

// Sets a function that returns whether the program is performing an action of an untrusted document.
VELX_TYPE void SetDocumentIsCause(bool (*isCause)());
bool DocumentIsCause();

} // namespace platform
