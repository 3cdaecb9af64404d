#include "platform/windows/controls/drag.h"

#include "platform/control/files/drives.h"
#include "platform/windows/backdrop.h"
#include "platform/windows/desk.h"
#include "platform/windows/host/host.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/session.h"
#include "platform/windows/session/members.h"
#include "platform/windows/tree.h"

#include <cstring>
#include <thread>

namespace platform {

namespace {

struct Record {
    DRAGINFO info = {};
    std::vector<DRAGITEM> items;
};
struct Drags {
    std::mutex mutex;
    std::map<DRAGINFO*, std::unique_ptr<Record>> records;
    std::map<HSTR, std::string> strings;
};
Drags& All() {
    static auto* all = new Drags;
    return *all;
}

// Returns the record of `info`, or null if there is none. The caller must hold the mutex.
Record* Find(DRAGINFO* info) {
    auto found = All().records.find(info);
    if (found != All().records.end()) return found->second.get();
    Fail(PMERR_INVALID_HANDLE);
    return nullptr;
}

std::string NameOf(HSTR string) {
    std::lock_guard lock(All().mutex);
    auto found = All().strings.find(string);
    return found == All().strings.end() ? std::string() : found->second;
}

constexpr HSTR DRAGITEM::*kStrings[] = {&DRAGITEM::hstrType, &DRAGITEM::hstrRMF, &DRAGITEM::hstrContainerName,
                                        &DRAGITEM::hstrSourceName, &DRAGITEM::hstrTargetName};

void Discard(DRAGINFO* info) {
    DrgDeleteDraginfoStrHandles(info);
    DrgFreeDraginfo(info);
}

// Writes the parameters of a drag message to a packet, with a copy of the DRAGINFO record and its items.
// Other versions of the system read this packet, too. So if items get new fields, write these after the last
// item, not between the items.
void PackRecord(Packet& request, MPARAM mp1, MPARAM mp2) {
    DRAGINFO* info = AddressOf<DRAGINFO>(mp1);
    const uint32_t count = DrgQueryDragitemCount(info);
    if (count) request.Write(mp2, count, info->usOperation, info->hwndSource, info->xDrop, info->yDrop);
    for (uint32_t i = 0; i < count; i++) {
        const DRAGITEM& item = *DrgQueryDragitemPtr(info, i);
        request.Write(item.hwndItem, item.ulItemID, item.cxOffset, item.cyOffset, item.fsControl,
                      item.fsSupportedOps);
        for (const auto string : kStrings) request.Write(NameOf(item.*string));
    }
}

MRESULT DeliverRecord(HWND window, uint32_t message, Packet& request, Packet&) {
    MPARAM mp2 = 0;
    uint32_t count = 0;
    DRAGINFO* info = request.Read(mp2, count) ? DrgAllocDraginfo(count) : nullptr;
    if (!info) return 0;
    bool whole = request.Read(info->usOperation, info->hwndSource, info->xDrop, info->yDrop);
    for (uint32_t i = 0; i < count && whole; i++) {
        DRAGITEM& item = *DrgQueryDragitemPtr(info, i);
        request.Read(item.hwndItem, item.ulItemID, item.cxOffset, item.cyOffset, item.fsControl,
                     item.fsSupportedOps);
        for (const auto string : kStrings)
            if (std::string name; (whole = request.Read(name)) && !name.empty())
                item.*string = DrgAddStrHandle(name.c_str());
    }
    const MRESULT answer = whole ? WinSendMsg(window, message, WordOf(info), mp2) : 0;
    if (message != DM_DROP || !whole) Discard(info);
    return answer;
}

const CarriedMessages carried({DM_DRAGLEAVE, DM_DROP, DM_DISCARDOBJECT}, {PackRecord, DeliverRecord});
// The answer to DM_DRAGOVER if the process of the window under the pointer is busy.
constexpr MRESULT kNoAnswer = -1;
const CarriedMessages question({DM_DRAGOVER}, {PackRecord, DeliverRecord, nullptr, kNoAnswer});

// One drag operation. Sends the DM_ messages to the window under the pointer.
class Dragging {
public:
    explicit Dragging(DRAGINFO* info) : info_(info) {}

