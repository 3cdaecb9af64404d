#include "support/startup.h"

#include "support/atom.h"
#include "support/extensions/extension.h"
#include "support/extensions/support_tables.h"
#include "support/files/default_file_system.h"
#include "support/files/open_file.h"

#include <map>

static std::map<RTAtom, RTWord> configuration;

void RTInitialize() {
    RTAtomInitialize();
    RTDefaultFileSysInitialize();
    RTFileRegisterFileSys(nullptr, RTGetDefaultFileSys());
    configuration.try_emplace(atom::CanEdit, 0); // keeps a value that the host has set before
    RTSetConfiguration(atom::Product, reinterpret_cast<RTWord>("Perusa"));
    RTExtensionMgrInit();
    HFTServe(&velxSupportTable);
}

void RTShutdown() {
    RTExtensionMgrShutdown();
    configuration.clear();
    RTFileShutdown();
    RTAtomShutdown();
}

RTWord RTGetConfiguration(RTAtom key) {
    auto entry = configuration.find(key);
    return entry != configuration.end() ? entry->second : -1;
}

void RTSetConfiguration(RTAtom key, RTWord value) { configuration[key] = value; }
