// Determines which window owns each pixel, and updates the pixels when that changes.
//
// The pixels of a top level window are divided among this window and those inside it: each belongs to the
// topmost window at that point. When a window moves, appears or disappears, the pixels that each window keeps
// are copied to their new position, and those that it gains must be painted.
#include "platform/windows/layout.h"

#include "platform/windows/host/input.h"
#include "platform/windows/queue_internals.h"
#include "platform/windows/screen.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session/members.h"
#include "platform/windows/session/shared_pixels.h"
#include "platform/windows/tree.h"

#include <algorithm>
#include <cstring>
#include <malloc.h>

namespace platform {

namespace {

enum class UpTo { Surface, Screen };

// Returns the part of a window that its parents and siblings leave uncovered, in the window's coordinates.
// With UpTo::Surface, only the windows inside the same surface count.
Area Uncovered(const Window* window, UpTo end) {
    if (!OnScreen(window)) return {};
    Area area(window->Extent());

    int32_t dx = 0, dy = 0; // from the ancestor's coordinates to the window's
    for (const Window* at = window; at->parent && (end == UpTo::Screen || !IsSurface(at)); at = at->parent) {
        Box own = at->InParent();
        dx -= own.left;
        dy -= own.top;
        area &= Moved(at->parent->Extent(), dx, dy);
        if (area.Empty()) return area;
        Box bounds = area.Bounds();
        for (const Window* over = at->above; over; over = over->above) {
            if (end == UpTo::Screen ? !over->Visible() : !over->DrawsWithParent()) continue;
            Box cover = Moved(over->InParent(), dx, dy);
            if (Meet(cover, bounds)) area -= cover;
        }
    }
    return area;
}

// If this process owns the screen, marks the area of another process's window as changed. Called before and
// after the window changes.
void ProxyChanged(const Window* proxy) {
    Desk& desk = TheDesk();
    if (!desk.screenOwner && OnScreen(proxy) && (IsSurface(proxy) || proxy->top))
        PixelsChanged(desk.screen, ScreenBox(proxy));
}

} // namespace

Box ScreenBox(const Window* window) {
    const POINTL corner = ToScreen(window, {0, window->cy});
    return Moved(window->Extent(), corner.x, TheDesk().screen->cy - corner.y);
}

Area ShownOf(const Window* window) { return Uncovered(window, UpTo::Screen); }

Area OwnedBy(const Window* window, bool withChildren) {
    RequireLock();
    if (window->process) return {};
    Area area = Uncovered(window, UpTo::Surface);
    if (!withChildren && window != TheDesk().screen && !area.Empty()) {
        Box bounds = area.Bounds();
        for (const Window* child = window->top; child; child = child->below)
            if (child->DrawsWithParent() && Meet(child->InParent(), bounds)) area -= child->InParent();
    }
    return area;
}

POINTL OffsetInTop(const Window* window) {
    POINTL offset = {};
    for (; window->parent && !IsSurface(window); window = window->parent) {
        Box own = window->InParent();
        offset.x += own.left;
        offset.y += own.top;
    }
    return offset;
}

void PixelsChanged(const Window* top, const Box& box) {
    Desk& desk = TheDesk();
    const Box place = ScreenBox(top);
    desk.damage.Add(Moved(Common(box, top->Extent()), place.left, place.top));
    desk.touched = true;
    desk.changes++;
    SomethingToShow();
}

void MakeStale(Window* window, const Area& area) {
    RequireLock();
    if (area.Empty()) return;
    window->update |= area;
    if (window->listed || !window->queue) return;
    window->listed = true;
    window->queue->stale.push_back(window);
    Wake(window->queue);
}

void Invalidate(Window* window, const Area& area, bool children) {
    if (!OnScreen(window)) return;
    MakeStale(window, area & OwnedBy(window, false));
    if (!children) return;
    Box bounds = area.Bounds();
    for (Window* child = window->top; child; child = child->below) {
        Box place = child->InParent();
        if (child->Visible() && Meet(place, bounds))
            Invalidate(child, area.Moved(-place.left, -place.top), true);
    }
}

// Divides `area` among a window and the windows inside it, and adds their parts to `shares`. `offset` is the
// position of the window in the surface.
void LayoutChange::Divide(Window* window, POINTL offset, Area area, std::vector<Share>& shares) {
    size_t mine = shares.size();
    shares.push_back({window, offset, {}});
    for (Window* child = window->top; child && !area.Empty(); child = child->below) {
        if (!child->DrawsWithParent()) continue;
        Box place = child->InParent();
        Box cover = Moved(place, offset.x, offset.y);
        if (!Meet(cover, area.Bounds())) continue;
        Area part = area & cover;
        if (part.Empty()) continue;
        area -= part;
        Divide(child, {cover.left, cover.top}, std::move(part), shares);
    }
    shares[mine].owned = std::move(area);
}

LayoutChange::LayoutChange(Window* window, const Box& area) : window_(window), area_(area) {
    isTop_ = IsSurface(window);
    root_ = isTop_ ? window : window->parent;
    if (isTop_) area_ = window->Extent();
    if (window->process) ProxyChanged(window);
    if (window->process || !OnScreen(root_)) return;
    Window* top = SurfaceWindow(root_);
    pixels_ = top->pixels;
    if (isTop_) {
        PixelsChanged(top, top->Extent());
        Divide(root_, {}, window->Extent(), before_);
        return;
    }
    POINTL offset = OffsetInTop(root_);
    Area shown = OwnedBy(root_, true).Move(offset.x, offset.y) & Area(Moved(area_, offset.x, offset.y));
    if (!shown.Empty()) Divide(root_, offset, std::move(shown), before_);
}

namespace {

// A box that receives pixels, and the distance by which these have moved. Both are in units (logical pixels).
// At the present scale, the distance is also a whole number of device pixels, so the pixels can be copied
// unchanged.
struct Carried {
    Box box;
    int32_t dx, dy;
};

// Copies pixels of the window `top` to their new positions. `from` is the pixmap that contained the window's
// pixels before the change. If the window still uses this pixmap, the old and the new positions can overlap,
// so the pixels are first copied to a buffer.
void Carry(const std::vector<Carried>& carried, Pixmap& from, Window* top) {
    const Scale& scale = from.scale;
    const auto forEachRow = [&](auto work) {
        for (const Carried& each : carried) {
            const Box box = scale.Pixels(each.box);
            const int32_t dx = scale.Pixel(each.dx), dy = scale.Pixel(each.dy);
            for (int32_t y = box.top; y < box.bottom; y++)
                work(from.Row(y - dy) + box.left - dx, top->pixels->Row(y) + box.left,
                     size_t(box.right - box.left));
        }
    };
    if (&from != top->pixels.get()) {
        forEachRow([](const uint32_t* source, uint32_t* target, size_t count) {
            std::copy_n(source, count, target);
        });
    } else {
        size_t size = 0;
        forEachRow([&](const uint32_t*, uint32_t*, size_t count) { size += count; });
        const auto copy = std::make_unique_for_overwrite<uint32_t[]>(size);
        uint32_t *end = copy.get(), *next = copy.get();
        forEachRow(
            [&](const uint32_t* source, uint32_t*, size_t count) { end = std::copy_n(source, count, end); });
        forEachRow([&](const uint32_t*, uint32_t* target, size_t count) {
            std::copy_n(next, count, target);
            next += count;
        });
    }
    for (const Carried& each : carried) PixelsChanged(top, each.box);
}

} // namespace

void LayoutChange::Finish() {
    TheDesk().layout++;
    if (window_->process)
        ProxyChanged(window_);
    else
        Rearrange();
    ShareWindow(window_);
    NoticePointerLeft();
}

void LayoutChange::Rearrange() {
    if (!OnScreen(root_)) {
        if (isTop_) root_->pixels.reset();
        return;
    }
    Window* top = SurfaceWindow(root_);
    const Scale scale = TheDesk().scale;
    bool newPixels = !top->pixels || !top->pixels->Fits(top->cx, top->cy, scale);
    if (newPixels) { // a blank surface until it is painted
        top->pixels = TheDesk().screenOwner ? NewSharedPixels(top->cx, top->cy, scale)
                                            : std::make_shared<Pixmap>(top->cx, top->cy, scale);
        top->pixels->Fill(uint32_t(WinQuerySysColor(SYSCLR_WINDOW)));
        // Pixels with another scale cannot be reused.
        if (pixels_ && pixels_->scale != scale) pixels_.reset(), before_.clear();
    }
    if (isTop_) PixelsChanged(top, top->Extent());

    std::vector<Share> after;
    POINTL offset = OffsetInTop(root_);
    if (isTop_) {
        // If the surface was only moved or restacked, its pixels have not changed.
        if (!newPixels) return;
        Divide(root_, {}, top->Extent(), after);
    } else {
        Area shown = OwnedBy(root_, true).Move(offset.x, offset.y) & Area(Moved(area_, offset.x, offset.y));
        if (!shown.Empty()) Divide(root_, offset, std::move(shown), after);
    }

    std::vector<Carried> carried;
    std::unordered_map<Window*, Share> old;
    for (Share& share : before_) old[share.window] = std::move(share);
    for (Share& share : after) {
        auto found = old.extract(share.window);
        if (!found) {
            MakeStale(share.window, share.owned.Moved(-share.offset.x, -share.offset.y));
            continue;
        }
        Share& was = found.mapped();
        int32_t dx = share.offset.x - was.offset.x, dy = share.offset.y - was.offset.y;
        Area kept = scale.Keeps(dx) && scale.Keeps(dy) ? was.owned.Moved(dx, dy) & share.owned : Area();
        Area fresh = share.owned - kept;
        Area lost = was.owned.Moved(-was.offset.x, -was.offset.y) -
                    share.owned.Moved(-share.offset.x, -share.offset.y);
        if (!lost.Empty()) share.window->update -= lost;
        MakeStale(share.window, fresh.Move(-share.offset.x, -share.offset.y));
        if (!pixels_ || (dx == 0 && dy == 0 && !newPixels)) continue;
        // Invalid pixels are not copied, because they will be painted.
        kept -= share.window->update.Moved(share.offset.x, share.offset.y);
        for (const Box& box : kept.Boxes()) carried.push_back({box, dx, dy});
    }
    if (!carried.empty()) Carry(carried, *pixels_, top);
    for (auto& [window, was] : old) window->update -= was.owned.Move(-was.offset.x, -was.offset.y);
    if (!newPixels || !pixels_) return;
    // On a large screen, the old pixels need more memory than the rest of the process. The allocator would
    // keep this memory, so malloc_trim returns it to the system.
    pixels_.reset();
    malloc_trim(0);
}

void ChangedArea::Add(const Box& box) {
    if (platform::Empty(box)) return;
    auto size = [](const Box& b) { return int64_t(b.right - b.left) * (b.bottom - b.top); };
    auto around = [](const Box& a, const Box& b) {
        return Box{std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
                   std::max(a.bottom, b.bottom)};
    };
    // Joins the box with another one if that adds few pixels, or if there are many boxes already.
    size_t best = 0;
    int64_t least = INT64_MAX;
    for (size_t i = boxes_.size(); i-- > 0;) {
        int64_t waste = size(around(boxes_[i], box)) - size(boxes_[i]) - size(box);
        if (waste < least) least = waste, best = i;
        if (waste <= 0) break;
    }
    if (!boxes_.empty() && (least < 1024 || boxes_.size() >= 16))
        boxes_[best] = around(boxes_[best], box);
    else
        boxes_.push_back(box);
}

Area ChangedArea::Take() {
    Area area{std::span<const Box>(boxes_)};
    boxes_.clear();
    return area;
}

} // namespace platform
