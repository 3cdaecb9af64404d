/*
 * Carries one document's calls between the browser and the viewer. Saved views and print requests
 * go to the viewer, and the viewer's verbs become browser requests, status texts or changes to the
 * main stream. The constructor stores the object in the browser's handle, where `Of` finds it.
 * `Connect` opens `viewer_`, so it has to succeed before the methods that use the viewer are
 * called. Once the viewer has ended the connection, the object stays in the handle until it is
 * destroyed, but `hasEnded_` hides it from `Of`.
 */
#include "plugins/web/brwsplug/instance.h"

#include "platform/windows/drawing/device.h"
#include "platform/windows/drawing/metafile.h"
#include "plugins/web/link/print_request.h"

#include <cmath>

namespace brwsplug {
namespace {

// The capability is in pixels per metre, and an inch is 0.0254 m. The result is rounded because
// 3779 pixels per metre give 95.99, which has to become 96, not 95.
int32_t DotsPerInch(HDC device, DeviceCapability pelsPerMeter) {
    return int32_t(std::lround(DevQueryCaps(device, pelsPerMeter) * 0.0254));
}

int32_t ColorsOf(HDC device) {
    const int32_t bits = DevQueryCaps(device, CAPS_COLOR_BITCOUNT),
                  planes = DevQueryCaps(device, CAPS_COLOR_PLANES),
                  colors = DevQueryCaps(device, CAPS_COLORS);
    return bits > 1 ? bits * planes : colors > 1 ? colors : planes;
}

EWHPrintRequest RequestFor(const NPWindow& place, HPS space, const std::string& metafile) {
    const HDC device = GpiQueryDevice(space);
    const int32_t height = DevQueryCaps(device, CAPS_HEIGHT);
    // The browser counts rows down from the top, the platform up from the bottom. The result
    // includes its right and top edges: on a device 1000 high, (50, 100, 250, 300) becomes left
    // 50, bottom 700, right 249, top 899.
    const auto upwards = [=](int32_t left, int32_t top, int32_t right, int32_t bottom) {
        return RECTL{left, height - bottom, right - 1, height - top - 1};
    };
    return {.embedded = true,
            .render = true,
            .metafile = metafile,
            .device = device,
            .xResolution = DotsPerInch(device, CAPS_HORIZONTAL_RESOLUTION),
            .yResolution = DotsPerInch(device, CAPS_VERTICAL_RESOLUTION),
            .colors = ColorsOf(device),
            .isPostScript = DevQueryCaps(device, CAPS_TECHNOLOGY) == CAPS_TECH_POSTSCRIPT,
            .window = place.window,
            .page = upwards(place.x, place.y, place.x + place.width, place.y + place.height),
            .clip = upwards(place.clip.left, place.clip.top, place.clip.right, place.clip.bottom)};
}

} // namespace

// --- Life ------------------------------------------------------------------------------

Instance* Instance::Of(NPP handle) {
    auto* instance = handle ? static_cast<Instance*>(handle->plugInData) : nullptr;
    return instance && !instance->hasEnded_ ? instance : nullptr;
}

Instance::Instance(NPP handle, bool isEmbedded, std::optional<std::string> href)
    : handle_(handle), isEmbedded_(isEmbedded), href_(std::move(href)),
      viewer_(this, [this](int32_t reason) { Ended(reason); }) {
    handle_->plugInData = this;
}

// Gives the window back first, so that its messages no longer reach this object while the viewer
// closes. The viewer is closed here rather than by its own destructor, because its events can
// still use `streams_`, which is destroyed before `viewer_`.
Instance::~Instance() {
    handle_->plugInData = nullptr;
    RestoreWindow();
    viewer_.Close();
}

NPError Instance::Connect(NPSavedData* saved, bool isReturn) {
    if (viewer_.Open(gLibrary.link)) return kNPGenericError;
    if (saved && saved->length > 0)
        viewer_->SetViewDef({static_cast<const char*>(saved->buffer), size_t(saved->length)});
    if (isReturn) viewer_->Command("return", "");
    return kNPNoError;
}

// Called when the viewer has ended the connection. Reports an error only if the viewer's process has ended
// unexpectedly. Otherwise the viewer has told the user why.
void Instance::Ended(int32_t reason) {
    // Set before the calls below, so that a browser call made during them finds no instance.
    hasEnded_ = true;
    streams_.clear();
    RestoreWindow();
    if (reason == kEWHPeerGone) Browser().NPN_Status(handle_, Text(kTextInternalError).c_str());
}

NPError Instance::Save(NPSavedData** saved) {
    constexpr int kFirstThatSaves = 7;
    if (!saved || isEmbedded_ || BrowserMinorVersion() < kFirstThatSaves) return kNPNoError;
    const std::string view = viewer_->GetViewDef();
    if (view.empty()) return kNPNoError;
    // The browser frees the record and its buffer, so both have to come from its own allocator.
    auto* record = static_cast<NPSavedData*>(Browser().NPN_MemAlloc(sizeof(NPSavedData)));
    auto* buffer = static_cast<char*>(Browser().NPN_MemAlloc(uint32_t(view.size())));
    if (!record || !buffer) {
        Browser().NPN_MemFree(record), Browser().NPN_MemFree(buffer);
        return kNPOutOfMemory;
    }
    *(*saved = record) = {int32_t(view.copy(buffer, view.size())), buffer};
    return kNPNoError;
}

// --- The viewer's calls --------------------------------------------------------------------

NPError Instance::Show(const std::string& url) {
    return Browser().NPN_GetURL(handle_, url.c_str(), kNPCurrentWindow);
}

int32_t Instance::ProcedureCall(const std::string& verb, std::string_view data) {
    const std::string text = ewh::TextIn(data);
    if (verb == "opendoc") return Show(text);
    if (verb == "doabout") {
        const std::string url = Text(text == "Quillbox" ? kTextAboutFullEdition : kTextAboutFreeEdition);
        return url.empty() ? kEWHFailed : Show(url); // on failure, the viewer shows its own About box
    }
    if (verb == "status") Browser().NPN_Status(handle_, text.c_str());
    if (verb == "docready") {
        // If the viewer has asked for a password, the browser's own window has the focus now. The document
        // must get it back.
        if (WinIsChild(window_, WinQueryFocus())) WinSetFocus(WinQueryWindow(window_, QW_TOP));
        if (!isEmbedded_) FetchAuxiliaryData();
    }
    if (verb == "modalopen") ShowError(kEWHErrorModal, window_);
    // `Forward` cuts a download short only while the stream is incomplete, so this lets the
    // download run on.
    if (verb == "cacheflush" && main_) main_->isComplete = true;
    if (verb == "clearout" && main_) CancelRanges(main_->id);
    // Allows `Forward` to cut the download short for a document that isn't embedded, too.
    if (verb == "downloadfirst") downloadsFirst_ = true;
    return 0;
}

// --- Printing ------------------------------------------------------------------------------

void Instance::Print(NPPrint* request) {
    const auto print = [&](const EWHPrintRequest& what) {
        // `main_` is dropped when its stream ends, so a separate flag remembers a document that
        // came as a file.
        const bool hasDocument = main_ || wasDeliveredAsFile_;
        if (hasDocument && viewer_->Command("print", EWHEncodePrintRequest(what)) == 0) return true;
        Browser().NPN_Status(handle_, Text(kTextCannotPrint).c_str());
        return false;
    };
    if (!request || request->mode == kNPFullPage) {
        // A null request still prints, but has no field in which to report success.
        if (print({.printOne = request && request->fullPage.printOne}) && request)
            request->plugInPrinted = true;
        return;
    }
    // Has to outlive the loading below: the viewer draws the page into this path, and the
    // destructor deletes the file.
    const TemporaryFile file;
    if (!print(RequestFor(request->embedded.window, request->embedded.space, file.Path()))) return;
    if (const HMF metafile = GpiLoadMetaFile(file.Path().c_str())) {
        request->plugInPrinted = GpiPlayMetaFile(request->embedded.space, metafile, nullptr);
        GpiDeleteMetaFile(metafile);
    }
}

} // namespace brwsplug
