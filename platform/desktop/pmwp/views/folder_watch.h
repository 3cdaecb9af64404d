// Tells a window when the host changes the files of some folders. Until then it costs nothing.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/pmwp/views/views.h"

#include <set>

namespace platform::desktop {

class FolderWatch {
public:
    explicit FolderWatch(HWND window) : window_(window) {} // it gets kMessageFilesChanged
    ~FolderWatch() { shown_.clear(), above_.clear(), DropOthers(); }
    FolderWatch(const FolderWatch&) = delete;

    void Add(const std::string& folder); // before it is read, so that no change is missed
    void DropOthers();                   // all that were not added since the last call

private:
    const HWND window_;
    std::set<int> shown_, above_;
};

} // namespace platform::desktop
