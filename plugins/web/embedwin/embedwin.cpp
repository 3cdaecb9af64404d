// EMBEDWIN, the plug-in that shows documents inside the windows of web browsers (document.h). This file
// starts and ends the plug-in.
#include "plugins/web/embedwin/document.h"
#include "plugins/web/embedwin/file_system.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/replaced_entry.h"
#include "plugins/web/support/sample_words.h"
#include "plugins/web/urlplug/netjump.h"
#include "support/atom.h"
#include "support/extensions/hft.h"
#include "viewer/base/alerts.h"
#include "viewer/base/replaceable.h"

namespace embedwin {
namespace {

HFT netJump = nullptr;
EWHLink* theLink = nullptr;

// Opens a link in the browser that shows the document. Leaves links to a place in the same document to the
// standard driver, because the browser would load the whole document again.
RTBool OpenURL(RTWord, UIDoc* doc, const char* url, const char*) {
    const std::shared_ptr<Document> document = Document::Showing(doc);
    bool isTaken = false;
    if (document && *url && *url != '#') RTIgnoreErrors([&] { isTaken = document->OpenInBrowser(url); });
    return isTaken;
}

void RegisterDriver() {
    static const NetJumpDriverProcs procs = {.type = kNetJumpPreHandler, .openURL = PlugSupCallback(OpenURL)};
    if (netJump)
        PlugSupEntry<decltype(NetJumpRegisterDriver)>(netJump, kNetJumpRegisterDriver)("EWH", 0, &procs);
}

void Shutdown() {
    for (const std::shared_ptr<Document>& document : Document::All())
        RTIgnoreErrors([&] { document->CloseForViewer(); });
    if (theLink) EWHLinkClose(std::exchange(theLink, nullptr));
}

RTBool (*replacedCanQuit)() = nullptr;

// Asks the user before the viewer ends while browsers show documents. The documents would disappear, with
// what the user has typed into them.
RTBool CanQuit() {
    const bool isAnyOpen = std::ranges::any_of(
        Document::All(), [](const std::shared_ptr<Document>& document) { return document->IsOpen(); });
    constexpr char kQuestion[] = "Vellixa Windows are open in Netscape Browser!\n\nClose these documents?";
    return (!isAnyOpen || UIAlertConfirm(kQuestion)) && replacedCanQuit();
}

RTBool ImportReplaceAndRegister() {
    replacedCanQuit = PlugSupReplaceEntry(viewer::kEntryAppCanQuit, CanQuit);
    netJump = RTGetHFTByNameAndVersion(RTAtomFromString("NetJump"), kNetJumpVersion);
    return true;
}

RTBool Initialize() {
    RegisterFileSpecHandler();
    const auto accept = [](EWHConnection connection) { return Document::Accept(theLink, connection); };
    if (!Document::RegisterWindowClass() || EWHLinkOpen(accept, &theLink)) return false;
    PlugSupListen<kUIDocDidClose>([](UIDoc* doc, RTWord) {
        if (const std::shared_ptr<Document> document = Document::Showing(doc)) document->DidClose();
    });
    PlugSupListen<kUIDocWillPerformAction>([](UIDoc* doc, LumObj action, RTWord) {
        if (const std::shared_ptr<Document> document = Document::Showing(doc)) document->NoteAction(action);
    });
    PlugSupListen<kUIAppWillQuit>([](RTWord) { Shutdown(); });
    RegisterDriver();
    return true;
}

void Unload() {
    Document::SetIdleWork(false);
    Shutdown();
}

} // namespace
} // namespace embedwin

using namespace embedwin;

const PlugInDescription kPlugIn = {.extensionName = "EWH",
                                   .name = "EWH",
                                   .stride = 5,
                                   .importReplaceAndRegister = ImportReplaceAndRegister,
                                   .initialize = Initialize,
                                   .unload = Unload};
