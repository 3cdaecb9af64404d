// The procedures that clients have registered for clicks, cursors or drawing, in that order of time.
// Internal to viewer.
#pragma once

#include "viewer/base/calls.h"

#include <algorithm>
#include <vector>

namespace viewer {

template <class Procedure> class UIProcList {
public:
    void Add(Procedure procedure, RTWord clientData) {
        if (procedure) entries_.push_back({procedure, clientData});
    }

    // Its first entry, whatever the client data.
    void Remove(Procedure procedure) {
        const auto place = std::ranges::find(entries_, procedure, &Entry::procedure);
        if (place != entries_.end()) entries_.erase(place);
    }

    // Calls ask(procedure, clientData) for each until that returns true, and returns whether it did. An
    // error counts as false. The procedures may add and remove entries.
    template <class Ask> bool Until(Ask ask) const {
        for (const Entry& entry : std::vector(entries_)) {
            const bool isListed = std::ranges::count(entries_, entry) > 0;
            if (isListed && Guarded([&]() -> bool { return ask(entry.procedure, entry.clientData); }))
                return true;
        }
        return false;
    }

private:
    struct Entry {
        Procedure procedure;
        RTWord clientData;
        friend bool operator==(const Entry&, const Entry&) = default;
    };
    std::vector<Entry> entries_;
};

} // namespace viewer
