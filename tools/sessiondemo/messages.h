// The messages of sessiondemo, whose time the benchmark measures.
#pragma once

#include "platform/windows/message.h"

enum : uint32_t {
    kReadyMessage = WM_USER, // posted by the second program to the window that it was given. mp1: its client
    kEchoMessage,            // returns mp1
    kSumMessage,             // mp1: a shared block. Returns the sum of its 64-bit words
};
