// The surfaces of presentation spaces, by handle.
#include "platform/windows/drawing/surface.h"

#include <mutex>
#include <unordered_map>

namespace platform {

namespace {
struct Table {
    std::mutex mutex;
    std::unordered_map<uintptr_t, std::shared_ptr<Surface>> surfaces;
};

Table& Surfaces() {
    static Table* table = new Table; // never deleted, because threads may use it until the end
    return *table;
}
} // namespace

std::shared_ptr<Surface> SurfaceOf(uintptr_t presentationSpace) {
    Table& table = Surfaces();
    std::lock_guard lock(table.mutex);
    auto found = table.surfaces.find(presentationSpace);
    return found == table.surfaces.end() ? nullptr : found->second;
}

void SetSurface(uintptr_t presentationSpace, std::shared_ptr<Surface> surface) {
    Table& table = Surfaces();
    std::lock_guard lock(table.mutex);
    // The old surface is moved to `surface`, and so destroyed after the lock is released. Its destructor may
    // call the functions in this file, which need the lock.
    if (surface)
        table.surfaces[presentationSpace].swap(surface);
    else if (auto found = table.surfaces.find(presentationSpace); found != table.surfaces.end()) {
        surface = std::move(found->second);
        table.surfaces.erase(found);
    }
}

} // namespace platform