    // These functions drag the items to the position `at` on the screen, over the window `under`. They return
    // whether this window accepts the items there. Without `under`, they use the window at this position.
    bool Over(POINTL at) { return Over(at, WinWindowFromPoint(HWND_DESKTOP, &at, true)); }
    bool Over(POINTL at, HWND under) {
        if (under == HWND_DESKTOP) under = 0;
        if (under != target_) {
            Leave();
            target_ = under;
        }
        info_->xDrop = int16_t(at.x), info_->yDrop = int16_t(at.y);
        if (!target_ || never_) return taken_ = false;
        MRESULT answer = WinSendMsg(target_, DM_DRAGOVER, WordOf(info_), Words(at.x, at.y));
        taken_ = LowWord(answer) == DOR_DROP;
        never_ = LowWord(answer) == DOR_NEVERDROP;
        isBusy_ = answer == kNoAnswer;
        return taken_;
    }
    // Returns the window under the pointer if its process is too busy to say whether it accepts the items,
    // otherwise 0.
    HWND BusyTarget() const { return isBusy_ ? target_ : 0; }
    // Tells the window under the pointer that the items have left it. Does not wait for another process,
    // which may hang.
    void Leave() {
        if (target_ && !IsOwnWindow(target_)) {
            Lock lock(TheDesk().mutex);
            Notify(target_, DM_DRAGLEAVE, WordOf(info_), 0);
        } else if (target_) {
            WinSendMsg(target_, DM_DRAGLEAVE, WordOf(info_), 0);
        }
        target_ = 0, never_ = taken_ = isBusy_ = false;
    }
    HWND Drop() {
        if (!taken_) return Leave(), 0;
        HWND target = target_;
        const bool getsCopy = !IsOwnWindow(target);
        WinSendMsg(target, DM_DROP, WordOf(info_), Words(info_->xDrop, info_->yDrop));
        if (getsCopy) Discard(info_);
        return target;
    }
    // Finds a window for dropped files if Wayland does not report where they were dropped. If there is a
    // desktop, the files are offered to it at `outside`, a point outside the screen, so that they are not
    // dropped on one of its objects. Otherwise, the topmost window that accepts the files gets them.
    void OverAnything(POINTL outside) {
        std::vector<std::pair<HWND, POINTL>> windows; // each with its center
        Lock lock(TheDesk().mutex);
        for (const Window* window = TheDesk().screen->top; window; window = window->below) {
            if (!window->Visible() || ModalFor(window)) continue;
            windows.push_back({window->handle, {window->x + window->cx / 2, window->y + window->cy / 2}});
            if (!(window->style & WS_BACKDROP)) continue;
            lock.unlock();
            return void(Over(outside, windows.back().first));
        }
        lock.unlock();
        for (const auto& [window, middle] : windows)
            if (Over(middle)) return;
    }

private:
    DRAGINFO* info_;
    HWND target_ = 0;
    bool taken_ = false, never_ = false, isBusy_ = false;
};

// Drops the items on the window of a busy process as soon as that process responds. A separate thread waits
// for that, so that the caller can continue.
void DropLater(DRAGINFO* info, HWND target) {
    std::thread([=] {
        Dragging dragging(info);
        dragging.Over({info->xDrop, info->yDrop}, target);
        if (!dragging.Drop()) Discard(info);
    }).detach();
}

uint16_t OperationByKeys(uint32_t keys) {
    const bool ctrl = keys & KC_CTRL, shift = keys & KC_SHIFT;
    return ctrl && shift ? DO_LINK : ctrl ? DO_COPY : shift ? DO_MOVE : DO_DEFAULT;
}

// Drops files from another program of the host at the pointer. Uses a separate thread, because the receiving
// window may need a long time.
void DropFiles(std::vector<std::string> hostPaths) {
    POINTL at;
    WinQueryPointerPos(&at);
    std::thread([at, paths = std::move(hostPaths)] {
        DRAGINFO* info = DrgAllocDraginfo(uint32_t(paths.size()));
        if (!info) return;
        info->usOperation = DO_COPY;
        for (uint32_t i = 0; i < paths.size(); i++) {
            std::string path = DrivePath(paths[i]);
            size_t name = path.rfind('\\') + 1;
            DRAGITEM item = {};
            item.hstrType = DrgAddStrHandle("Unknown");
            item.hstrRMF = DrgAddStrHandle("<DRM_OS2FILE,DRF_UNKNOWN>");
            item.hstrContainerName = DrgAddStrHandle(path.substr(0, name).c_str());
            item.hstrSourceName = DrgAddStrHandle(path.substr(name).c_str());
            item.fsSupportedOps = DO_COPYABLE | DO_LINKABLE;
            DrgSetDragitem(info, &item, sizeof item, i);
        }
        Dragging dragging(info);
        if (WinWindowFromPoint(HWND_DESKTOP, &at, true))
            dragging.Over(at);
        else
            dragging.OverAnything(at);
        if (!dragging.Drop()) Discard(info);
    }).detach();
}

const bool registered = (SetDropProcedure(DropFiles), true);

} // namespace
} // namespace platform

