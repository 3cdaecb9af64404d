/*
 * Keeps the registered handlers and the extensions, and takes the extensions through their stages.
 * RTExtensionMgrInit has to run first, because it creates the host extension, which the stages and
 * RTEnumExtensions skip. The handshake stores a plug-in's procedures in its RTExtension, and the
 * later stages take them out again one by one. Tables and servers made during the export stage are
 * recorded there too, so that unloading can make them obsolete. An unloaded extension is only
 * marked and stays in the list until RTExtensionMgrShutdown, so pointers to it remain valid until
 * then.
 */
#include "support/extensions/extension.h"

#include "support/atom.h"
#include "support/error.h"
#include "support/extensions/support_tables.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <utility>

struct RTExtension {
    RTExtensionHandler* handler;
    RTWord handlerData;
    RTAtom name = kNoAtom;
    bool unloaded = false;
    int32_t version = 0;
    RTSetupProc setup = nullptr;
    RTHandshakeData procedures = {}; // each procedure is removed before it is called
    HFTRecord made = {};             // its tables and servers from the export stage
};

RTExtension* gRTExtension = nullptr;

namespace {

struct NamedHandler {
    RTAtom name;
    RTExtensionHandler* handler;
};
std::vector<NamedHandler> handlers;
std::vector<std::unique_ptr<RTExtension>> extensions; // in the order of their creation

// Returns 4 for a null buffer. Otherwise cuts the name to fit and terminates it: with a size of 3,
// it writes "Ho" and returns 2.
int32_t GetHostName(RTExtensionHandler*, RTWord, char* buffer, int32_t size) {
    constexpr std::string_view kName = "Host";
    if (!buffer) return int32_t(kName.size());
    if (size <= 0) return 0;
    size_t length = kName.copy(buffer, size_t(size) - 1);
    buffer[length] = 0;
    return int32_t(length);
}
RTExtensionHandler hostHandler = {.getName = GetHostName};

} // namespace

// --- Handlers ----------------------------------------------------------------

void RTRegisterExtensionHandlerByName(RTAtom name, RTExtensionHandler* handler) {
    if (RTGetExtensionHandlerByName(name)) Raise(kErrorNameTaken);
    handlers.push_back({name, handler});
}

RTExtensionHandler* RTGetExtensionHandlerByName(RTAtom name) {
    auto found = std::ranges::find(handlers, name, &NamedHandler::name);
    return found != handlers.end() ? found->handler : nullptr;
}

RTExtensionHandler* RTEnumExtensionHandlers(RTHandlerEnumProc procedure, RTWord clientData) {
    // Uses an index, because `procedure` may register another handler, and the growing vector
    // would invalidate iterators.
    for (size_t i = 0; i < handlers.size(); i++) {
        RTExtensionHandler* handler = handlers[i].handler;
        if (!procedure(handler, clientData)) return handler;
    }
    return nullptr;
}

// --- Extensions --------------------------------------------------------------

RTExtension* RTExtensionNew(RTAtom handlerName, RTWord handlerData) {
    RTExtensionHandler* handler = RTGetExtensionHandlerByName(handlerName);
    if (!handler) Raise(kErrorBadParameter);
    // The list owns the extension. The returned pointer stays valid when the vector grows, since
    // only the unique_ptr moves.
    return extensions.emplace_back(new RTExtension{handler, handlerData}).get();
}

RTWord RTExtensionGetHandlerData(const RTExtension* extension) { return extension->handlerData; }

void RTExtensionSetName(RTExtension* extension, RTAtom name) {
    if (extension->unloaded) return;
    // Any number of extensions can be without a name, and the name of an unloaded extension is
    // free again.
    bool taken = name != kNoAtom && std::ranges::any_of(extensions, [&](auto& other) {
                     return !other->unloaded && other->name == name;
                 });
    if (taken) Raise(kErrorExtensionNameTaken);
    extension->name = name;
}

int32_t RTExtensionGetUIName(RTExtension* extension, char* buffer, int32_t size) {
    return extension->handler->getName(extension->handler, extension->handlerData, buffer, size);
}

