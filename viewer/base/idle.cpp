// The idle procedures are in one array, oldest first, and UIAppIdle goes through it backwards. Meanwhile,
// entries are only added at the end or marked as unregistered, so that procedures can register and unregister
// others.
#include "viewer/base/idle.h"

#include "docmodel/drawing/page_cache.h"
#include "support/files/read_mode.h"
#include "support/util.h"
#include "viewer/base/app_server.h"
#include "viewer/base/calls.h"
#include "viewer/base/cause.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/preferences.h"
#include "viewer/base/scopes.h"
#include "viewer/base/system.h"

#include <algorithm>
#include <vector>

using namespace viewer;

namespace {

struct UIAppIdleEntry {
    UIIdleProc procedure; // null once it is unregistered
    RTWord clientData;
    uint32_t period;
    // The tick from which the procedure may run.
    uint32_t due;
    bool oneShot;
};

std::vector<UIAppIdleEntry> entries;
int UIAppIdleDepth; // number of idle procedures that are running
// Changed by UIAppSetBusy. Each running idle procedure adds one to it, through the Busy object in
// Run.
int32_t busyDepth;

// Searches from the end, where the newest entries are. The pointer is valid only until the array
// changes.
const UIAppIdleEntry* FindNewest(UIIdleProc procedure, RTWord clientData) {
    auto entry = std::find_if(entries.rbegin(), entries.rend(), [&](const UIAppIdleEntry& candidate) {
        return candidate.procedure == procedure && candidate.clientData == clientData;
    });
    return entry != entries.rend() ? &*entry : nullptr;
}

// While a procedure runs, a loop in UIAppIdle holds an index into the array, and erasing entries
// would shift the others under it. Entries marked meanwhile are erased once no procedure is
// running.
void Compact() {
    if (UIAppIdleDepth == 0)
        std::erase_if(entries, [](const UIAppIdleEntry& entry) { return !entry.procedure; });
}

// Runs one idle procedure. `entry` is a copy, because the array may move in memory when the procedure
// registers others.
void Run(UIAppIdleEntry entry) {
    Busy busy;
    const ByDocument cause;
    ScopedCount running(UIAppIdleDepth);
    Guarded([&] { entry.procedure(entry.clientData); });
    // This also happens after an error in the procedure. `running` still counts here, so the entry
    // is only marked. Registrations that the procedure has just made with the same client data are
    // removed too.
    if (entry.oneShot) UIAppUnregisterIdleProc(entry.procedure, entry.clientData);
}

} // namespace

void UIAppAddIdleEntry(UIIdleProc procedure, RTWord clientData, uint32_t period, RTBool oneShot) {
    // At tick 100, a one-shot with a delay of 5 is due at 105, while a repeating procedure is due
    // at once, whatever its period.
    const uint32_t due = RTTicks() + (oneShot ? period : 0);
    entries.push_back({procedure, clientData, period, due, oneShot != 0});
    UIAppScheduleIdle(due);
}

void UIAppRegisterIdleProc(UIIdleProc procedure, RTWord clientData, uint32_t period) {
    UIAppAddIdleEntry(procedure, clientData, period, false);
}

void UIAppRegisterDelayedProc(UIIdleProc procedure, RTWord clientData, uint32_t delay) {
    UIAppAddIdleEntry(procedure, clientData, delay, true);
}

void UIAppUnregisterIdleProc(UIIdleProc procedure, RTWord clientData) {
    for (UIAppIdleEntry& entry : entries) {
        if (entry.procedure == procedure && entry.clientData == clientData) entry.procedure = nullptr;
    }
    Compact();
}

uint32_t UIAppGetIdleProcDueTime(UIIdleProc procedure, RTWord clientData) {
    const UIAppIdleEntry* entry = FindNewest(procedure, clientData);
    return entry ? entry->due : 0;
}

bool viewer::IsIdleProcRegistered(UIIdleProc procedure, RTWord clientData) {
    return FindNewest(procedure, clientData) != nullptr;
}

void viewer::ForgetIdleProcs() {
    for (UIAppIdleEntry& entry : entries) entry.procedure = nullptr;
    Compact();
}

uint32_t UIAppIdle() {
    const uint32_t now = RTTicks();
    // Asks to be called again at the next tick, and leaves all due times as they are.
    if (UIAppCheckFilesBusy(false)) return now + 1;

    // An index stays valid when a procedure registers others and the array moves. New entries land
    // behind `i`, so they wait for the next call.
    for (size_t i = entries.size(); i-- > 0;) {
        if (!entries[i].procedure || entries[i].due > now) continue;
        // The next time is set before the procedure runs, so that a nested call of UIAppIdle does
        // not start it again before its period has passed. It counts from now, so missed runs are
        // not made up: with a period of 10, an entry due at 110 that runs at 137 is next due at
        // 147.
        entries[i].due = now + entries[i].period;
        Run(entries[i]);
    }
    Compact();

    // This remains the result if no entries are left.
    uint32_t earliest = kNeverDue;
    for (const UIAppIdleEntry& entry : entries) earliest = std::min(earliest, entry.due);
    return earliest;
}

int32_t UIAppSetBusy(RTBool enter) { return busyDepth += enter ? 1 : -1; }

RTBool UIAppIsIdle() {
    // An idle procedure that runs during a command sees a count of 2, so the viewer is not idle
    // then, even behind a modal dialog.
    return busyDepth == 0 || (busyDepth == 1 && (UIAppIdleDepth == 1 || UIDlgAppModalVisP()));
}

RTBool UIAppCheckFilesBusy(RTBool beep) {
    if (!RTFileIsAnyFileBusy()) return false;
    if (beep) UISysBeep(1);
    return true;
}

// --- The page cache ---------------------------------------------------------------

void UIAppStartPageCacheIdle() {
    // The second check keeps a repeated call from adding another entry.
    if (PrefFlag(kPrefUsePageCache) && !IsIdleProcRegistered(UIAppPageCacheIdle, 0))
        UIAppRegisterIdleProc(UIAppPageCacheIdle, 0, kTicksPerSecond);
}

void UIAppPageCacheIdle(RTWord) {
    const RTNoWaiting isOnlyAhead;
    RTWord cancelData = 0;
    UICancelProc cancel = UIAppGetPageCacheCancelProc(&cancelData);
    // The fallback overwrites `cancelData` as well, so the data always belongs to the procedure
    // that is used.
    if (!cancel) cancel = UIAppGetCancelProc(&cancelData);
    // Asks before starting, so that no work begins when it is already canceled.
    if (!cancel || !cancel(cancelData)) PDPageCacheDoSomething(cancel, cancelData);
    // The procedure is running here, so its entry is only marked, and UIAppIdle erases it later.
    // UIAppStartPageCacheIdle must be called to resume the work.
    if (!PDPageCacheWorkPending()) UIAppUnregisterIdleProc(UIAppPageCacheIdle, 0);
}
