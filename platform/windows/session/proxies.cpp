// Describes the windows of this process to the other processes, and keeps proxies of their windows.
//
// Any process may change the order of windows, even at the same moment as another one. So after each change
// on the screen, the screen's owner sends the resulting order to all processes.
#include "platform/control/files/shown_names.h"
#include "platform/windows/backdrop.h"
#include "platform/windows/layout.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session/members.h"
#include "platform/windows/session/shared_pixels.h"
#include "platform/windows/tree.h"
#include "platform/windows/window_internals.h"

#include <algorithm>

namespace platform {

namespace {

// The properties of a window, as its process sends them to the other processes.
struct Description {
    HWND handle = 0, parent = 0, owner = 0;
    HMQ queue = 0;
    int32_t x = 0, y = 0, cx = 0, cy = 0, leastCx = 0, leastCy = 0;
    uint32_t style = 0, classStyle = 0, placement = 0, id = 0, listing = 0;
    int32_t quarters = 0; // the scale of its pixels, or 0 if it has none
    std::string className;
    // These texts are in UTF-8, and contain names as the user sees them. Inside a process, an alias replaces
    // a name that the code page cannot express, but other processes do not know this alias.
    std::string text, listedTitle;

    template <class Use> auto Fields(Use use) {
        return use(handle, parent, owner, queue, x, y, cx, cy, leastCx, leastCy, style, classStyle, placement,
                   id, listing, quarters, className, text, listedTitle);
    }
};

Packet Describe(const Window& w) {
    Description description = {w.handle,
                               w.parent->handle,
                               w.owner,
                               w.queue->handle,
                               w.x,
                               w.y,
                               w.cx,
                               w.cy,
                               w.least.x,
                               w.least.y,
                               w.style,
                               w.type->style,
                               w.placement,
                               w.id,
                               w.listing,
                               w.pixels ? w.pixels->scale.Quarters() : 0,
                               w.type->name,
                               ShownUtf8(w.text),
                               ShownUtf8(w.listedTitle)};
    return description.Fields([](const auto&... fields) { return Packet(kWindowPacket, fields...); });
}

// Creates a packet with the position of a window among its siblings. The desktop is always at the bottom,
// even if this process does not know all windows above it yet.
Packet Restacking(const Window& window) {
    const HWND above = window.above ? window.above->handle : HWND_TOP;
    return Packet(kRestackPacket, window.handle, window.style & WS_BACKDROP ? HWND_BOTTOM : above);
}

Packet Order() {
    Packet packet(kOrderPacket);
    for (const Window* window = TheDesk().screen->top; window; window = window->below)
        packet.Write(window->handle);
    return packet;
}

void SettleOrder(const Window* moved) {
    if (!TheDesk().screenOwner && moved->parent == TheDesk().screen) Broadcast(Order());
}

// Sends descriptions of this process's windows inside `parent` to another process. The lowest window comes
// first, because the receiver puts each new proxy on top.
void ShareTree(const Window* parent, uint32_t process) {
    for (const Window* window = parent->bottom; window; window = window->above) {
        if (window->queue) SendPacket(process, Describe(*window));
        ShareTree(window, process);
    }
}

const WindowClass* ForeignClass(const std::string& name, uint32_t style) {
    static auto* classes = new std::map<std::pair<std::string, uint32_t>, WindowClass>;
    return &classes->try_emplace({name, style}, WindowClass{name, nullptr, style, 0}).first->second;
}

// Returns the window with a handle. If another process has not described its window yet, creates a proxy,
// which is kept in `limbo` until the description comes.
Window* FindOrExpect(HWND handle) {
    Desk& desk = TheDesk();
    if (Window* known = desk.Find(handle)) return known;
    if (!IsMember(ProcessOf(handle))) return nullptr;
    Window* proxy = (desk.windows[handle] = std::make_unique<Window>()).get();
    proxy->handle = handle;
    proxy->process = ProcessOf(handle);
    proxy->type = ForeignClass("", 0);
    Link(proxy, &desk.limbo, HWND_TOP);
    return proxy;
}

// Called when a window of another process has become visible. Invalidates the windows of this process inside
// it, because they could not draw before.
void ShowEmbedded(Window* window) {
    if (!window->Visible()) return;
    if (!window->process) {
        LayoutChange(window, window->InParent()).Finish();
        return Invalidate(window, window->Extent(), true);
    }
    for (Window* child = window->top; child; child = child->below) ShowEmbedded(child);
}

// Returns the order of the top level windows, as the screen's owner has last sent it. The uppermost window
// comes first.
std::vector<HWND>& LatestOrder() {
    static auto* order = new std::vector<HWND>;
    return *order;
}

// Returns the next window above the window `handle` in LatestOrder(), so that `handle` can be put behind it.
// Returns HWND_TOP if there is none, or if `handle` is new and not in this order yet.
//
// Skips windows that this process does not know yet, although they are in the order. For example, their
// process may have been stopped when this process joined the screen. A stopped process describes its windows
// only when it continues.
HWND WindowAbove(HWND handle) {
    HWND above = HWND_TOP;
    for (HWND other : LatestOrder()) {
        if (other == handle) return above;
        if (const Window* window = TheDesk().Find(other); window && window->parent == TheDesk().screen)
            above = other;
    }
    return HWND_TOP;
}

void Relate(Window* proxy, const Description& to) {
    Window* parent = FindOrExpect(to.parent);
    if (!parent || IsWithin(parent, proxy) || !FitsInto(proxy, parent)) parent = &TheDesk().limbo;
    if (parent != proxy->parent) {
        Unlink(proxy);
        Link(proxy, parent, WindowAbove(to.handle));
    }
    proxy->restacked = false;
    const Window* owner = FindOrExpect(to.owner);
    SetOwner(proxy, owner && !Owns(proxy, owner) ? to.owner : 0);
}

void TakePixels(Window* proxy, int32_t quarters, const Descriptor* file) {
    const Scale scale(quarters);
    if (file) proxy->pixels = MapSharedPixels(*file, proxy->cx, proxy->cy, scale);
    const Pixmap* pixels = proxy->pixels.get();
    if (pixels && (!quarters || !pixels->Fits(proxy->cx, proxy->cy, scale))) proxy->pixels.reset();
}

const SessionHandler onWindow(kWindowPacket, [](Lock&, Packet& packet) {
    Description to;
    if (!to.Fields([&](auto&... fields) { return packet.Read(fields...); })) return;
    for (std::string* text : {&to.text, &to.listedTitle}) *text = Spelled(TextShownAs(*text));
    Window* proxy = ProcessOf(to.handle) == packet.sender ? FindOrExpect(to.handle) : nullptr;
    if (!proxy) return;
    const bool showed = OnScreen(proxy), renamed = proxy->text != to.text;
    const Window* parent = proxy->parent;
    LayoutChange change(proxy, {});
    Relate(proxy, to);
    proxy->type = ForeignClass(to.className, to.classStyle);
    proxy->foreignQueue = to.queue;
    proxy->x = std::clamp(to.x, -kFarthest, kFarthest), proxy->y = std::clamp(to.y, -kFarthest, kFarthest);
    proxy->cx = std::clamp(to.cx, 0, kLargest), proxy->cy = std::clamp(to.cy, 0, kLargest);
    proxy->least = {std::clamp(to.leastCx, 0, kLargest), std::clamp(to.leastCy, 0, kLargest)};
    proxy->style = to.style, proxy->placement = to.placement, proxy->id = to.id;
    proxy->text = to.text, proxy->listing = to.listing, proxy->listedTitle = to.listedTitle;
    TakePixels(proxy, to.quarters, packet.descriptor.get());
    change.Finish();
    if (proxy->parent != parent) SettleOrder(proxy);
    if (!showed && OnScreen(proxy)) ShowEmbedded(proxy);
    if (renamed && TheDesk().active == to.handle) TitleChanged();
    TheDesk().othersChanged.notify_all();
});

const SessionHandler onGone(kWindowGonePacket, [](Lock&, Packet& packet) {
    HWND handle = 0;
    Window* proxy = packet.Read(handle) ? TheDesk().Find(handle) : nullptr;
    if (proxy && proxy->process == packet.sender) Remove(proxy);
    TheDesk().othersChanged.notify_all();
});

const SessionHandler onRestack(kRestackPacket, [](Lock&, Packet& packet) {
    HWND handle = 0, behind = 0;
    Window* window = packet.Read(handle, behind) ? TheDesk().Find(handle) : nullptr;
    if (!window || !window->parent || behind == handle) return;
    Window* parent = window->parent;
    // If another process owns the screen, this process ignores kRestackPacket for top level windows. The
    // owner handles the packet, and sends the resulting order of all top level windows. This order may have
    // arrived before the packet. The packet must not change it again.
    if (TheDesk().screenOwner && parent == TheDesk().screen) return;
    LayoutChange change(window, window->InParent());
    Unlink(window);
    Link(window, parent, behind);
    window->restacked = false;
    change.Finish();
    SettleOrder(window);
});

// Takes over the order of windows from the screen's owner. A new window, which the owner does not know yet,
// stays on top.
const SessionHandler onOrder(kOrderPacket, [](Lock&, Packet& packet) {
    Desk& desk = TheDesk();
    if (packet.sender != desk.screenOwner) return;
    LatestOrder().clear();
    for (HWND handle = 0; packet.Read(handle);) {
        LatestOrder().push_back(handle);
        Window* window = desk.Find(handle);
        if (!window || window->parent != desk.screen) continue;
        Unlink(window);
        Link(window, desk.screen, HWND_BOTTOM);
        window->restacked = false;
    }
});

} // namespace

void ShareWindow(Window* window) {
    RequireLock();
    Desk& desk = TheDesk();
    const bool restacked = std::exchange(window->restacked, false);
    if (desk.others.empty() || !window->parent) return;
    if (window->queue) {
        Packet packet = Describe(*window);
        for (uint32_t process : desk.others) {
            const bool composes = process == desk.screenOwner && window->pixels;
            packet.descriptor = composes ? std::move(window->pixels->unsentFile) : nullptr;
            SendPacket(process, packet);
        }
    }
    if (!restacked) return;
    Broadcast(Restacking(*window));
    SettleOrder(window);
}

void ShareRemoval(Window* window) {
    Desk& desk = TheDesk();
    for (Window *child = window->top, *next = nullptr; child; child = next) {
        next = child->below;
        if (child->process == window->process) continue;
        Unlink(child);
        Link(child, &desk.limbo, HWND_TOP);
        child->restacked = false;
        if (child->queue) Notify(child->handle, kDestroyMessage, 0, 0);
    }
    if (window->queue && !desk.others.empty()) Broadcast(Packet(kWindowGonePacket, window->handle));
}

void ShareAllWindows(uint32_t process) {
    Desk& desk = TheDesk();
    for (const Window* root : {desk.screen, desk.hidden}) ShareTree(root, process);
    if (!desk.screenOwner) SendPacket(process, Order());
}

void RemoveProxies(uint32_t process) {
    Desk& desk = TheDesk();
    std::vector<HWND> handles;
    for (const auto& [handle, window] : desk.windows)
        if (window->process == process) handles.push_back(handle);
    for (HWND handle : handles)
        if (Window* proxy = desk.Find(handle)) Remove(proxy);
}

} // namespace platform
