// The messages between the programs of sessiondemo. The benchmark measures how long they take.
#pragma once

#include "platform/windows/message.h"

enum : uint32_t {
    // The second program of sessiondemo posts this message when its frame is open. The message goes to the
    // window whose handle is the program's argument. mp1: the client window of the frame.
    kReadyMessage = WM_USER,
    kEchoMessage, // returns mp1
    kSumMessage,  // mp1: a shared block. Returns the sum of its 64-bit words
};
