/*
 * Keeps one table per HandleMap value, from window handles to integers wide enough for a pointer.
 * One mutex guards all the tables, so several threads can use them.
 */
#include "shell/servers/handle_maps.h"

#include <mutex>
#include <unordered_map>

namespace shell {

namespace {

struct Maps {
    std::mutex mutex;
    // kMapProcedures is the last enumerator, so adding one gives the count.
    std::unordered_map<HWND, intptr_t> all[kMapProcedures + 1];
};

Maps& TheMaps() {
    // Never deleted, so windows that are destroyed late can still use the maps.
    static Maps* maps = new Maps;
    return *maps;
}

} // namespace

void UILMapSet(HandleMap map, HWND window, intptr_t value) {
    std::lock_guard lock(TheMaps().mutex);
    TheMaps().all[map][window] = value;
}

intptr_t UILMapGet(HandleMap map, HWND window) {
    std::lock_guard lock(TheMaps().mutex);
    auto found = TheMaps().all[map].find(window);
    return found == TheMaps().all[map].end() ? 0 : found->second;
}

void UILMapRemove(HandleMap map, HWND window) {
    std::lock_guard lock(TheMaps().mutex);
    TheMaps().all[map].erase(window);
}

} // namespace shell
