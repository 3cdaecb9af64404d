// Shows the shapes of the pointer as cursors of the host.
#include "platform/windows/host/host.h"
#include "platform/windows/host/host_thread.h"
#include "platform/windows/host/late_sdl.h"

#include <algorithm>
#include <cstdio>
#include <deque>
#include <fstream>

namespace platform {

namespace {

// Deletes the file in which SDL 2 passes the pixels of a cursor to a Wayland compositor, because SDL never
// deletes this file.
void RemoveCursorFile() {
    std::ifstream maps("/proc/self/maps");
    for (std::string line; std::getline(maps, line);)
        if (line.find("/sdl-shared-") != line.npos) std::remove(line.c_str() + line.find('/'));
}

SDL_Cursor* MakeCursor(const PointerShape& shape) {
    static const SDL_SystemCursor system[] = {
        SDL_SYSTEM_CURSOR_ARROW,  SDL_SYSTEM_CURSOR_ARROW,    SDL_SYSTEM_CURSOR_IBEAM,
        SDL_SYSTEM_CURSOR_WAIT,   SDL_SYSTEM_CURSOR_SIZENWSE, SDL_SYSTEM_CURSOR_SIZENESW,
        SDL_SYSTEM_CURSOR_SIZEWE, SDL_SYSTEM_CURSOR_SIZENS,   SDL_SYSTEM_CURSOR_SIZEALL,
        SDL_SYSTEM_CURSOR_HAND,   SDL_SYSTEM_CURSOR_NO};
    if (!shape.image) return SDL_CreateSystemCursor(system[shape.system]);
    Pixmap& image = *shape.image;
    SDL_Surface* from = SurfaceOn(image);
    SDL_Surface* large = SDL_CreateRGBSurfaceWithFormat(0, HostPoints(image.width), HostPoints(image.height),
                                                        32, SDL_PIXELFORMAT_ARGB8888);
    SDL_SetSurfaceBlendMode(from, SDL_BLENDMODE_NONE);
    SDL_BlitScaled(from, nullptr, large, nullptr);
    SDL_Cursor* cursor = SDL_CreateColorCursor(large, HostPoints(shape.xHot), HostPoints(shape.yHot));
    SDL_FreeSurface(large);
    SDL_FreeSurface(from);
    if (IsHostOnWayland()) RemoveCursorFile();
    return cursor;
}

bool LookAlike(const PointerShape& a, const PointerShape& b) {
    if (a.system != b.system || a.xHot != b.xHot || a.yHot != b.yHot || !a.image != !b.image) return false;
    return a.image == b.image ||
           (a.image->width == b.image->width && a.image->height == b.image->height &&
            std::equal(a.image->Row(0), a.image->Row(a.image->height), b.image->Row(0)));
}

} // namespace

void ShowPointer(std::shared_ptr<PointerShape> shape) {
    DoOnHost([shape] {
        // The cursors that were created last are kept, because the pointer often changes between the same
        // shapes.
        struct Kept {
            std::shared_ptr<PointerShape> shape;
            int size; // the size of 64 units in points, which depends on the scale
            SDL_Cursor* cursor;
        };
        constexpr size_t kMost = 32;
        // This list is never deleted, because this thread still runs while the program ends.
        static auto& all = *new std::deque<Kept>;
        SDL_ShowCursor(shape ? SDL_ENABLE : SDL_DISABLE);
        if (!shape) return;
        const int size = HostPoints(64);
        auto found = std::ranges::find_if(
            all, [&](const Kept& kept) { return kept.size == size && LookAlike(*kept.shape, *shape); });
        if (found == all.end()) {
            SDL_Cursor* cursor = MakeCursor(*shape);
            if (!cursor) return;
            found = all.insert(all.end(), {shape, size, cursor});
        }
        SDL_SetCursor(found->cursor);
        if (all.size() <= kMost) return;
        SDL_FreeCursor(all.front().cursor);
        all.pop_front();
    });
}

} // namespace platform
