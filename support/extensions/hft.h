// Host function tables (HFT). Through them, plug-ins call functions of the host and of each other by numbers.
//
// A table is an array of pointers. The entry n is the function with the number n. A server provides a table
// under a name and a version. A plug-in can replace an entry if the entry allows that, and can still call the
// replaced function.
//
// Each table of the host is defined by one list of numbers and functions:
//
//     HFT_ENTRY(26, RTFileSysOpenFile)      can't be replaced
//     HFT_REPLACEABLE(44, UIDocOpen)        can be replaced
//     HFT_INLINE(16, FixedMatrixConcat)     plug-ins use the inline function in the header
//     HFT_UNFILLED(155, PDPageRemoveAnnot)  plug-ins know the function, but this host does not have it
//
// The host makes its table from the list:
//
//     const HFTEntry entries[] = {
//     #include "support/extensions/velx_support_list.h"
//     };
//     HFTDefinition velxSupport = {"VelxSupport", 0x20002, 54, entries};
//     HFTServe(&velxSupport);
//
// In a plug-in, the list defines the functions as calls through the table (see support/extensions/plugin.h).
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

#include <span>
#include <vector>

inline constexpr RTErrorCode kErrorNotReplaceable = 0x400B0006;
inline constexpr RTErrorCode kErrorObsoleteEntry = 0x400B0007; // not implemented, or its plug-in is unloaded

// --- Tables ----------------------------------------------------------------

using HFT = void**;
struct HFTServer;

inline constexpr int32_t kHFTReplaceable = 1; // the only flag of an entry

// Creates a host function table with the entries 1 to `selectors`. Calling an entry raises
// kErrorObsoleteEntry until HFTReplaceEntry has given it a function.
VELX_API HFT HFTNew(HFTServer* server, int32_t selectors);
VELX_API void HFTDestroy(HFT table);

VELX_API RTBool HFTSelectorIsValid(HFT table, int32_t selector);
VELX_API RTBool HFTEntryIsReplaceable(HFT table, int32_t selector);
VELX_API void HFTReplaceEntry(HFT table, int32_t selector, void* procedure, int32_t flags);

// Returns the function that `procedure` has replaced in an entry, or null if there was none.
VELX_API void* HFTGetReplacedEntry(HFT table, int32_t selector, void* procedure);

VELX_API void CallObsoleteProc(); // raises kErrorObsoleteEntry

// --- Servers ---------------------------------------------------------------

// A procedure that returns the table of a server in the requested version, or null if there is none.
using HFTProvideProc = HFT (*)(HFTServer* server, int32_t version, RTWord clientData);
using HFTDestroyProc = void (*)(HFTServer* server, RTWord clientData);

// Creates a server, which provides host function tables. If several servers have the same name, the newest
// one is used.
VELX_API HFTServer* HFTServerNew(const char* name, HFTProvideProc provide, HFTDestroyProc destroy,
                                 RTWord clientData);
VELX_API void HFTServerDestroy(HFTServer* server);
VELX_API RTAtom HFTServerGetName(const HFTServer* server);
VELX_API HFT HFTServerGetHFT(HFTServer* server, int32_t version);
VELX_API HFT RTGetHFTByNameAndVersion(RTAtom name, int32_t version);
void HFTServerShutdown();

// --- Tables from a list ----------------------------------------------------

struct HFTEntry {
    int32_t selector;
    void* procedure;
    int32_t flags;
};
#define HFT_ENTRY(selector, function) {selector, reinterpret_cast<void*>(function), 0},
#define HFT_REPLACEABLE(selector, function) {selector, reinterpret_cast<void*>(function), kHFTReplaceable},
#define HFT_INLINE(selector, function) HFT_ENTRY(selector, function)
#define HFT_UNFILLED(selector, function)

struct HFTDefinition {
    const char* name;
    int32_t version; // the highest version; requests for lower ones get the same table
    int32_t selectors;
    std::span<const HFTEntry> entries;
    HFT table = nullptr; // created at the first request
};
VELX_API HFTServer* HFTServe(HFTDefinition* definition);

// --- What a plug-in leaves behind -----------------------------------------

struct HFTRecord {
    std::vector<HFT> tables;
    std::vector<HFTServer*> servers;
};

// Starts to record new tables and servers: from now on, each one is also added to `record`. A table that a
// server creates on request is only added if the server is in `record`, too. To end this, call the function
// with null.
void HFTStartRecord(HFTRecord* record);

// Removes the servers in `record`, which an unloaded plug-in has created. Other plug-ins may still use the
// tables in `record`, so their entries raise kErrorObsoleteEntry from now on.
void HFTMakeObsolete(const HFTRecord& record);
