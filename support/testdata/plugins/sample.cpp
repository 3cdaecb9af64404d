// A plug-in for tests. Its host function table has one function, which counts the bytes of a file. If it was
// built under the name "Failing", its start fails.
#include "support/extensions/plugin.h"

#include <cstring>

extern "C" VELX_TYPE int unloads;
int unloads = 0;

namespace {

HFT table;

int32_t CountBytes(const char* path) {
    RTPathPtr name(RTPathFromPlatformPath(path));
    RTFilePtr file(RTFileOpen(nullptr, name.get(), kFileRead));
    RTStmPtr stm(RTFileStmRdOpen(file.get(), 0));
    int32_t count = 0;
    while (RTStmGetc(stm.get()) >= 0) count++;
    return count;
}

RTBool ExportTables() {
    auto provide = [](HFTServer*, int32_t, RTWord) { return table; };
    HFTServer* server = HFTServerNew(SAMPLE_NAME, provide, nullptr, 0);
    table = HFTNew(server, 1);
    HFTReplaceEntry(table, 1, reinterpret_cast<void*>(CountBytes), 0);
    return true;
}

// Checks that the plug-in can catch an error of the host. The failing plug-in then raises an error, which the
// host must catch.
RTBool Initialize() {
    RTErrorCode error = RTTry([] { CountBytes("C:\\NO\\SUCH.FILE"); });
    if (RTErrorArea(error) != 13) return false;
    if (strcmp(SAMPLE_NAME, "Failing") == 0) Raise(kErrorBadParameter);
    return true;
}

RTBool Handshake(int32_t, RTHandshakeData* data) {
    data->name = RTAtomFromString(SAMPLE_NAME);
    data->exportTables = ExportTables;
    data->initialize = Initialize;
    data->unload = [] { unloads++; };
    return true;
}

RTBool Setup(int32_t, RTSetupData* data) {
    if (!RTConnect(data)) return false;
    data->handshake = Handshake;
    return true;
}

} // namespace

VELX_API RTBool PlugInMain(int32_t hostVersion, int32_t* version, RTSetupProc* setup) {
    *version = std::min(hostVersion, kHandshakeVersion);
    *setup = Setup;
    return true;
}
