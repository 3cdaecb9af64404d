// The process that owns the screen has the clipboard. The others update a copy when they read the clipboard,
// and send a changed copy back when they close it. They do not fetch contents that they are about to replace,
// because another program may need seconds to deliver a long text.
//
// New contents are passed to the host when the clipboard is closed, only once for each copy command: a
// Wayland host ignores the second change after a key press or click, and then forgets the first one.
#include "platform/windows/controls/clipboard.h"

#include "platform/control/files/shown_names.h"
#include "platform/control/memory.h"
#include "platform/control/text/look_alikes.h"
#include "platform/windows/desk.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/metafile.h"
#include "platform/windows/drawing/space.h"
#include "platform/windows/host/host_clipboard.h"
#include "platform/windows/message.h"
#include "platform/windows/screen.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session/members.h"

#include <atomic>
#include <chrono>
#include <cstring>
#include <malloc.h>
#include <map>
#include <thread>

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
    std::string exactText;  // UTF-8 text for the host; CF_TEXT may lack some of its characters
    std::string shared;     // the host's text when it was last set or read
    uint64_t version = 0;   // increases with every change; shows whether a copy is current
    bool isCurrent = false; // whether the entries were updated or replaced since the last opening
    std::atomic<bool> isFetching{false};
    bool changed = false;
    bool isNewToHost = false; // whether the host must be informed of a change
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
    clipboard.exactText.clear();
}

// Line ends are CR LF inside the system and LF on the host.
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

// Takes over the host's text if another program of the host has copied something new.
void Refresh(Clipboard& clipboard) {
    const std::string host = HostUtf8();
    if (!HostPictureWasReplaced() && host == clipboard.shared) return;
    clipboard.shared = host;
    clipboard.version++;
    Clear(clipboard);
    if (host.empty()) return;
    std::string text = OwnLines(FromUtf8Loosely(host));
    auto* copy = static_cast<char*>(Allocate(text.size() + 1));
    if (!copy) return;
    std::memcpy(copy, text.c_str(), text.size() + 1);
    clipboard.entries[CF_TEXT] = {reinterpret_cast<uintptr_t>(copy), CFI_POINTER};
    clipboard.exactText = host;
}

// Returns the names behind the aliases in the copied text. An alias replaces a name that the code page cannot
// express. Other processes may not know the alias, so they need the name, too.
std::set<std::string> NamesInText(const Clipboard& clipboard) {
    const auto text = clipboard.entries.find(CF_TEXT);
    const bool isThere = text != clipboard.entries.end() && text->second.flags & CFI_POINTER;
    return isThere ? NamesBehind(reinterpret_cast<const char*>(text->second.data)) : std::set<std::string>();
}

void PackEntries(const Clipboard& clipboard, Packet& packet) {
    const std::set<std::string> names = NamesInText(clipboard);
    packet.Write(clipboard.exactText, clipboard.isNewToHost, uint32_t(names.size()));
    for (const std::string& name : names) packet.Write(name);
    Lock lock(TheDesk().mutex);
    for (const auto& [format, entry] : clipboard.entries) {
        if (entry.flags & CFI_POINTER) {
            char* bytes = reinterpret_cast<char*>(entry.data);
            packet.Write(format, entry.flags, std::string_view(bytes, malloc_usable_size(bytes)));
        } else if (auto* bitmap =
                       format == CF_BITMAP ? FindObject(Objects().bitmaps, HBITMAP(entry.data)) : nullptr) {
            packet.Write(format, entry.flags);
            PackImage(packet, (*bitmap)->pixels.get());
        } else if (auto* pictures =
                       format == CF_METAFILE ? FindObject(Objects().recordings, HMF(entry.data)) : nullptr) {
            packet.Write(format, entry.flags, EncodeRecording(*pictures));
        }
    }
}

