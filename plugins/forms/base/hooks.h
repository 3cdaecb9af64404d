// The lists of procedures that run at the events of plugins/forms/forms.h.
#pragma once

#include "plugins/forms/forms.h"

#include <vector>

namespace forms {

class FormsHookList {
public:
    int32_t Add(FormsHookProc hook, FormsHookFailureProc failure, RTWord clientData);
    void Remove(int32_t id); // raises kErrorBadParameter for an unknown one

    // The oldest first. If a hook raises an error, it and the hooks before it are notified, and the
    // error is raised again. Hooks may be added and removed meanwhile.
    void Run(FormsEvent& event) const;

private:
    struct Entry {
        FormsHookProc hook;
        FormsHookFailureProc failure;
        RTWord clientData;
        int32_t id;
    };
    std::vector<Entry> entries_; // with rising numbers
    int32_t lastId_ = 0;
};

void FormsHookListRun(FormsHookIndex list, FormsEvent& event);
void DestroyHookLists();

} // namespace forms
