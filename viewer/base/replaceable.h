// The five operations that plug-ins can replace in the table "PdScreen". The viewer itself calls them
// through the table, so that a replacement takes effect everywhere:
//
//     RTBool UIDocClose(UIDoc* doc, RTBool noAsk) {
//         return Current(kEntryDocClose, DEFAULTUIDocClose)(doc, noAsk);
//     }
#pragma once

#include "support/extensions/hft.h"

namespace viewer {

enum ReplaceableEntry : int32_t {
    kEntryAlert = 4,
    kEntryAppCanQuit = 11,
    kEntryDocOpenFromFileWithParams = 44,
    kEntryDocClose = 47,
    kEntryPageViewGetNextView = 234,
};

// The table "PdScreen" of functions for plug-ins, or null if no plug-in has asked for it yet.
inline HFT pdScreenTable;

// Returns the procedure that `entry` of pdScreenTable now holds, or `builtIn` if there is no table yet.
template <class Procedure> Procedure* Current(ReplaceableEntry entry, Procedure* builtIn) {
    bool valid = pdScreenTable && HFTSelectorIsValid(pdScreenTable, entry);
    return valid ? reinterpret_cast<Procedure*>(pdScreenTable[entry]) : builtIn;
}

} // namespace viewer
