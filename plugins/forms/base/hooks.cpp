/*
 * Keeps one list of hooks per index and runs a list on request. Callers reach a list through
 * ListAt, which raises an error for an index out of range. Removing a hook takes the id that was
 * returned when it was added, together with the same index.
 */
#include "plugins/forms/base/hooks.h"

#include "support/error.h"

#include <algorithm>

namespace forms {
namespace {

FormsHookList lists[kHookCount];

FormsHookList& ListAt(int32_t index) {
    if (index < 0 || index >= kHookCount) Raise(kErrorBadParameter);
    return lists[index];
}

} // namespace

int32_t FormsHookList::Add(FormsHookProc hook, FormsHookFailureProc failure, RTWord clientData) {
    // Within a list, ids start at 1 and grow, so appending keeps the entries sorted for the binary
    // search in Run.
    entries_.push_back({hook, failure, clientData, lastId_ + 1});
    return ++lastId_;
}

void FormsHookList::Remove(int32_t id) {
    if (!std::erase_if(entries_, [&](const Entry& entry) { return entry.id == id; }))
        Raise(kErrorBadParameter);
}

// The next hook is found by its id, not by its index, because a hook may add or remove entries.
void FormsHookList::Run(FormsEvent& event) const {
    if (entries_.empty()) return;
    const auto walk = [this](int32_t lastId, auto visit) {
        for (int32_t id = 0;;) {
            const auto next = std::ranges::upper_bound(entries_, id, {}, &Entry::id);
            if (next == entries_.end() || next->id > lastId) return;
            id = next->id;
            // Passes a copy, because the hook may change the vector and so invalidate `next`.
            visit(Entry(*next));
        }
    };

    int32_t reached = 0;
    const RTErrorCode error = RTTry([&] {
        // Hooks added during the run get ids above this limit, so they are not called until the
        // next run.
        walk(lastId_, [&](const Entry& entry) {
            reached = entry.id;
            if (entry.hook) entry.hook(&event, entry.clientData);
        });
    });
    if (!error) return;
    // If hook 2 of 3 raises the error, `reached` is 2, so the failure callbacks of 1 and 2 run,
    // but not that of 3.
    walk(reached, [&](const Entry& entry) {
        if (entry.failure) RTIgnoreErrors([&] { entry.failure(error, &event, entry.clientData); });
    });
    Raise(error);
}

void FormsHookListRun(FormsHookIndex list, FormsEvent& event) { ListAt(list).Run(event); }

void DestroyHookLists() { std::ranges::fill(lists, FormsHookList()); }

} // namespace forms

int32_t FormsAddHook(int32_t index, FormsHookProc hook, FormsHookFailureProc failure, RTWord clientData) {
    return forms::ListAt(index).Add(hook, failure, clientData);
}

void FormsRemoveHook(int32_t index, int32_t id) { forms::ListAt(index).Remove(id); }