// Reads the data of one clipboard format from `packet`. Returns the handle of a new bitmap or metafile or, if
// `flags` contains CFI_POINTER, the address of new memory with the data. Returns 0 if the data are damaged or
// if there is not enough memory.
uintptr_t UnpackData(Packet& packet, uint32_t format, uint32_t flags) {
    if (!(flags & CFI_POINTER) && format == CF_BITMAP) {
        auto bitmap = std::make_shared<Bitmap>();
        if (!(bitmap->pixels = UnpackImage(packet))) return 0;
        bitmap->header = {bitmap->pixels->width, bitmap->pixels->height, 1, 24};
        Lock lock(TheDesk().mutex);
        return Objects().bitmaps.emplace(NewHandle(), std::move(bitmap)).first->first;
    }
    std::string bytes;
    if (!packet.Read(bytes)) return 0;
    if (flags & CFI_POINTER) {
        void* copy = AllocateCleared(bytes.size() + (bytes.ends_with('\0') ? 0 : 1));
        return copy ? uintptr_t(std::memcpy(copy, bytes.data(), bytes.size())) : 0;
    }
    Recording pictures;
    if (format != CF_METAFILE || !DecodeRecording(bytes, pictures)) return 0;
    Lock lock(TheDesk().mutex);
    return Objects().recordings.emplace(NewHandle(), std::move(pictures)).first->first;
}

// Replaces the contents of the clipboard by those in `packet`. The calling thread must have opened the
// clipboard.
void UnpackEntries(Packet& packet) {
    std::string exactText;
    bool isNewToHost = false;
    uint32_t names = 0;
    packet.Read(exactText, isNewToHost, names);
    for (std::string name; names > 0 && packet.Read(name); names--) LearnName(name);
    WinEmptyClipbrd();
    for (uint32_t format = 0, flags = 0; packet.Read(format, flags);)
        if (const Entry entry = {UnpackData(packet, format, flags), flags};
            entry.data && !WinSetClipbrdData(entry.data, format, flags))
            Release(format, entry);
    TheClipboard().exactText = exactText, TheClipboard().isNewToHost = isNewToHost;
}

void OfferPicture(const Clipboard& clipboard) {
    const auto entry = clipboard.entries.find(CF_BITMAP);
    if (entry == clipboard.entries.end()) return;
    Lock lock(TheDesk().mutex);
    auto* bitmap = FindObject(Objects().bitmaps, HBITMAP(entry->second.data));
    const std::shared_ptr<Pixmap> pixels = bitmap ? (*bitmap)->pixels : nullptr;
    lock.unlock();
    if (pixels) SetHostPicture(pixels);
}

void ShareWithHost(Clipboard& clipboard) {
    if (!std::exchange(clipboard.isNewToHost, false)) return;
    SetHostUtf8(clipboard.exactText);
    clipboard.shared = HostUtf8();
    OfferPicture(clipboard);
}

// What another process asks the owner of the clipboard to do. The process can be of another version, so add
// new errands at the end.
enum Errand : uint8_t { kFetch, kStore };

void FetchFromOwner(Clipboard& clipboard, uint32_t owner) {
    std::optional<Packet> answer = Ask(owner, Packet(kClipboardPacket, kFetch, clipboard.version));
    uint64_t version = 0;
    if (!answer || !answer->Read(version) || version == clipboard.version) return;
    UnpackEntries(*answer);
    clipboard.version = version, clipboard.changed = false;
}

void StoreAtOwner(Clipboard& clipboard, uint32_t owner) {
    Packet packet(kClipboardPacket, kStore, clipboard.version);
    PackEntries(clipboard, packet);
    clipboard.isNewToHost = false;
    std::optional<Packet> answer = Ask(owner, std::move(packet));
    if (answer) answer->Read(clipboard.version);
}

// Returns the clipboard, or null if the calling thread has not opened it.
Clipboard* Opened() {
    Clipboard& clipboard = TheClipboard();
    std::lock_guard lock(clipboard.mutex);
    if (clipboard.opener == &ThisThread()) return &clipboard;
    Fail(PMERR_INVALID_PARAMETER);
    return nullptr;
}

