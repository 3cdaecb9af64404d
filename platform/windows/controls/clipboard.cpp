#include "platform/windows/controls/clipboard.h"

#include "platform/control/memory.h"
#include "platform/windows/desk.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/metafile.h"
#include "platform/windows/drawing/space.h"
#include "platform/windows/message.h"
#include "platform/windows/screen.h"

#include <chrono>
#include <cstring>
#include <map>

namespace platform {

namespace {

struct Entry {
    uintptr_t data;
    uint32_t flags;
};

struct Clipboard {
    std::mutex mutex;
    std::condition_variable closed;
    const Thread* opener = nullptr;
    int depth = 0;
    std::map<uint32_t, Entry> entries;
    std::string shared; // the text as the host has it from us
    HWND viewer = 0;
    bool changed = false;
};
Clipboard& TheClipboard() {
    static auto* clipboard = new Clipboard;
    return *clipboard;
}

void Release(uint32_t format, const Entry& entry) {
    if (entry.flags & CFI_POINTER) {
        Free(reinterpret_cast<void*>(entry.data));
    } else if (format == CF_BITMAP) {
        GpiDeleteBitmap(HBITMAP(entry.data));
    } else if (format == CF_METAFILE) {
        Lock lock(TheDesk().mutex);
        Objects().recordings.erase(HMF(entry.data));
    }
}

void Clear(Clipboard& clipboard) {
    for (const auto& [format, entry] : clipboard.entries) Release(format, entry);
    clipboard.entries.clear();
}

// Lines end in CR LF inside, and in LF on the host.
std::string HostLines(std::string text) {
    std::erase(text, '\r');
    return text;
}
std::string OwnLines(const std::string& text) {
    std::string lines;
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] == '\n' && (i == 0 || text[i - 1] != '\r')) lines += '\r';
        lines += text[i];
    }
    return lines;
}

// Takes over what another program of the host has put there since we did.
void Refresh(Clipboard& clipboard) {
    std::string host = HostText();
    if (host == clipboard.shared) return;
    clipboard.shared = host;
    Clear(clipboard);
    if (host.empty()) return;
    std::string text = OwnLines(host);
    auto* copy = static_cast<char*>(Allocate(text.size() + 1));
    if (!copy) return;
    std::memcpy(copy, text.c_str(), text.size() + 1);
    clipboard.entries[CF_TEXT] = {reinterpret_cast<uintptr_t>(copy), CFI_POINTER};
}

// The clipboard, for the thread that has it open.
Clipboard* Opened() {
    Clipboard& clipboard = TheClipboard();
    std::lock_guard lock(clipboard.mutex);
    if (clipboard.opener == &ThisThread()) return &clipboard;
    Fail(PMERR_INVALID_PARAMETER);
    return nullptr;
}

class Open {
public:
    Open() : open_(WinOpenClipbrd()) {}
    ~Open() {
        if (open_) WinCloseClipbrd();
    }
    explicit operator bool() const { return open_; }

private:
    bool open_;
};

} // namespace

bool PutClipboardText(const std::string& text) {
    Open open;
    if (!open || !WinEmptyClipbrd()) return false;
    void* copy = Allocate(text.size() + 1);
    if (!copy) return false;
    std::memcpy(copy, text.c_str(), text.size() + 1);
    return WinSetClipbrdData(reinterpret_cast<uintptr_t>(copy), CF_TEXT, CFI_POINTER);
}

std::string ClipboardText() {
    Open open;
    auto* text = open ? reinterpret_cast<const char*>(WinQueryClipbrdData(CF_TEXT)) : nullptr;
    return text ? text : "";
}

bool RefineClipboardText(const std::string& utf8) {
    Clipboard* clipboard = Opened();
    if (!clipboard || !clipboard->entries.contains(CF_TEXT)) return false;
    SetHostUtf8(HostLines(utf8));
    clipboard->shared = HostText();
    return true;
}

bool HasClipboardText() {
    Open open;
    uint32_t flags;
    return open && WinQueryClipbrdFmtInfo(CF_TEXT, &flags);
}

} // namespace platform

using namespace platform;

void* WinAllocClipbrdMem(size_t size) { return AllocateCleared(size); }

bool WinOpenClipbrd() {
    Clipboard& clipboard = TheClipboard();
    {
        std::unique_lock lock(clipboard.mutex);
        const Thread* self = &ThisThread();
        // A program that never closes it must not stop the others for good.
        if (!clipboard.closed.wait_for(lock, std::chrono::seconds(5),
                                       [&] { return !clipboard.opener || clipboard.opener == self; }))
            return Fail(PMERR_INVALID_PARAMETER);
        clipboard.opener = self;
        if (clipboard.depth++ > 0) return true;
    }
    Refresh(clipboard);
    return true;
}

bool WinCloseClipbrd() {
    Clipboard* clipboard = Opened();
    if (!clipboard) return false;
    HWND viewer = 0;
    {
        std::lock_guard lock(clipboard->mutex);
        if (--clipboard->depth > 0) return true;
        clipboard->opener = nullptr;
        if (std::exchange(clipboard->changed, false)) viewer = clipboard->viewer;
    }
    clipboard->closed.notify_one();
    if (viewer) WinPostMsg(viewer, WM_DRAWCLIPBOARD, 0, 0);
    return true;
}

bool WinEmptyClipbrd() {
    Clipboard* clipboard = Opened();
    if (!clipboard) return false;
    Clear(*clipboard);
    clipboard->shared.clear();
    clipboard->changed = true;
    SetHostText("");
    return true;
}

bool WinSetClipbrdData(uintptr_t data, uint32_t format, uint32_t flags) {
    Clipboard* clipboard = Opened();
    if (!clipboard || !data || !format || !(flags & (CFI_POINTER | CFI_HANDLE)))
        return Fail(PMERR_INVALID_PARAMETER);
    if (auto old = clipboard->entries.find(format); old != clipboard->entries.end())
        Release(format, old->second);
    clipboard->entries[format] = {data, flags};
    clipboard->changed = true;
    if (format == CF_TEXT) {
        SetHostText(HostLines(reinterpret_cast<const char*>(data)));
        clipboard->shared = HostText(); // as it comes back
    }
    return true;
}

uintptr_t WinQueryClipbrdData(uint32_t format) {
    Clipboard* clipboard = Opened();
    if (!clipboard) return 0;
    auto found = clipboard->entries.find(format);
    return found == clipboard->entries.end() ? 0 : found->second.data;
}

bool WinQueryClipbrdFmtInfo(uint32_t format, uint32_t* flags) {
    Clipboard* clipboard = Opened();
    if (!clipboard) return false;
    auto found = clipboard->entries.find(format);
    if (found == clipboard->entries.end()) return false;
    *flags = found->second.flags;
    return true;
}

bool WinSetClipbrdViewer(HWND window) {
    std::lock_guard lock(TheClipboard().mutex);
    TheClipboard().viewer = window;
    return true;
}

HWND WinQueryClipbrdViewer() {
    std::lock_guard lock(TheClipboard().mutex);
    return WinIsWindow(TheClipboard().viewer) ? TheClipboard().viewer : 0;
}
