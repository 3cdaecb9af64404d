// Serves the table "PdScreen".
#include "viewer/app/pdscreen.h"

#include "viewer/app/startup.h"
#include "viewer/base/replaceable.h"

#include <utility>

using viewer::pdScreenTable;

namespace {

// Builds the table of replaceable functions on the first request and hands the same table to later
// callers, until it is destroyed. A request for a version above kHighestVersion gets null.
constexpr int32_t kHighestVersion = 0x20002;
constexpr int32_t kNumEntries = 249;

#undef HFT_REPLACEABLE
// The static_cast makes the compiler reject a default whose signature differs from the public
// function. After the reinterpret_cast, nothing would reveal the mismatch.
#define HFT_REPLACEABLE(selector, function)                                                                  \
    {selector, reinterpret_cast<void*>(static_cast<decltype(&function)>(DEFAULT##function)), kHFTReplaceable},

const HFTEntry entries[] = {
#include "viewer/app/pdscreen_list.h"
};

} // namespace

HFT UIAppBuildPdScreenHFT(HFTServer* server) {
    HFT table = HFTNew(server, kNumEntries);
    for (auto [selector, procedure, flags] : entries) HFTReplaceEntry(table, selector, procedure, flags);
    return table;
}

HFT ProvidePdScreenHFT(HFTServer* server, int32_t version, RTWord) {
    if (version > kHighestVersion) return nullptr;
    if (!pdScreenTable) pdScreenTable = UIAppBuildPdScreenHFT(server);
    return pdScreenTable;
}

// The pointer becomes null, so a later request builds a new table.
void DestroyPdScreenHFT(HFTServer*, RTWord) { HFTDestroy(std::exchange(pdScreenTable, nullptr)); }