// Returns the clipboard with its current contents, or null if the calling thread has not opened it.
Clipboard* Current() {
    Clipboard* clipboard = Opened();
    if (!clipboard || std::exchange(clipboard->isCurrent, true)) return clipboard;
    clipboard->isFetching = true;
    if (const uint32_t owner = ScreenOwner())
        FetchFromOwner(*clipboard, owner);
    else
        Refresh(*clipboard);
    clipboard->isFetching = false;
    return clipboard;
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

void RunErrand(Packet packet) {
    Packet answer;
    uint8_t errand = 0;
    uint64_t known = 0;
    if (const Open open; open && packet.Read(errand, known)) {
        if (errand == kStore) UnpackEntries(packet);
        Current();
        answer.Write(TheClipboard().version);
        if (errand == kFetch && known != TheClipboard().version) PackEntries(TheClipboard(), answer);
    }
    Answer(packet, std::move(answer));
}

// Each request is handled on a thread of its own, because it may have to wait for other threads or for the
// host.
const SessionHandler onErrand(kClipboardPacket, [](Lock&, Packet& packet) {
    std::thread(RunErrand, std::move(packet)).detach();
});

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

std::string ClipboardUtf8() {
    Open open;
    const Clipboard* clipboard = open ? Current() : nullptr;
    return clipboard ? clipboard->exactText : "";
}

bool RefineClipboardText(const std::string& utf8) {
    Clipboard* clipboard = Current();
    if (!clipboard || !clipboard->entries.contains(CF_TEXT)) return false;
    clipboard->exactText = HostLines(utf8), clipboard->isNewToHost = true;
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
        // A thread that never closes the clipboard must not block the others forever. But they must wait for
        // one that is still fetching a long text. Otherwise, what the user is copying would be lost.
        bool wasFetching = clipboard.isFetching;
        while (!clipboard.closed.wait_for(lock, std::chrono::seconds(5),
                                          [&] { return !clipboard.opener || clipboard.opener == self; }))
            if (!std::exchange(wasFetching, clipboard.isFetching) && !wasFetching)
                return Fail(PMERR_INVALID_PARAMETER);
        clipboard.opener = self;
        if (clipboard.depth++ > 0) return true;
        clipboard.isCurrent = false;
    }
    OpenScreen();
    return true;
}

bool WinCloseClipbrd() {
    Clipboard* clipboard = Opened();
    if (!clipboard) return false;
    if (--clipboard->depth > 0) return true;
    const bool changed = std::exchange(clipboard->changed, false);
    const uint32_t owner = ScreenOwner();
    if (changed) owner ? StoreAtOwner(*clipboard, owner) : ShareWithHost(*clipboard);
    {
        std::lock_guard lock(clipboard->mutex);
        clipboard->opener = nullptr;
    }
    clipboard->closed.notify_one();
    if (const HWND viewer = changed && !owner ? WinQueryClipbrdViewer() : 0)
        WinPostMsg(viewer, WM_DRAWCLIPBOARD, 0, 0);
    return true;
}

bool WinEmptyClipbrd() {
    Clipboard* clipboard = Opened();
    if (!clipboard) return false;
    Clear(*clipboard);
    clipboard->isCurrent = clipboard->changed = clipboard->isNewToHost = true, clipboard->version++;
    return true;
}

bool WinSetClipbrdData(uintptr_t data, uint32_t format, uint32_t flags) {
    Clipboard* clipboard = Current();
    if (!clipboard || !data || !format || !(flags & (CFI_POINTER | CFI_HANDLE)))
        return Fail(PMERR_INVALID_PARAMETER);
    if (auto old = clipboard->entries.find(format); old != clipboard->entries.end())
        Release(format, old->second);
    clipboard->entries[format] = {data, flags};
    clipboard->changed = true, clipboard->version++;
    if (format == CF_TEXT && flags & CFI_POINTER)
        clipboard->exactText = ShownUtf8(HostLines(reinterpret_cast<const char*>(data)));
    clipboard->isNewToHost |= format == CF_TEXT || format == CF_BITMAP;
    return true;
}

uintptr_t WinQueryClipbrdData(uint32_t format) {
    Clipboard* clipboard = Current();
    if (!clipboard) return 0;
    auto found = clipboard->entries.find(format);
    return found == clipboard->entries.end() ? 0 : found->second.data;
}

bool WinQueryClipbrdFmtInfo(uint32_t format, uint32_t* flags) {
    Clipboard* clipboard = Current();
    if (!clipboard) return false;
    auto found = clipboard->entries.find(format);
    if (found == clipboard->entries.end()) return false;
    *flags = found->second.flags;
    return true;
}

bool WinSetClipbrdViewer(HWND window) {
    Lock lock(TheDesk().mutex);
    TheDesk().clipboardViewer = window;
    ClipboardViewerChanged();
    ShareTurn();
    return true;
}

HWND WinQueryClipbrdViewer() {
    Lock lock(TheDesk().mutex);
    return TheDesk().Find(TheDesk().clipboardViewer) ? TheDesk().clipboardViewer : 0;
}