RTExtension* RTEnumExtensions(RTExtensionEnumProc procedure, RTWord clientData, RTBool skipUnloaded) {
    for (size_t i = 0; i < extensions.size(); i++) { // the procedure may create more extensions
        RTExtension* extension = extensions[i].get();
        if (extension == gRTExtension || (skipUnloaded && extension->unloaded)) continue;
        if (!procedure(extension, clientData)) return extension;
    }
    return nullptr;
}

// --- Callbacks ---------------------------------------------------------------

void* RTCallbackCreate(RTExtension* extension, void* procedure) {
    RTExtensionHandler* handler = extension->handler;
    return RT_HAS(handler, callbackCreate)
               ? handler->callbackCreate(handler, extension->handlerData, procedure)
               : procedure;
}

void RTCallbackDestroy(RTExtension* extension, void* callback) {
    RTExtensionHandler* handler = extension->handler;
    if (RT_HAS(handler, callbackDestroy)) handler->callbackDestroy(handler, extension->handlerData, callback);
}

// Gets no extension, so it finds the handler by its name and passes 0 as the handler data.
void RTCallbackDestroy_20(void* callback) {
    RTExtensionHandler* handler = RTGetExtensionHandlerByName(atom::PlugInFile);
    if (handler && RT_HAS(handler, callbackDestroy)) handler->callbackDestroy(handler, 0, callback);
}

// --- The stages --------------------------------------------------------------

namespace {

struct Report {
    RTStageProgressProc progress;
    RTStageErrorProc error;
    RTWord clientData;

    void Begin(RTExtension* extension, int32_t stage) const {
        if (progress) progress(extension, stage, clientData);
    }
    void Failed(RTExtension* extension, int32_t stage, RTErrorCode code) const {
        if (error) error(extension, stage, code, clientData);
    }
};

void Require(bool condition, RTErrorCode error) {
    if (!condition) Raise(error);
}

// Calls a procedure of the extension through a temporary callback. The guard destroys the callback
// even if the procedure raises an error.
template <class Data> bool Call(RTExtension* extension, RTBool (*procedure)(int32_t, Data*), Data* data) {
    void* callback = RTCallbackCreate(extension, reinterpret_cast<void*>(procedure));
    AtExit destroy([&] { RTCallbackDestroy(extension, callback); });
    return reinterpret_cast<RTBool (*)(int32_t, Data*)>(callback)(extension->version, data);
}

// Works in three steps, each of which supplies the next: `load` returns the setup procedure and
// the version, setup returns the handshake procedure, and the handshake returns the name and the
// procedures for the stages. Any refusal is raised as an error, which RunStage reports before it
// unloads the extension.
void Handshake(RTExtension* extension) {
    RTExtensionHandler* handler = extension->handler;
    if (RT_HAS(handler, load)) {
        Require(handler->load(handler, extension->handlerData, &extension->setup, &extension->version),
                kErrorCannotLoad);
    }
    // Also catches a handler without `load`, because the version is then still 0 and `setup` is
    // null.
    Require(extension->version == kHandshakeVersion && extension->setup, kErrorHandshake);

    RTSetupData setup = {extension->version, extension,
                         RTGetHFTByNameAndVersion(atom::Core, kHandshakeVersion), nullptr};
    Require(Call(extension, extension->setup, &setup), kErrorHandshake);
    Require(setup.handshake, kErrorCannotLoad);

    RTHandshakeData handshake = {.version = extension->version, .hostName = atom::Host, .name = kNoAtom};
    // The plug-in may have created `setup.handshake` with RTCallbackCreate. This callback is called only
    // once, so it is destroyed after the call.
    bool agreed = setup.handshake(extension->version, &handshake);
    RTCallbackDestroy(extension, reinterpret_cast<void*>(setup.handshake));
    Require(agreed, kErrorHandshake);
    // Comes before the procedures are stored. If the name is taken, this raises an error, and the
    // `unload` of the plug-in is not called afterwards.
    RTExtensionSetName(extension, handshake.name);
    extension->procedures = handshake;
}

// Calls `work` for every extension that is still loaded. If `work` raises an error, the extension is reported
// and unloaded.
template <class Work> void RunStage(const Report& report, int32_t stage, Work work) {
    // The size is read again in each round, so an extension that `work` creates is visited too.
    for (size_t i = 0; i < extensions.size(); i++) {
        RTExtension* extension = extensions[i].get();
        if (extension == gRTExtension || extension->unloaded) continue;
        if (RTErrorCode error = RTTry([&] { work(extension); })) {
            report.Failed(extension, stage, error);
            // An error from unloading must not leave the loop, or the remaining extensions would
            // miss this stage.
            RTIgnoreErrors([&] { RTExtensionUnload(extension); }); // the failure is already reported
        }
    }
}

} // namespace

