// The procedures that clients have registered for clicks, cursors or drawing, the oldest first.
// Internal to viewer.
#pragma once

#include "viewer/base/calls.h"

#include <algorithm>
#include <vector>

namespace viewer {

template <class Procedure> using UIProcList = std::vector<std::pair<Procedure, RTWord>>; // with client data

template <class Procedure>
void UIProcListAdd(UIProcList<Procedure>* list, Procedure procedure, RTWord clientData) {
    if (procedure) list->emplace_back(procedure, clientData);
}

// Its first entry, whatever the client data.
template <class Procedure> void UIProcListRemove(UIProcList<Procedure>* list, Procedure procedure) {
    const auto place = std::ranges::find(*list, procedure, &UIProcList<Procedure>::value_type::first);
    if (place != list->end()) list->erase(place);
}

// Calls ask(procedure, clientData) for each until that returns true, and returns whether it did. An error
// counts as false. The procedures may add and remove entries.
template <class Procedure, class Ask> bool AskInTurn(const UIProcList<Procedure>& list, Ask ask) {
    return std::ranges::any_of(UIProcList<Procedure>(list), [&](const auto& entry) {
        return std::ranges::count(list, entry) > 0 &&
               Guarded([&]() -> bool { return ask(entry.first, entry.second); });
    });
}

} // namespace viewer
