/*
 * Keeps the composed screen in one of three memories: the X picture, SDL's surface, or a separate
 * frame if the surface has another format. Update composes the changed area there, and Show then
 * brings the area that Update returned to the display. The separate frame is converted to the
 * surface's format only in Show.
 */
#include "platform/windows/host/window_pixels.h"

#include "platform/windows/host/host.h"
#include "platform/windows/host/host_thread.h"

#include <cstring>
#include <sys/mman.h>
#include <utility>
#include <vector>

namespace platform {

// Both formats have 32 bits per pixel with 0xRRGGBB in the lower 24, so Compose can write to them
// directly.
static bool IsLikeOurs(const SDL_Surface* surface) {
    return surface->format->format == SDL_PIXELFORMAT_RGB888 ||
           surface->format->format == SDL_PIXELFORMAT_ARGB8888;
}

WindowPixels::WindowPixels(SDL_Window* window, std::unique_ptr<XPicture> picture)
    : window_(window), picture_(std::move(picture)) {}

Point WindowPixels::Size() const {
    Point size = {};
    if (picture_)
        SDL_GetWindowSize(window_, &size.x, &size.y);
    else if (const SDL_Surface* surface = SDL_GetWindowSurface(window_))
        size = {surface->w, surface->h};
    return size;
}

void WindowPixels::Prepare() {
    if (const SDL_Surface* surface = picture_ ? nullptr : SDL_GetWindowSurface(window_)) {
        const size_t size = size_t(surface->pitch) * size_t(surface->h);
        madvise(surface->pixels, size, MADV_POPULATE_WRITE); // faster than one page fault for each page
        std::memset(surface->pixels, 0, size);
    }
}

Area WindowPixels::Update(Area changed) {
    const Point size = Size();
    const Area whole = Box{0, 0, size.x, size.y};
    if (picture_ && picture_->Size() != size) picture_->Resize(size), changed = whole;
    changed &= whole;
    // This also covers a window without a surface: its size is 0 by 0, so nothing is composed.
    if (changed.Empty()) return changed;
    picture_ ? Compose(changed, picture_->Pixels(), size.x) : ComposeOnSurface(changed);
    return changed;
}

void WindowPixels::ComposeOnSurface(const Area& area) {
    const SDL_Surface* surface = SDL_GetWindowSurface(window_);
    if (IsLikeOurs(surface))
        return Compose(area, static_cast<uint32_t*>(surface->pixels), surface->pitch / 4);
    if (!frame_ || frame_->width != surface->w || frame_->height != surface->h)
        frame_ = std::make_unique<Pixmap>(surface->w, surface->h);
    Compose(area, frame_->data.get(), frame_->width);
}

void WindowPixels::Show(const Area& area) {
    if (area.Empty()) return;
    if (!picture_) return ShowSurface(area);
    picture_->Show(area.Boxes());
    picture_->Wait();
}

void WindowPixels::ShowSurface(const Area& area) {
    std::vector<SDL_Rect> rects;
    for (const Box& box : area.Boxes())
        rects.push_back({box.left, box.top, box.right - box.left, box.bottom - box.top});
    if (SDL_Surface* surface = SDL_GetWindowSurface(window_); !IsLikeOurs(surface)) {
        // ComposeOnSurface has created the frame, so Update must have run before.
        SDL_Surface* from = SurfaceOn(*frame_);
        // Copies the pixels as they are, without mixing them with the old ones.
        SDL_SetSurfaceBlendMode(from, SDL_BLENDMODE_NONE);
        for (SDL_Rect source : rects) {
            // SDL writes the clipped rectangle back to the target, so it gets a copy.
            SDL_Rect target = source;
            SDL_BlitScaled(from, &source, surface, &target);
        }
        SDL_FreeSurface(from);
    }
    SDL_UpdateWindowSurfaceRects(window_, rects.data(), int(rects.size()));
}

void WindowPixels::Forget() {
    if (picture_) picture_->Forget();
}

} // namespace platform