void RTExtensionMgrInitAllExtensions(RTStageProgressProc progress, RTStageErrorProc error,
                                     RTWord clientData) {
    const Report report = {progress, error, clientData};
    RunStage(report, kStageHandshake, [&](RTExtension* extension) {
        report.Begin(extension, kStageHandshake);
        Handshake(extension);
    });

    // The handshake is not in this table, because it has to fill in the procedures that these
    // members point to.
    const struct {
        RTExtensionStage stage;
        RTBool (*RTHandshakeData::*procedure)();
    } stages[] = {
        {kStageExport, &RTHandshakeData::exportTables},
        {kStageImport, &RTHandshakeData::importReplaceAndRegister},
        {kStageInitialize, &RTHandshakeData::initialize},
    };
    for (auto [stage, procedure] : stages) {
        RunStage(report, stage, [&](RTExtension* extension) {
            // Taking the procedure out ensures that it runs only once, even if it fails. An
            // extension without one passes the stage without a progress report.
            auto run = std::exchange(extension->procedures.*procedure, nullptr);
            if (!run) return;
            report.Begin(extension, stage);
            // Only the export stage records into `made`; in the other stages recording is off.
            HFTStartRecord(stage == kStageExport ? &extension->made : nullptr);
            // Stops the recording even if `run` raises an error. Otherwise, `made` of this
            // extension would still be the target after its stage has ended.
            AtExit stop([] { HFTStartRecord(nullptr); });
            Require(run(), kErrorStageFailed);
        });
    }
}

// The plug-in's own `unload` runs first, while its handler has not unloaded it yet. Its errors are
// ignored, but an error from the handler is kept until the tables are obsolete and the extension
// is marked, and is then raised. So a second call does nothing, even after a failure.
void RTExtensionUnload(RTExtension* extension) {
    if (extension->unloaded) return;
    if (auto unload = std::exchange(extension->procedures.unload, nullptr)) RTIgnoreErrors(unload);
    RTExtensionHandler* handler = extension->handler;
    RTErrorCode error = RTTry([&] {
        if (RT_HAS(handler, unload)) handler->unload(handler, extension->handlerData);
    });
    HFTMakeObsolete(extension->made);
    extension->made = {};
    extension->unloaded = true;
    if (error) Raise(error);
}

void RTExtensionMgrUnloadAllExtensions(RTStageProgressProc progress, RTStageErrorProc error,
                                       RTWord clientData) {
    const Report report = {progress, error, clientData};
    // Goes through the extensions in the order of their creation. If unloading raises an error,
    // RunStage reports it and calls RTExtensionUnload again, which returns at once because the
    // extension is already marked.
    RunStage(report, kStageUnload, [&](RTExtension* extension) {
        report.Begin(extension, kStageUnload);
        RTExtensionUnload(extension);
    });
}

// --- The host ----------------------------------------------------------------

void RTExtensionMgrInit() {
    // Has to precede RTExtensionNew, which raises kErrorBadParameter if no handler has this name.
    RTRegisterExtensionHandlerByName(atom::Host, &hostHandler);
    gRTExtension = RTExtensionNew(atom::Host, 0);
    HFTServe(&coreTable);
}

// Deletes the extensions without calling any `unload`, so call RTExtensionMgrUnloadAllExtensions
// first if they are to clean up. Pointers to extensions are invalid afterwards.
void RTExtensionMgrShutdown() {
    handlers.clear();
    extensions.clear();
    gRTExtension = nullptr;
    HFTServerShutdown();
}
