// A plug-in that uses the table "PdScreen". Its command "Survey" steers the active document and reports
// what it finds; its item "Stumble" raises an error, and the button throws an exception. It signs every alert
// of the viewer, and forbids quitting while a document is open.
#include "support/extensions/plugin.h"
#include "viewer/app/pdscreen.h"

#include <string>

// Takes part in the start of the viewer through a chain of procedures: PlugInMain hands out Setup,
// Setup hands out Handshake, and Handshake hands out the procedures for the later stages.
// ImportReplaceAndRegister fetches the table and replaces two of its entries, and then Initialize
// adds two menu items and a toolbar button. The table has to be fetched first, because the plug-in
// reaches the viewer through it.
static HFT pdScreen;
#define HFT_TABLE pdScreen
#include "viewer/app/pdscreen_list.h"
#undef HFT_TABLE

namespace {

constexpr int32_t kEntryAlert = 4, kEntryAlertNote = 5, kEntryCanQuit = 11;

RTExtension* self;
UIToolButton* button;

// The signature must be that of UIAlert, because callers reach this function through the table
// entry of UIAlert.
int32_t SignedAlert(int32_t icon, const char* message, const char* button1, const char* button2,
                    const char* button3, RTBool beep) {
    // Looks up the procedure that this one has replaced. Calling UIAlert here instead would lead
    // back to SignedAlert without end.
    void* replaced = HFTGetReplacedEntry(pdScreen, kEntryAlert, reinterpret_cast<void*>(SignedAlert));
    const std::string text = std::string("Survey: ") + message;
    return reinterpret_cast<decltype(&UIAlert)>(replaced)(icon, text.c_str(), button1, button2, button3,
                                                          beep);
}

RTBool CanQuit() { return UIAppGetNumDocs() == 0; }

void Survey(RTWord) {
    UIDoc* doc = UIAppGetActiveDoc();
    UIPageView* pageView = UIDocGetPageView(doc);
    // Page and zoom are changed within one operation, so every begin needs its end.
    UIPageViewBeginOperation(pageView);
    UIPageViewGoTo(pageView, 1);
    UIPageViewZoomTo(pageView, kZoomFixed, 2 * kFixedOne);
    UIPageViewEndOperation(pageView);
    UIAppSetActiveTool(UIAppGetToolByName(RTAtomFromString("Zoom")), true);
    UIAppSetPreference(kPrefGreekThreshold, 9);
    UIWindowSetTitle(UIDocGetUIWindow(doc), "Surveyed");

    int16_t major, minor;
    char title[16];
    UIAppGetVersion(&major, &minor);
    UIWindowGetTitle(UIDocGetUIWindow(doc), title, sizeof title);
    std::string report = RTAtomGetString(UIAppGetName());
    report += " " + std::to_string(major) + "." + std::to_string(minor);
    // Pages are counted from 0, so after going to page 1 the report says "page 1" for the second
    // page.
    report += ", page " + std::to_string(UIPageViewGetPageNum(pageView));
    report += " at " + std::to_string(FixedRound(UIPageViewGetZoom(pageView)));
    report += std::string(", ") + RTAtomGetString(UIToolGetType(UIAppGetActiveTool()));
    report += ", greeking " + std::to_string(UIAppGetPreference(kPrefGreekThreshold));
    report += std::string(", ") + title;
    // UIAlertNote calls UIAlert, whose entry is replaced, so the report also gets the prefix
    // "Survey: ".
    UIAlertNote(report.c_str());
}

void Stumble(RTWord) { Raise(kErrorBadParameter); }

// Returns false if the table is missing, or if replacing UIAlertNote does not fail with
// kErrorNotReplaceable.
RTBool ImportReplaceAndRegister() {
    pdScreen = RTFindTable("PdScreen");
    if (!pdScreen) return false;
    HFTReplaceEntry(pdScreen, kEntryAlert, reinterpret_cast<void*>(SignedAlert), kHFTReplaceable);
    HFTReplaceEntry(pdScreen, kEntryCanQuit, reinterpret_cast<void*>(CanQuit), 0);
    // Plug-ins may not replace UIAlertNote.
    return RTTry([] { HFTReplaceEntry(pdScreen, kEntryAlertNote, reinterpret_cast<void*>(Survey), 0); }) ==
           kErrorNotReplaceable;
}

// If no plug-in has added an item to the menu "Extensions" during the start, that menu is removed.
RTBool Initialize() {
    UIMenuPtr menu(UIMenubarAcquireMenuByName(UIAppGetMenubar(), "Extensions"));
    // If the plug-in is started after the viewer, the menu "Extensions" may already have been
    // removed for being empty.
    if (!menu) menu.reset(UIMenubarAcquireMenuByName(UIAppGetMenubar(), "Tools"));
    const UIMenuItemPtr item(UIMenuItemNew("&Survey", "Survey", nullptr, false, 0, 0, 0, self));
    UIMenuItemSetExecuteProc(item.get(), Survey, 0);
    // Survey uses the active document without testing for null, so its item must be disabled while
    // there is none. Stumble needs no document and stays enabled.
    UIMenuItemSetComputeEnabledProc(
        item.get(), [](RTWord) -> RTBool { return UIAppGetActiveDoc() != nullptr; }, 0);
    UIMenuAddMenuItem(menu.get(), item.get(), kMenuAppend);

    const UIMenuItemPtr failing(UIMenuItemNew("S&tumble", "Stumble", nullptr, false, 0, 0, 0, self));
    UIMenuItemSetExecuteProc(failing.get(), Stumble, 0);
    UIMenuAddMenuItem(menu.get(), failing.get(), kMenuAppend);
    button = UIToolButtonNew(RTAtomFromString("Stumble"), 0, false, false);
    // Throws a C++ exception instead of calling Raise, so that the viewer also has to deal with an
    // error that is not its own.
    UIToolButtonSetExecuteProc(
        button, [](RTWord) { throw std::runtime_error("stumbled"); }, 0);
    UIToolBarAddButton(UIAppGetToolBar(), button, true, nullptr);
    return true;
}

RTBool Handshake(int32_t, RTHandshakeData* data) {
    data->name = RTAtomFromString("Survey");
    data->importReplaceAndRegister = ImportReplaceAndRegister;
    data->initialize = Initialize;
    // The button is kept in a variable for this call, since the plug-in has to destroy it itself.
    data->unload = [] { UIToolButtonDestroy(button); };
    return true;
}

RTBool Setup(int32_t, RTSetupData* data) {
    if (!RTConnect(data)) return false;
    // Initialize passes this extension to the menu items it creates, so it must be stored before
    // that stage.
    self = data->extension;
    data->handshake = Handshake;
    return true;
}

} // namespace

// Answers with the lower of the host's version and its own, so that a newer host is not promised a
// handshake this plug-in does not know.
VELX_API RTBool PlugInMain(int32_t hostVersion, int32_t* version, RTSetupProc* setup) {
    *version = std::min(hostVersion, kHandshakeVersion);
    *setup = Setup;
    return true;
}
