// Questions: windows that offer a choice. The second half of a double click must not answer what the first
// one has raised, nor a letter that was typed for another window. So a question takes clicks and keys only
// after the user has had time to see it:
//
//  - All of it has been painted and shown for 0.7 s. The time starts again when more of it can be seen,
//    because a window over it has closed or the host's window has come up.
//  - For keys, it has also been the active window for so long.
//  - A press that comes too early is lost, and so are those that follow it closely: a user who is still
//    typing has not read the question. A key that is held down counts from the moment of its press.
//  - Esc counts as soon as the question is shown, and so does what is typed into a field.
//
// Message boxes with several buttons are questions, and so are dialogs whose layout says `question`. In a
// script, `idle` waits until the questions that show take input.
#pragma once

#include <cstdint>

inline constexpr uint32_t WS_QUESTION = 0x00800000; // from the window's creation on
inline constexpr uint32_t CS_TEXT = 0x8;            // of a class: typed characters become the window's text
