// The messages between the programs of sessiondemo. The benchmark measures how long they take.
#pragma once

#include "platform/windows/message.h"

enum : uint32_t {
    // The second program posts this message to the window that it was given. mp1: the client of its frame.
    kReadyMessage = WM_USER,
    kEchoMessage, // returns mp1
    kSumMessage,  // mp1: a shared block. Returns the sum of its 64-bit words
};
