// Questions: windows that ask for a decision without having been called for by the user. The second half of a
// double click must not answer a question that the first half has opened, and neither must a letter that was
// typed for another window. So a question accepts clicks and keys only after the user has had time to see it:
//
//  - It must have been painted and shown for 0.7 s. The time starts again when more of the question can be
//    seen, because a window over it has closed or the host's window has come forward. The click that has
//    brought the host's window forward does not have to wait for that. The time also starts again with each
//    click or key that comes too early, even if that is for another window: a user who keeps clicking or
//    typing has not read the question.
//  - For keys, the question must also have been the active window for 0.7 s, and the host's window must have
//    been active for that time.
//  - A click or key that comes too early is lost. The buttons look disabled until the time is over. A key
//    that is held down counts from the moment at which it went down.
//  - Esc is accepted as soon as the question is shown, and so is text that the user types into an entry
//    field.
//  - A key never answers a question that is hidden or lies below another question. It only brings the
//    question forward.
//
// Message boxes with several buttons are questions, even after a command: the user has asked for a deletion,
// but not for the question about it. Other questions are the dialogs whose layout says `question`, and all
// dialogs that open because an untrusted document wants it. Any other dialog accepts input at once. In a test
// script, `idle` waits until all visible questions accept input.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

inline constexpr uint32_t WS_QUESTION = 0x00800000; // a style of questions, set when they are created
inline constexpr uint32_t CS_TEXT = 0x8; // a class style: typed characters become the window's text

inline constexpr uint32_t WM_PRESSLOST = 0x5B; // posted to a question that has lost a click or key

namespace platform {

// Returns for how many milliseconds the question that contains `window` will still ignore input, after a
// click or key has come too early. Returns 0 if the question accepts input, or if no click or key has come
// too early.
VELX_TYPE uint32_t WaitAfterLostPress(uint32_t window);

// Sets a function that returns whether the program is performing an action of an untrusted document, such as
// that of a link. The user may have started this action with a click in the document.
VELX_TYPE void SetDocumentIsCause(bool (*isCause)());
bool DocumentIsCause();

} // namespace platform
