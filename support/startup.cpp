#include "support/startup.h"

#include "support/atom.h"
#include "support/defaultfilesys.h"
#include "support/extension.h"
#include "support/openfile.h"
#include "support/tables.h"

#include <map>

static std::map<RTAtom, RTWord> configuration;

void RTInitialize() {
    RTAtomInitialize();
    RTDefaultFileSysInitialize();
    RTFileRegisterFileSys(nullptr, RTGetDefaultFileSys());
    RTSetConfiguration(atom::CanEdit, 0);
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
