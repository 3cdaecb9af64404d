// Questions: windows that offer a choice which the user has not called for. The second half of a double click
// must not answer what the first one has raised, nor a letter that was typed for another window. So a
// question takes clicks and keys only after the user has had time to see it:
//
//  - All of it has been painted and shown for 0.7 s without a press. The time starts again when more of it
//    can be seen, because a window over it has closed or the host's window has come up. So it does with each
//    press that comes too early, wherever that goes: a user who clicks or types on and on has not read it.
//  - For keys, it has also been the active window for so long, in the active window of the host.
//  - A press that comes too early is lost, and the buttons look disabled until the time is over. A key that
//    is held down counts from the moment of its press.
//  - Esc counts as soon as the question is shown, and so does what is typed into a field.
//  - A key never goes to a question that is hidden or below another one. It only brings it forward.
//
// Message boxes with several buttons are questions, even after a command: the user has asked for a deletion,
// not for the question about it. So are dialogs whose layout says `question`, and all that open because an
// untrusted document wants it. Any other dialog takes input at once. In a script, `idle` waits until the
// questions that show take input.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

inline constexpr uint32_t WS_QUESTION = 0x00800000; // from the window's creation on
inline constexpr uint32_t CS_TEXT = 0x8;            // of a class: typed characters become the window's text

inline constexpr uint32_t WM_PRESSLOST = 0x5B; // to a question; the press came too early

namespace platform {

VELX_TYPE uint32_t WaitAfterLostPress(uint32_t window); // until the question around it takes input, or 0

// Has a program tell whether what happens now is the wish of an untrusted document, even if the user has
// clicked there.
VELX_TYPE void SetDocumentIsCause(bool (*isCause)());
bool DocumentIsCause();

} // namespace platform
