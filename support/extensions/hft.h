// Host function tables: how plug-ins call the host, and each other, by number.
//
// A table is an array of words. Word n is the procedure with the number n, word 0 belongs
// to the table itself. A server hands its table out by name and version. A plug-in can put
// a procedure of its own in the place of a replaceable entry, and call the one it replaced.
//
// The host writes each of its tables down once, as a list of numbers and functions; what
// the functions take and return is said by the headers that declare them:
//
//     HFT_ENTRY(26, RTFileSysOpenFile)      cannot be replaced
//     HFT_REPLACEABLE(44, UIDocOpen)
//     HFT_INLINE(16, FixedMatrixConcat)     plug-ins have it from the header
//     HFT_UNFILLED(155, PDPageRemoveAnnot)  plug-ins know it, but this host cannot do it
//
// From the list comes the table that the host serves,
//
//     const HFTEntry entries[] = {
//     #include "support/extensions/velx_support_list.h"
//     };
//     HFTDefinition velxSupport = {"VelxSupport", 0x20002, 54, entries};
//     HFTServe(&velxSupport);
//
// and in a plug-in every function under its own name, as a call through the table: see
// support/extensions/plugin.h.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

#include <span>
#include <vector>

inline constexpr RTErrorCode kErrorNotReplaceable = 0x400B0006;
inline constexpr RTErrorCode kErrorObsoleteEntry = 0x400B0007; // called, but there is nothing (any more)

// --- Tables ----------------------------------------------------------------

using HFT = void**;
struct HFTServer;

inline constexpr int32_t kHFTReplaceable = 1; // the one flag of an entry

// Every entry of a new table is replaceable and raises kErrorObsoleteEntry.
VELX_API HFT HFTNew(HFTServer* server, int32_t selectors);
VELX_API void HFTDestroy(HFT table);

VELX_API RTBool HFTSelectorIsValid(HFT table, int32_t selector);
VELX_API RTBool HFTEntryIsReplaceable(HFT table, int32_t selector);
VELX_API void HFTReplaceEntry(HFT table, int32_t selector, void* procedure, int32_t flags);

// What a procedure has replaced in its entry, or null.
VELX_API void* HFTGetReplacedEntry(HFT table, int32_t selector, void* procedure);

VELX_API void CallObsoleteProc(); // raises kErrorObsoleteEntry

// --- Servers ---------------------------------------------------------------

using HFTProvideProc = HFT (*)(HFTServer* server, int32_t version, RTWord clientData); // null: not there
using HFTDestroyProc = void (*)(HFTServer* server, RTWord clientData);

// Of several servers with one name the newest counts.
VELX_API HFTServer* HFTServerNew(const char* name, HFTProvideProc provide, HFTDestroyProc destroy,
                                 RTWord clientData);
VELX_API void HFTServerDestroy(HFTServer* server);
VELX_API RTAtom HFTServerGetName(const HFTServer* server);
VELX_API HFT HFTServerGetHFT(HFTServer* server, int32_t version);
VELX_API HFT RTGetHFTByNameAndVersion(RTAtom name, int32_t version);
void HFTServerShutdown(); // forgets all servers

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
    int32_t version; // the highest; all lower ones get the same table
    int32_t selectors;
    std::span<const HFTEntry> entries;
    HFT table = nullptr; // made when it is first asked for
};
VELX_API HFTServer* HFTServe(HFTDefinition* definition);

// --- What a plug-in leaves behind -----------------------------------------

struct HFTRecord {
    std::vector<HFT> tables;
    std::vector<HFTServer*> servers;
};

// Records new tables and servers until it is called with null.
void HFTStartRecord(HFTRecord* record);

// To be called when the plug-in has been unloaded: its tables, which others may still use, then
// raise kErrorObsoleteEntry, and its servers are removed.
void HFTMakeObsolete(const HFTRecord& record);
