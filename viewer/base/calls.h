// Calls external code: the shell's servers and the procedures of clients.
//
//     CallSlot(server, &UIAppServer::quit);                           // nothing if server or slot is null
//     ticks = CallSlotOr(12, server, &UIAppServer::getDrawingTicks);  // 12 if server or slot is null
//     handled = Guarded([&] { return tool->DoClick(tool, x, y); });   // false after an error
//     size = GuardedSlot(viewClass, &UIViewHandler::GetValue, view, tag);
#pragma once

#include "support/error.h"

#include <type_traits>

namespace viewer {

template <class Table, class Procedure> bool HasSlot(const Table* table, Procedure Table::*slot) {
    return table && table->*slot;
}

// Calls the procedure `slot` of `table` and returns its result. Returns zero, false or null if `table` or the
// procedure is null.
template <class Table, class Result, class... Parameters>
Result CallSlot(const Table* table, Result (*Table::*slot)(Parameters...),
                std::type_identity_t<Parameters>... arguments) {
    return HasSlot(table, slot) ? (table->*slot)(arguments...) : Result();
}

template <class Table, class Result, class... Parameters>
Result CallSlotOr(std::type_identity_t<Result> fallback, const Table* table,
                  Result (*Table::*slot)(Parameters...), std::type_identity_t<Parameters>... arguments) {
    return HasSlot(table, slot) ? (table->*slot)(arguments...) : fallback;
}

// Calls `work` and returns its result, or `fallback` if `work` raises an error.
template <class Work> auto GuardedOr(std::invoke_result_t<Work> fallback, Work&& work) {
    RTIgnoreErrors([&] { fallback = work(); });
    return fallback;
}

// Calls `work` and returns its result, or zero, false or null if `work` raises an error.
template <class Work> auto Guarded(Work&& work) {
    if constexpr (std::is_void_v<std::invoke_result_t<Work>>)
        RTIgnoreErrors(work);
    else
        return GuardedOr({}, work);
}

// Like CallSlot, but also returns zero, false or null if the procedure raises an error.
template <class Table, class Result, class... Parameters>
Result GuardedSlot(const Table* table, Result (*Table::*slot)(Parameters...),
                   std::type_identity_t<Parameters>... arguments) {
    if (!HasSlot(table, slot)) return Result();
    return Guarded([&] { return (table->*slot)(arguments...); });
}

// ToWord and FromWord convert addresses to and from RTWord, the type of client data and of the values of
// views.
template <class T> RTWord ToWord(T* address) { return reinterpret_cast<RTWord>(address); }
template <class Pointer> Pointer FromWord(RTWord word) { return reinterpret_cast<Pointer>(word); }

} // namespace viewer
