// Lists of registered procedures for clicks, pointer movements or drawing. The oldest is first.
// Internal to viewer.
#pragma once

#include "viewer/page/internals.h"

#include <algorithm>
#include <vector>

namespace viewer {

template <class Procedure> using UIProcList = std::vector<std::pair<Procedure, RTWord>>;

template <class Procedure>
void UIProcListAdd(UIProcList<Procedure>* list, Procedure procedure, RTWord clientData) {
    if (procedure) list->emplace_back(procedure, clientData);
}

// Removes the first entry with this procedure, whatever its client data is.
template <class Procedure> void UIProcListRemove(UIProcList<Procedure>* list, Procedure procedure) {
    const auto place = std::ranges::find(*list, procedure, &UIProcList<Procedure>::value_type::first);
    if (place != list->end()) list->erase(place);
}

// Calls `ask` with each procedure of the list and its client data, until `ask` returns true or the document
// of the page view has been closed. Returns false if neither happens. If `ask` raises an error, continues
// with the next procedure. The procedures may add and remove entries.
template <class Procedure, class Ask>
bool AskInTurn(const UIProcList<Procedure>& list, UIPageView* pageView, Ask ask) {
    const Attachment attached(pageView);
    return std::ranges::any_of(UIProcList<Procedure>(list), [&](const auto& entry) {
        if (!std::ranges::count(list, entry)) return false;
        return Guarded([&]() -> bool { return ask(entry.first, entry.second); }) || !attached;
    });
}

} // namespace viewer
