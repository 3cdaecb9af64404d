// Starts the viewer layer by layer. UIAppShutdown shuts down only the layers that were started.
#include "viewer/app/startup.h"

#include "docmodel/drawing/page_cache.h"
#include "docmodel/navigation/file_spec.h"
#include "docmodel/startup.h"
#include "docmodel/text/text_select.h"
#include "fonts/font_services.h"
#include "graphics/drawlib.h"
#include "support/atom.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "support/startup.h"
#include "viewer/annots/notes.h"
#include "viewer/app/app_record.h"
#include "viewer/base/alerts.h"
#include "viewer/base/calls.h"
#include "viewer/base/preferences.h"
#include "viewer/base/quoted.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc_server.h"
#include "viewer/doc/doc_views.h"
#include "viewer/menus/menus.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/history.h"
#include "viewer/panes/splitter.h"
#include "viewer/view/appearance.h"
#include "viewer/view/button.h"
#include "viewer/view/progress_view.h"
#include "viewer/view/scroll_view.h"

using namespace viewer;

namespace {

// Starts the libraries, the view classes, the preferences, the application, the plug-ins and the
// page cache in this order, within one RTTry. An error raised in any step skips the rest, is
// alerted, and makes UIAppInit return false. The steps leave flags in `started`, from which
// UIAppShutdown tells what it has to end. It clears them last, so the viewer can be started again
// in the same process.
constexpr RTErrorCode kErrorGraphicsStart = 0x40090001;
// The progress messages for starting a plug-in, in the order of RTExtensionStage.
constexpr TextId kStageTexts[] = {kTextPlugInLoading, kTextPlugInPreparing, kTextPlugInConnecting,
                                  kTextPlugInStarting};

// appBegun is set just before CreateApp, so an application that was only partly created is still
// destroyed. app is set once the preferences have been applied, and only then does the shutdown
// save preferences and close documents.
struct {
    bool graphics, core, appBegun, app, plugIns, pageCache;
} started;

char* GetErrorString(RTErrorCode error, char* buffer, int32_t size) {
    // The buffer is emptied first, so it holds a valid string even if nothing is written to it.
    // Null tells the caller that there is no text.
    CopyText("", buffer, size);
    return UIGetErrorString(error, buffer, size) ? buffer : nullptr;
}

void StartLibraries(int32_t imageCacheBytes) {
    // DRWInit reports failure by its result, which is turned into an error here so that the RTTry
    // in UIAppInit ends the start.
    if (!DRWInit()) Raise(kErrorGraphicsStart);
    started.graphics = true;
    RTInitialize();
    started.core = true;
    RegisterFontServers();
    PDInitialize();
    PDInitImageCache(imageCacheBytes);
    PDPageCacheOff();
    SetUpNotifications();
    PDInitFileSpecMgr();
}

void RegisterViewClasses() {
    RegisterTextEditClass();
    RegisterNotePopupClass();
    RegisterToolBarViewClass();
    for (const UIViewHandler* viewClass :
         {&buttonClass, &scrollBarClass, &scrollViewClass, &splitterClass, &overViewClass, &progressClass,
          &docViewClass, &externalViewClass, &embeddedViewClass})
        UIViewRegisterHandler(viewClass);
}

std::string NameOf(RTExtension* extension) {
    char name[64] = "";
    RTExtensionGetUIName(extension, name, sizeof name);
    return name;
}

void ReportStage(RTExtension* extension, int32_t stage, RTWord progress) {
    // The cast turns a negative stage into a very large number, so one comparison rejects values
    // on both sides of the table.
    if (!progress || size_t(stage) >= std::size(kStageTexts)) return;
    FromWord<UIStartupProgressProc>(progress)(Format(Text(kStageTexts[stage]), {NameOf(extension)}).c_str());
}

void ReportFailure(RTExtension* extension, int32_t, RTErrorCode error, RTWord) {
    char reason[128] = "";
    RTGetErrorString(error, reason, sizeof reason);
    // The reason is appended after formatting, so a placeholder in it is not filled in.
    UIAlertNote((Format(Text(kTextPlugInFailed), {Quoted(NameOf(extension))}) + reason).c_str());
}

RTBool AddPlugInFile(RTWord file, RTWord) {
    RTExtensionNew(atom::PlugInFile, file);
    return true;
}

// Loads and starts the plug-ins. If the user holds Shift, plug-in files are not loaded.
void StartPlugIns(UIStartupProgressProc progress) {
    if (UISysShiftKeyIsDown()) {
        if (progress) progress(Text(kTextPlugInsSkipped).c_str());
    } else if (RTExtensionHandler* handler = GetPlugInFileHandler()) {
        // The handler must be registered before the files are listed, because AddPlugInFile
        // creates extensions of this kind.
        RTRegisterExtensionHandlerByName(atom::PlugInFile, handler);
        EnumPlugInFiles(AddPlugInFile, 0);
    }
    // This runs even if Shift is held, so extensions that were added in another way, such as by
    // beforePlugIns, are still started.
    RTExtensionMgrInitAllExtensions(ReportStage, ReportFailure, ToWord(progress));
    started.plugIns = true;
    if (progress) progress("");
}

// Removes the menu item if its submenu is empty or missing, and returns whether it did so.
bool RemoveUnlessFilled(const char* itemName) {
    const UIMenuItemPtr item(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), itemName));
    const UIMenuPtr submenu(UIMenuItemAcquireSubmenu(item.get()));
    if (!item || UIMenuGetNumMenuItems(submenu.get()) > 0) return false;
    UIMenuItemRemove(item.get());
    return true;
}

