// URLPLUG, the plug-in that makes the web links of documents work. The user knows it as "Netjump". This file
// starts and ends the plug-in.
#include "plugins/web/support/doc_data.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/sample_words.h"
#include "plugins/web/urlplug/commands.h"
#include "plugins/web/urlplug/dde.h"
#include "plugins/web/urlplug/drivers.h"
#include "plugins/web/urlplug/handlers.h"
#include "plugins/web/urlplug/links.h"
#include "plugins/web/urlplug/progress.h"
#include "plugins/web/urlplug/settings.h"
#include "plugins/web/urlplug/standard_driver.h"
#include "plugins/web/urlplug/status_line.h"
#include "plugins/web/urlplug/texts.h"
#include "viewer/base/idle.h"
#include "viewer/page/page_view.h"

namespace urlplug {
namespace {

RTBool ExportTables() {
    // The included file supplies the elements of this array, so a function is added to the
    // exported table there and not here.
    static const HFTEntry entries[] = {
#include "plugins/web/urlplug/netjump_list.h"
    };
    static HFTDefinition definition = {"NetJump", kNetJumpVersion, kNetJumpOpenURL, entries};
    return PlugSupServeTable(&definition);
}

RTBool ImportReplaceAndRegister() {
    RegisterStandardDriver();
    return true;
}

void Listen() {
    PlugSupListen<kUIPageViewDidChange>([](UIPageView*, int16_t change, RTWord) {
        // `change` is a set of flags, so the test uses & and also succeeds if other changes are
        // reported together with the new page.
        if (change & kPageViewPageChanged) HideStatusLine();
    });
    PlugSupListen<kUIAppFrontDocDidChange>([](UIDoc*, RTWord) { HideStatusLine(); });
    // What is remembered for the document is dropped here, while its pointer still identifies it.
    PlugSupListen<kUIDocDidClose>([](UIDoc* doc, RTWord) {
        ForgetSourceURL(doc);
        HideStatusLine();
        ProgressForgetsDoc(doc);
    });
    PlugSupListen<kUIAppWillQuit>([](RTWord) { NetJumpSetCurrentDriver(nullptr); });
}

constexpr uint32_t kIdlePeriod = 180;
// Kept because unregistering and destroying the callback take the same pointer that Initialize
// registered.
UIIdleProc firstIdleCallback = nullptr;

// Runs only once, as it begins by unregistering itself. The callback is destroyed after that and
// not before, or the viewer would still have a destroyed procedure in its list. FinishStart is
// thereby put off until the viewer is idle.
void FirstIdle(RTWord) {
    UIAppUnregisterIdleProc(firstIdleCallback, 0);
    RTCallbackDestroy(gPlugIn.extension, reinterpret_cast<void*>(firstIdleCallback));
    FinishStart();
}

// If the handlers cannot be registered, nothing else is set up. The preferences come before the
// toolbar buttons because MakeToolButtons reads settings.toolButton. The rest of the start waits
// for FirstIdle.
RTBool Initialize() {
    if (!RegisterHandlers()) return false;
    NetJumpLoadPrefs();
    Listen();
    AddMenuItems();
    MakeToolButtons();
    UIAppRegisterIdleProc(firstIdleCallback = PlugSupCallback(FirstIdle), 0, kIdlePeriod);
    return true;
}

void Unload() {
    StopProgress();
    DestroyStatusLine();
    NetJumpDdeStop();
    NetJumpUnregisterAll();
    PlugSupDocDataFreeAll();
    DestroyToolButtons();
    ReleaseLinkPointer();
}

} // namespace
} // namespace urlplug

using namespace urlplug;

const PlugInDescription kPlugIn = {.extensionName = "NetJump",
                                   .name = "Netjump",
                                   .stride = 119,
                                   .languageString = kTextLanguage,
                                   .captionString = kTextCaption,
                                   .exportTables = ExportTables,
                                   .importReplaceAndRegister = ImportReplaceAndRegister,
                                   .initialize = Initialize,
                                   .unload = Unload};