using namespace platform;

DRAGINFO* DrgAllocDraginfo(uint32_t items) {
    if (items == 0 || items > 0xFFFF) return Fail(PMERR_INVALID_PARAMETER), nullptr;
    auto record = std::make_unique<Record>();
    record->items.resize(items);
    record->info.cbDraginfo = sizeof(DRAGINFO), record->info.cbDragitem = sizeof(DRAGITEM);
    record->info.usOperation = DO_DEFAULT;
    record->info.cditem = uint16_t(items);
    DRAGINFO* info = &record->info;
    std::lock_guard lock(All().mutex);
    All().records[info] = std::move(record);
    return registered ? info : nullptr;
}

bool DrgFreeDraginfo(DRAGINFO* info) {
    std::lock_guard lock(All().mutex);
    return All().records.erase(info) || Fail(PMERR_INVALID_HANDLE);
}

bool DrgAccessDraginfo(DRAGINFO* info) {
    std::lock_guard lock(All().mutex);
    return Find(info);
}

bool DrgSetDragitem(DRAGINFO* info, const DRAGITEM* item, uint32_t size, uint32_t index) {
    std::lock_guard lock(All().mutex);
    Record* record = Find(info);
    if (!record || index >= record->items.size() || size != sizeof(DRAGITEM))
        return Fail(PMERR_INVALID_PARAMETER);
    record->items[index] = *item;
    return true;
}

uint32_t DrgQueryDragitemCount(DRAGINFO* info) {
    std::lock_guard lock(All().mutex);
    Record* record = Find(info);
    return record ? uint32_t(record->items.size()) : 0;
}

DRAGITEM* DrgQueryDragitemPtr(DRAGINFO* info, uint32_t index) {
    std::lock_guard lock(All().mutex);
    Record* record = Find(info);
    return record && index < record->items.size() ? &record->items[index] : nullptr;
}

bool DrgVerifyRMF(const DRAGITEM* item, const char* mechanism, const char* format) {
    std::string pairs = NameOf(item->hstrRMF);
    for (size_t at = 0; (at = pairs.find('<', at)) != pairs.npos; at++) {
        size_t comma = pairs.find(',', at), end = pairs.find('>', at);
        if (comma == pairs.npos || end == pairs.npos || comma > end) return false;
        if ((!mechanism || pairs.substr(at + 1, comma - at - 1) == mechanism) &&
            (!format || pairs.substr(comma + 1, end - comma - 1) == format))
            return true;
    }
    return false;
}

