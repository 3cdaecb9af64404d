// BRWSPLUG, the plug-in that a browser loads for PDF documents. The browser calls the functions in this file,
// which mostly call the document's Instance (instance.h).
#include "plugins/web/brwsplug/instance.h"

#include <algorithm>
#include <strings.h>

namespace brwsplug {
namespace {

std::vector<std::unique_ptr<Instance>> instances;

void Destroy(const void* instance) {
    const auto found = std::ranges::find(instances, instance, &std::unique_ptr<Instance>::get);
    if (found == instances.end()) return;
    const std::unique_ptr<Instance> closing = std::move(*found);
    instances.erase(found);
}

NPError NewInstance(const char*, NPP handle, NPMode mode, int16_t count, const char* const* names,
                    const char* const* values, NPSavedData* saved) {
    // A browser with this name passes an invalid pointer as saved data.
    if (UserAgent() == "Mozilla/1.22 (compatible; MSIE 2.0; Mac_PowerPC)") saved = nullptr;
    const auto freeSaved = [](NPSavedData* data) {
        Browser().NPN_MemFree(data->buffer), Browser().NPN_MemFree(data);
    };
    const std::unique_ptr<NPSavedData, decltype(freeSaved)> guard(saved);
    if (!handle || !gLibrary.link) return kNPInvalidInstance;

    const auto valueOf = [&](const char* name) {
        std::optional<std::string> value;
        for (int i = 0; i < count; i++)
            if (strcasecmp(names[i], name) == 0 && values[i]) value = values[i];
        return value;
    };
    const auto href = mode == kNPEmbedded ? valueOf("href") : std::nullopt;
    Instance* instance = instances.emplace_back(new Instance(handle, mode == kNPEmbedded, href)).get();
    const NPError error = instance->Connect(saved, valueOf("return").has_value());
    if (error) Destroy(instance);
    return error;
}

NPError DestroyInstance(NPP handle, NPSavedData** saved) {
    if (!handle) return kNPInvalidInstance;
    Instance* instance = Instance::Of(handle);
    const NPError error = instance ? instance->Save(saved) : kNPNoError;
    Destroy(handle->plugInData);
    return error;
}

NPError SetWindow(NPP handle, NPWindow* window) {
    Instance* instance = Instance::Of(handle);
    return instance ? instance->SetWindow(window) : kNPInvalidInstance;
}

NPError NewStream(NPP handle, const char* type, NPStream* stream, bool seekable, NPStreamType* how) {
    Instance* instance = Instance::Of(handle);
    return instance ? instance->NewStream(type, stream, seekable, how) : kNPInvalidInstance;
}

NPError DestroyStream(NPP handle, NPStream* stream, NPReason reason) {
    Instance* instance = Instance::Of(handle);
    if (instance) instance->DestroyStream(stream, reason);
    return instance ? kNPNoError : kNPInvalidInstance;
}

void StreamAsFile(NPP handle, NPStream* stream, const char* path) {
    if (Instance* instance = Instance::Of(handle)) instance->StreamAsFile(stream, path);
}

int32_t WriteReady(NPP handle, NPStream* stream) {
    constexpr int32_t kBlockSize = 102400;
    return handle && stream ? kBlockSize : 0;
}

int32_t Write(NPP handle, NPStream* stream, int32_t offset, int32_t length, const void* data) {
    Instance* instance = Instance::Of(handle);
    return instance ? instance->Forward(stream, offset, {static_cast<const char*>(data), size_t(length)})
                    : -1;
}

void Print(NPP handle, NPPrint* request) {
    if (Instance* instance = Instance::Of(handle)) instance->Print(request);
}

} // namespace
} // namespace brwsplug

using namespace brwsplug;

NPError NP_GetEntryPoints(NPPlugInFunctions* functions) {
    if (!functions || functions->size < sizeof *functions) return kNPInvalidFunctionTable;
    *functions = {functions->size, kNPInterfaceVersion, NewInstance, DestroyInstance, SetWindow, NewStream,
                  DestroyStream,   StreamAsFile,        WriteReady,  Write,           Print,     nullptr};
    return kNPNoError;
}

NPError NP_Initialize(const NPBrowserFunctions* functions) {
    if (!functions) return kNPInvalidFunctionTable;
    if (functions->version >> 8) return kNPIncompatibleVersion;
    if (functions->size < sizeof *functions) return kNPInvalidFunctionTable;
    gLibrary.browser = functions;
    ChooseLanguage();
    const int32_t error = gLibrary.link ? 0 : EWHLinkOpen(nullptr, &gLibrary.link);
    if (error) ShowError(error, 0);
    return error ? kNPModuleLoadFailed : kNPNoError;
}

NPError NP_Shutdown() {
    while (!instances.empty()) Destroy(instances.back().get());
    if (gLibrary.link) EWHLinkClose(gLibrary.link);
    gLibrary = {};
    return kNPNoError;
}
