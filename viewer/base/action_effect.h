// What an action does outside its document. The gate (viewer/app/gate.h) uses this to decide which actions a
// document may perform by itself.
#pragma once

#include <cstdint>

enum UIActionEffect : int32_t {
    kEffectUnknown,   // unknown, because the handler does not say it
    kEffectInside,    // nothing: the action changes only the view of the document, or its contents
    kEffectCommand,   // runs a menu command
    kEffectOpens,     // opens a web address, an e-mail or another document
    kEffectStarts,    // starts a program
    kEffectSends,     // sends data to an address
    kEffectReads,     // reads a file of this machine
    kEffectClipboard, // reads or replaces what the user has copied
};