HSTR DrgAddStrHandle(const char* text) {
    std::lock_guard lock(All().mutex);
    HSTR handle = NewHandle();
    All().strings[handle] = text;
    return handle;
}

bool DrgDeleteStrHandle(HSTR string) {
    std::lock_guard lock(All().mutex);
    return All().strings.erase(string) || Fail(PMERR_INVALID_HANDLE);
}

bool DrgDeleteDraginfoStrHandles(DRAGINFO* info) {
    std::lock_guard lock(All().mutex);
    Record* record = Find(info);
    if (!record) return false;
    for (DRAGITEM& item : record->items)
        for (const auto string : kStrings) All().strings.erase(std::exchange(item.*string, 0));
    return true;
}

uint32_t DrgQueryStrName(HSTR string, uint32_t size, char* buffer) {
    std::string name = NameOf(string);
    if (size == 0) return 0;
    uint32_t count = std::min(uint32_t(name.size()), size - 1);
    std::memcpy(buffer, name.data(), count);
    buffer[count] = 0;
    return count;
}

uint32_t DrgQueryStrNameLen(HSTR string) { return uint32_t(NameOf(string).size()); }

HWND DrgDrag(HWND source, DRAGINFO* info, const DRAGIMAGE* image) {
    if (!DrgAccessDraginfo(info) || !WinIsWindow(source)) return 0;
    auto takeKeys = [&](bool take) {
        Lock lock(TheDesk().mutex);
        TheDesk().keys = take ? source : 0;
    };
    WinSetCapture(source);
    takeKeys(true);
    Dragging dragging(info);
    bool released = false;
    QMSG message = {};
    auto look = [&](POINTL at) {
        bool taken = dragging.Over(at);
        WinSetPointer(dragging.BusyTarget()  ? WinQuerySysPointer(SPTR_WAIT)
                      : !taken               ? WinQuerySysPointer(SPTR_ILLEGAL)
                      : image && image->icon ? image->icon
                                             : WinQuerySysPointer(SPTR_MOVE));
    };
    POINTL start;
    WinQueryPointerPos(&start);
    look(start);
    for (bool done = false; !done;) {
        if (!WinGetMsg(&message)) {
            WinPostQueueMsg(HMQ(WinQueryWindowULong(source, QWL_HMQ)), WM_QUIT, message.mp1, 0);
            dragging.Leave();
            break;
        }
        bool pointer =
            message.hwnd == source && message.msg >= WM_MOUSEMOVE && message.msg <= WM_BUTTON3DBLCLK;
        // The keys and the position are taken from the message, because both may have changed since the
        // message was created.
        if (pointer) info->usOperation = OperationByKeys(HighWord(message.mp2));
        if (message.msg == WM_MOUSEMOVE && pointer) {
            look(message.ptl);
        } else if (pointer && (message.msg == WM_BUTTON1UP || message.msg == WM_BUTTON2UP)) {
            look(message.ptl);
            done = released = true;
        } else if (message.hwnd == source && message.msg == WM_CHAR) {
            done = HighWord(message.mp2) == VK_ESC;
            if (done) dragging.Leave();
        } else if (!pointer) {
            WinDispatchMsg(&message);
        }
        if (!WinIsWindow(source)) done = true;
    }
    takeKeys(false);
    if (WinQueryCapture() == source) WinSetCapture(0);
    WinSetPointer(WinQuerySysPointer(SPTR_ARROW));
    if (const HWND busy = released ? dragging.BusyTarget() : 0) return DropLater(info, busy), busy;
    // The items are dropped only now, after the source has released the pointer and the keys. The target may
    // open a dialog, which needs both.
    return released ? dragging.Drop() : 0;
}

HPS DrgGetPS(HWND window) { return WinGetPS(window); }
bool DrgReleasePS(HPS ps) { return WinReleasePS(ps); }
