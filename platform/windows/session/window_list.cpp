// The window list. The handle of an entry is that of its window.
#include "platform/windows/window_list.h"

#include "platform/control/processes/machine.h"
#include "platform/windows/session/members.h"

using namespace platform;

namespace {

Window* Listed(HSWITCH entry) {
    Window* window = TheDesk().Find(entry);
    return window && window->listing ? window : (Fail(PMERR_INVALID_HANDLE), nullptr);
}

SWCNTRL EntryOf(const Window& window) {
    return {window.handle, window.process ? ProcessWithNumber(window.process) : CurrentProcess(),
            std::max(ProcessOf(window.handle), 1u), window.listing,
            window.listedTitle.empty() ? window.text : window.listedTitle};
}

bool SetListing(HWND handle, uint32_t listing, const std::string& title) {
    Lock lock(TheDesk().mutex);
    Window* window = TheDesk().Find(handle);
    if (!window || !window->queue || !(listing | window->listing)) return Fail(PMERR_INVALID_HWND);
    window->listing = listing, window->listedTitle = title;
    ShareWindow(window);
    return true;
}

// Adds an entry to `entries` for each window inside `parent` that is in the window list.
void List(const Window* parent, std::vector<SWENTRY>* entries) {
    for (const Window* window = parent->top; window; window = window->below) {
        if (window->listing) entries->push_back({window->handle, EntryOf(*window)});
        List(window, entries);
    }
}

} // namespace

HSWITCH WinAddSwitchEntry(const SWCNTRL* entry) {
    const uint32_t listing = entry->uchVisibility ? entry->uchVisibility : uint32_t(SWL_INVISIBLE);
    return SetListing(entry->hwnd, listing, entry->szSwtitle) ? entry->hwnd : 0;
}

bool WinRemoveSwitchEntry(HSWITCH entry) { return SetListing(entry, 0, ""); }

HSWITCH WinQuerySwitchHandle(HWND window) {
    Lock lock(TheDesk().mutex);
    return Listed(window) ? window : 0;
}

bool WinQuerySwitchEntry(HSWITCH entry, SWCNTRL* control) {
    Lock lock(TheDesk().mutex);
    const Window* window = Listed(entry);
    if (window) *control = EntryOf(*window);
    return window;
}

bool WinQuerySwitchList(std::vector<SWENTRY>* entries) {
    Lock lock(TheDesk().mutex);
    entries->clear();
    // Frames under HWND_OBJECT are left out, because the user cannot switch to them.
    List(TheDesk().screen, entries);
    return true;
}

bool WinSwitchToProgram(HSWITCH entry) {
    Lock lock(TheDesk().mutex);
    const Window* window = Listed(entry);
    if (window)
        NotifyToActivate(entry, SWP_SHOW | SWP_ZORDER |
                                    (window->placement & SWP_MINIMIZE ? uint32_t(SWP_RESTORE) : 0));
    return window;
}

// Minimizes the window, and waits until this is done. If the caller then minimizes another window, that one
// finds a free position beside the first one.
bool WinSwitchToProgram2(HSWITCH entry, SwitchAction) {
    {
        Lock lock(TheDesk().mutex);
        const Window* window = Listed(entry);
        if (!window || window->placement & SWP_MINIMIZE) return window;
    }
    return WinSetWindowPos(entry, 0, 0, 0, 0, 0, SWP_MINIMIZE);
}
