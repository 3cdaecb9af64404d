// For plug-ins: the functions of the support layer, as calls through host function tables.
//
// The sources of a plug-in include the host's headers. Exactly ONE source must also include this header,
// which defines the functions of the support layer as calls through the tables. A function that is in no
// table remains undefined. The linker reports that if it gets the option `-z defs`.
//
//     static RTBool Handshake(int32_t version, RTHandshakeData* data) {
//         data->name = RTAtomFromString("Sample");
//         data->initialize = Start;
//         return true;
//     }
//     static RTBool Setup(int32_t version, RTSetupData* data) {
//         if (!RTConnect(data)) return false;
//         data->handshake = Handshake;
//         return true;
//     }
//
// To call the functions of another table, include its header and its list (see support/extensions/hft.h):
//
//     #include "objects/lum.h"
//     ...
//     static HFT lum;
//     #define HFT_TABLE lum
//     #include "objects/lum_list.h"
//     #undef HFT_TABLE
//     ...
//     lum = RTFindTable("Lum");
#pragma once

#include "support/atom.h"
#include "support/error.h"
#include "support/extensions/extension.h"
#include "support/extensions/support_tables.h"
#include "support/files/file.h"
#include "support/files/stream.h"
#include "support/memory.h"
#include "support/startup.h"

namespace {

template <HFT& table, int selector, class Function> struct ThroughTable;
template <HFT& table, int selector, class Result, class... Arguments>
struct ThroughTable<table, selector, Result(Arguments...)> {
    static Result Call(Arguments... arguments) {
        return reinterpret_cast<Result (*)(Arguments...)>(table[selector])(arguments...);
    }
};

} // namespace

// From here on, HFT_ENTRY defines a function of the host as a call through a table. The attribute `ifunc`
// tells the linker which code belongs to the name. The function is hidden, or else the host's function of the
// same name would be called instead.
#define VELX_HIDDEN __attribute__((visibility("hidden")))
#undef HFT_ENTRY
#undef HFT_REPLACEABLE
#undef HFT_INLINE
#undef HFT_UNFILLED
#define HFT_ENTRY(selector, function)                                                                        \
    extern "C" {                                                                                             \
    VELX_HIDDEN decltype(&function) function##_entry() {                                                     \
        return ThroughTable<HFT_TABLE, selector, decltype(function)>::Call;                                  \
    }                                                                                                        \
    __attribute__((ifunc(#function "_entry"))) decltype(function) function;                                  \
    }                                                                                                        \
    asm(".hidden " #function);
#define HFT_REPLACEABLE(selector, function) HFT_ENTRY(selector, function)
#define HFT_INLINE(selector, function)
#define HFT_UNFILLED(selector, function) HFT_ENTRY(selector, function)

static HFT core;
#define HFT_TABLE core
#include "support/extensions/core_list.h"
#undef HFT_TABLE

static HFT velxSupport;
#define HFT_TABLE velxSupport
#include "support/extensions/velx_support_list.h"
#undef HFT_TABLE

void RestoreFrame(void*) { throw RTError{RTGetExceptionErrorCode()}; }
asm(".hidden RestoreFrame");

// Returns the newest version of one of the host's own tables, or null if there is none. Stores the number of
// the version in `found`. For the tables of other plug-ins, call RTGetHFTByNameAndVersion.
static HFT RTFindTable(const char* name, int32_t* found = nullptr) {
    for (int32_t version : {0x20002, 0x20001, 0x20000}) {
        HFT table = RTGetHFTByNameAndVersion(RTAtomFromString(name), version);
        if (table && found) *found = version;
        if (table) return table;
    }
    return nullptr;
}

// Connects the plug-in to the host. Call this before any other function of the host. Returns false if the
// plug-in can't work with this host.
static bool RTConnect(const RTSetupData* data, int32_t* velxSupportVersion = nullptr) {
    if (data->version != kHandshakeVersion) return false;
    core = data->core;
    velxSupport = RTFindTable("VelxSupport", velxSupportVersion);
    return velxSupport != nullptr;
}
