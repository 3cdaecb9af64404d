/*
 * Stores one number per kind and handle in tables that the whole process shares under a single
 * mutex, and reads two of the kinds for presentation spaces.
 */
#include "platform/windows/heights.h"

#include <mutex>
#include <unordered_map>

namespace {

struct Maps {
    std::mutex mutex;
    std::unordered_map<uint32_t, intptr_t> kinds[kMapKinds];
};

// The tables are never deleted, so they remain usable while the process exits.
Maps& TheMaps() {
    static Maps* maps = new Maps;
    return *maps;
}

} // namespace

void UILMapSet(UILMapKind kind, uint32_t handle, intptr_t value) {
    std::lock_guard lock(TheMaps().mutex);
    TheMaps().kinds[kind][handle] = value;
}

// A stored 0 cannot be told from a missing entry.
intptr_t UILMapGet(UILMapKind kind, uint32_t handle) {
    std::lock_guard lock(TheMaps().mutex);
    auto found = TheMaps().kinds[kind].find(handle);
    return found == TheMaps().kinds[kind].end() ? 0 : found->second;
}

void UILMapRemove(UILMapKind kind, uint32_t handle) {
    std::lock_guard lock(TheMaps().mutex);
    TheMaps().kinds[kind].erase(handle);
}

HWND HPS2HWND(HPS ps) { return HWND(UILMapGet(kMapWindows, ps)); }

int32_t HeightOf(HPS ps) { return int32_t(UILMapGet(kMapHeights, ps)); }
