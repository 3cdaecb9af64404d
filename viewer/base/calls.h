// Calls external code: the shell's servers and the procedures of clients.
//
//     CallSlot(server, &UIAppServer::quit);                           // nothing without server or slot
//     ticks = CallSlotOr(12, server, &UIAppServer::getDrawingTicks);  // 12 without
//     handled = Guarded([&] { return tool->DoClick(tool, x, y); });   // false when it raises
//     size = GuardedSlot(viewClass, &UIViewHandler::GetValue, view, tag);
#pragma once

#include "support/error.h"

#include <type_traits>

namespace viewer {

template <class Table, class Procedure> bool HasSlot(const Table* table, Procedure Table::*slot) {
    return table && table->*slot;
}

// Returns zero, false or null when the table or the slot is missing.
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

// Runs the work in an exception frame of its own. An error is dropped, and the result is the fallback.
template <class Work> auto GuardedOr(std::invoke_result_t<Work> fallback, Work&& work) {
    RTIgnoreErrors([&] { fallback = work(); });
    return fallback;
}

// The same with zero, false or null as the fallback, and for work without a result.
template <class Work> auto Guarded(Work&& work) {
    if constexpr (std::is_void_v<std::invoke_result_t<Work>>)
        RTIgnoreErrors(work);
    else
        return GuardedOr({}, work);
}

// CallSlot inside Guarded.
template <class Table, class Result, class... Parameters>
Result GuardedSlot(const Table* table, Result (*Table::*slot)(Parameters...),
                   std::type_identity_t<Parameters>... arguments) {
    if (!HasSlot(table, slot)) return Result();
    return Guarded([&] { return (table->*slot)(arguments...); });
}

// Addresses as client data and view values, and back.
template <class T> RTWord ToWord(T* address) { return reinterpret_cast<RTWord>(address); }
template <class Pointer> Pointer FromWord(RTWord word) { return reinterpret_cast<Pointer>(word); }

} // namespace viewer
