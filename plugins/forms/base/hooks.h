// The lists of hooks: callbacks that run at the events of plugins/forms/forms.h.
#pragma once

#include "plugins/forms/forms.h"

#include <vector>

namespace forms {

class FormsHookList {
public:
    int32_t Add(FormsHookProc hook, FormsHookFailureProc failure, RTWord clientData);
    void Remove(int32_t id); // raises kErrorBadParameter if there is no such hook

    // Calls the hooks, the oldest first. If one raises an error, its failure callback and those of the hooks
    // before it are called, and the error is raised again. Hooks may be added and removed meanwhile.
    void Run(FormsEvent& event) const;

private:
    struct Entry {
        FormsHookProc hook;
        FormsHookFailureProc failure;
        RTWord clientData;
        int32_t id;
    };
    std::vector<Entry> entries_; // sorted by `id`
    int32_t lastId_ = 0;
};

void FormsHookListRun(FormsHookIndex list, FormsEvent& event);
void DestroyHookLists();

} // namespace forms