void RemoveEmptyPlugInMenus() {
    const UIMenuPtr menu(UIMenubarAcquireMenuByName(UIAppGetMenubar(), "Extensions"));
    if (menu && UIMenuGetNumMenuItems(menu.get()) == 0) UIMenuRemove(menu.get());
    RemoveUnlessFilled("AboutExtensions");
    // The result matters here: endHelpGroup is looked at only if UsingExtensions has just been
    // removed.
    if (RemoveUnlessFilled("UsingExtensions")) RemoveUnlessFilled("endHelpGroup");
}

void StartPageCache(int32_t byteLimit) {
    // The lower of the caller's limit and the preference applies. With a limit of 1048576 and a
    // preference of 500000, the cache gets 500000 bytes.
    const int32_t bytes = std::min(byteLimit, PrefNumber(kPrefMaxPageCacheBytes));
    auto viewsAreDrawing = []() -> RTBool { return !UIViewIdleListIsEmpty(); };
    // PDPageCacheInit is called even with a limit of 0, and a negative limit is passed as 0. In
    // these cases the flag stays false, so the shutdown skips PDPageCacheCleanup.
    started.pageCache = PDPageCacheInit(std::max(bytes, 0), PrefNumber(kPrefMaxPageCacheZoom),
                                        uint32_t(PrefNumber(kPrefMinPageCacheTicks)), viewsAreDrawing,
                                        PrefFlag(kPrefUsePageCache)) &&
                        bytes > 0;
}

void SetTextLanguage() {
    char language[256] = "";
    UIAppGetLanguage(language);
    PDSetTextSelectLanguage(language);
}

} // namespace

void DefaultRaiseWithoutHandler(RTErrorCode) {
    UIAlertNote("Raise called without a handler. Goodbye.");
    UIAppQuit();
}

RTBool UIAppInit(RTTopHandler topHandler, int32_t imageCacheBytes, int32_t pageCacheBytes,
                 UIStartupProgressProc progress, RTWord, UIStartupProc replaceServers,
                 UIStartupProc beforePlugIns) {
    // Both procedures are set before the first library starts, so that even a failure of the
    // graphics library has a text.
    RTRegisterErrorStringProc(GetErrorString);
    RTSetTopHandler(topHandler ? topHandler : DefaultRaiseWithoutHandler);
    const RTErrorCode error = RTTry([&] {
        StartLibraries(imageCacheBytes);
        UIDocRegisterBuiltInServers();
        RegisterViewClasses();
        // Comes after the built-in servers and view classes, so that what the shell registers can
        // take their place.
        if (replaceServers) replaceServers();
        UIAppLoadPrefs();
        started.appBegun = true;
        CreateApp();
        UIAppApplyPrefs();
        started.app = true;
        if (beforePlugIns) beforePlugIns();
        StartPlugIns(progress);
        // Must follow StartPlugIns, since only then is it known whether a plug-in has filled these
        // menus.
        RemoveEmptyPlugInMenus();
        StartPageCache(pageCacheBytes);
        UIAppearServStart();
        SetTextLanguage();
    });
    if (error) UIAlertError(kAlertContextNone, error);
    return !error;
}

// Ends the viewer. If one step fails, the others are still carried out.
void UIAppShutdown() {
    if (started.app) {
        Guarded(UIAppSavePreferences);
        Guarded([] { UIAppCloseAllDocs(true); });
    }
    SetPreferenceObserver(nullptr);
    if (started.pageCache) PDPageCacheCleanup();
    // The view history holds paths that may belong to the file system of a plug-in, so it must be released
    // first.
    UIViewHistoryDestroy(std::exchange(ViewHistoryState().history, nullptr));
    if (started.plugIns) RTExtensionMgrUnloadAllExtensions(nullptr, nullptr, 0);
    // The application outlives the plug-ins, because their unload procedures may still use it. The
    // plug-in Survey, for example, destroys its toolbar button there.
    if (started.appBegun) Guarded(DestroyApp);
    ForgetIdleProcs();
    if (started.core) {
        PDShutdown();
        RTShutdown();
    }
    if (started.graphics) DRWCleanup();
    // With the flags cleared, a second shutdown skips the steps that depend on them.
    started = {};
}
