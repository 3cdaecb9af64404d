// The entry point of a plug-in, its handshake with the viewer, and the viewer's functions, each of which
// calls an entry of a table.
#include "docmodel/pdmodel.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/files/save.h"
#include "objects/security/encryption.h"
#include "objects/streams/stream_data.h"
#include "plugins/web/support/plug_in.h"
#include "shell/plug_in_files.h"
#include "support/extensions/plugin.h"
#include "viewer/app/pdscreen.h"

#include <algorithm>

// Setup fills these tables. Until then, none of the functions that the lists below define through
// HFT_TABLE may be called.
static HFT lum, pdModel, pdScreen;

#define HFT_TABLE lum
#include "objects/lum_list.h"
#undef HFT_TABLE

#define HFT_TABLE pdModel
#include "docmodel/pdmodel_list.h"
#undef HFT_TABLE

#define HFT_TABLE pdScreen
#include "viewer/app/pdscreen_list.h"
#undef HFT_TABLE

namespace {

bool Obtain(const char* name, HFT* table, int32_t* version) {
    return (*table = RTFindTable(name, version)) != nullptr;
}

// The last step of the handshake, after PlugInMain and Setup. Functions that kPlugIn leaves null
// stay null, because PlugSupCallback passes null through.
RTBool Handshake(int32_t version, RTHandshakeData* data) {
    if (version != kHandshakeVersion) return false;
    data->name = RTAtomFromString(kPlugIn.extensionName);
    data->exportTables = PlugSupCallback(kPlugIn.exportTables);
    data->importReplaceAndRegister = PlugSupCallback(kPlugIn.importReplaceAndRegister);
    data->initialize = PlugSupCallback(kPlugIn.initialize);
    data->unload = PlugSupCallback(kPlugIn.unload);
    return true;
}

// The order matters: the version is checked before `data` is used, and the extension is stored
// before PlugSupCallback, which creates the callback in its name.
RTBool Setup(int32_t version, RTSetupData* data) {
    if (version != kHandshakeVersion || !RTConnect(data, &gPlugIn.velxSupportVersion)) return false;
    gPlugIn.extension = data->extension;
    if (!Obtain("Lum", &lum, &gPlugIn.lumVersion) || !Obtain("PDModel", &pdModel, &gPlugIn.pdModelVersion) ||
        !Obtain("PdScreen", &pdScreen, &gPlugIn.pdScreenVersion))
        return false;
    data->handshake = PlugSupCallback(Handshake);
    return true;
}

} // namespace

// Offers the smaller of both versions. A newer host gets kHandshakeVersion; an older one gets its
// own version back and is refused later, by Setup. Without `platformData`, the module stays null.
VELX_API RTBool PlugInMain(int32_t hostVersion, int32_t* version, RTSetupProc* setup,
                           const UILPlugInPlatformData* platformData) {
    if (platformData) gPlugIn.module = platformData->module;
    *version = std::min(hostVersion, kHandshakeVersion);
    *setup = Setup;
    return true;
}
