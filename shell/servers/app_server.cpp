// Functions that the viewer calls through the table UIAppServer: help, modal windows, canceling, the
// clipboard and edit commands.
#include "viewer/base/app_server.h"

#include "platform/control/clock.h"
#include "platform/control/files/files.h"
#include "platform/control/processes/processes.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/queue.h"
#include "platform/windows/waiting_input.h"
#include "print/print.h"
#include "shell/dialogs/cancel.h"
#include "shell/dialogs/servers.h"
#include "shell/frames.h"
#include "shell/language.h"
#include "shell/plug_in_files.h"
#include "shell/preferences_file.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "shell/utilities.h"
#include "support/atom.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/commands/commands.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/view/window.h"

#include <cstring>

namespace shell {

namespace {

constexpr TextId
    kHelpFiles[] = {kTextKeysFile,  kTextHelpFile2,  kTextHelpFile1, kTextHelpFile6,
                    kTextGuideFile, kTextHelpFile3,  kTextHelpFile9, kTextHelpFile8,
                    kTextHelpFile5, kTextHelpFile10, kTextHelpFile4}; // indexed by the item of the Help menu
// The name of a private clipboard format. Its data is the name of a selection type, which
// GetClipboardServer turns back into the server for that type.
constexpr char kSelectionTypeFormat[] = "ASEL";

// A stack, because modal windows can be nested. beginModal pushes and endModal pops, so after A
// and then B have opened, ModalWindow returns B, and A again once B has ended.
std::vector<HWND> modalWindows;

void Quit() {
    // The messages are posted and not sent, so no frame closes while this loop still walks through
    // the list.
    for (const UILFrame* record : Frames()) WinPostMsg(record->frame, WM_CLOSE, 0, 0);
}

void ShowHelpFile(uint8_t item) {
    // An item beyond the table is ignored.
    if (item >= std::size(kHelpFiles)) return;
    const std::string name = Text(kHelpFiles[item]);
    // The help files are expected in the program's own folder. The name is appended directly, so
    // FolderOf has to return the folder with its separator.
    const std::string path = FolderOf(platform::ModulePath(platform::ProgramModule())) + name;
    if (platform::FileExists(path))
        OpenInOwnFrame(path.c_str(), name.c_str()); // with a title, it is not added to the recent files
    else if (UIAlertConfirmCode2(viewer::kTextNoHelpFile, viewer::kTextYes, viewer::kTextNo))
        OpenExecuteProc(0);
}

void SetHelpText(const char* text) {
    // The text is passed on only while the current frame is the active window. Otherwise the title
    // gets null.
    if (const UILFrame* record = CurrentFrame())
        ShowHelpInTitle(record->window, WinQueryActiveWindow() == record->frame ? text : nullptr);
}

void GetLanguage(char* buffer) {
    // No size comes with the buffer, so the caller must provide room for the whole text and its
    // final zero.
    if (buffer) std::strcpy(buffer, Text(kTextLanguage).c_str());
}

// Looks beside PDCORE.DLL and not beside the program. The name comes without an extension, so
// "Main" gives "Main.tlb" there. Whether the file exists is not checked.
RTPathName AcquireToolBarPathName(const char* name) {
    const std::string folder = FolderOf(platform::ModulePath(platform::FindModule("PDCORE.DLL")));
    return RTPathFromPlatformPath((folder + name + ".tlb").c_str());
}

// --- Canceling ---------------------------------------------------------------------------

RTBool PointerIsUsed(RTWord) {
    QMSG message;
    // The range of messages starts with WM_MOUSEMOVE, so moving the pointer is enough, without a
    // click. The message stays in the queue for its normal handling.
    return WinPeekMsg(&message, 0, WM_MOUSEMOVE, WM_BUTTON3DBLCLK, PM_NOREMOVE);
}

// Looks into the queue for a click on the dialog's Cancel button, then for Esc, then for a request
// to end the program. The click and the Esc are taken out of the queue, so they are not handled a
// second time after the search has stopped.
RTBool FindIsCanceled(RTWord) {
    const HWND dialog = FindDialogWindow(), button = WinWindowFromID(dialog, DID_CANCEL);
    QMSG message;
    // The test of `button` matters: with a null window, WinPeekMsg would accept clicks for all
    // windows of this queue and remove them.
    if (button && WinPeekMsg(&message, button, WM_BUTTON1DOWN, WM_BUTTON1DOWN, PM_REMOVE)) return true;
    // A hidden dialog gets no keys, so the keys of all windows are checked.
    const HWND keys = WinIsWindowVisible(dialog) ? dialog : 0;
    // Releases and Esc are removed one by one until something decides. If the release of F and
    // then a press of Esc are waiting, the first pass drops the release and the second returns
    // true.
    while (WinPeekMsg(&message, keys, WM_CHAR, WM_CHAR, PM_NOREMOVE)) {
        const bool escape = HighWord(message.mp2) == VK_ESC, released = LowWord(message.mp1) & KC_KEYUP;
        if (!escape && !released) break; // keep keys that were typed ahead
        // The same filter as in the look above, so this removes the very message that was just
        // examined.
        WinPeekMsg(&message, keys, WM_CHAR, WM_CHAR, PM_REMOVE);
        if (escape && !released) return true;
    }
    return platform::EndIsWaiting();
}

// Whether the viewer should interrupt its drawing, because a click or a key press waits to be handled.
// Returns false while the pointer is captured. An interruption would not help the user then, because the
// messages would stay in the queue.
RTBool UserIsWaiting(RTWord) { return !WinQueryCapture() && platform::PressIsWaiting(); }

// Makes a getter for the server table from a cancel procedure. The procedures defined here ignore
// their argument, so the data that goes with them is 0. A caller that does not want the data may
// pass null.
template <UICancelProc procedure> UICancelProc Offer(RTWord* clientData) {
    if (clientData) *clientData = 0;
    return procedure;
}

// --- The clipboard -----------------------------------------------------------------------

UIDocSelectionServer* GetClipboardServer() {
    const ATOM format = WinFindAtom(kSelectionTypeFormat);
    // If no program has registered the format's name, there can be no such data, and the clipboard
    // need not be opened.
    if (!format || !WinOpenClipbrd()) return nullptr;
    // Closes the clipboard on every way out. The type's name belongs to the clipboard and is read
    // in the return statement, which is evaluated before this runs.
    const AtExit close(WinCloseClipbrd);
    const char* type = AddressOf<const char>(MPARAM(WinQueryClipbrdData(format)));
    return type ? const_cast<UIDocSelectionServer*>(UIDocGetSelectionServerByType(RTAtomFromString(type)))
                : nullptr;
}

void SetClipboardServer(UIDocSelectionServer* server) {
    // The atom is added once, at the first call, and then kept for later calls.
    static const ATOM format = WinAddAtom(kSelectionTypeFormat);
    const char* type = RTAtomGetString(server->getType());
    if (!WinOpenClipbrd()) return;
    // One byte more than the length, for the final zero. The memory is the clipboard's once it has
    // been set, so it is not freed here. The clipboard is not emptied, so the type joins the
    // formats that are already there.
    if (void* data = WinAllocClipbrdMem(std::strlen(type) + 1))
        WinSetClipbrdData(uintptr_t(std::strcpy(static_cast<char*>(data), type)), format, CFI_POINTER);
    WinCloseClipbrd();
}

// A viewer that runs but is hidden gives false. ShowOrHideClipboardViewer relies on this to tell
// the two states apart.
RTBool ClipboardViewerShows() { return WinIsWindowShowing(WinQueryClipbrdViewer()); }

void StartClipboardViewer() {
    constexpr char kProgram[] = "CLIPOS2.EXE";
    constexpr int kLooks = 200, kPause = 100;
    RESULTCODES started;
    // The program is started asynchronously, so this returns before its window exists.
    if (DosExecPgm(nullptr, 0, EXEC_ASYNC, nullptr, nullptr, &started, kProgram) != NO_ERROR)
        return UIAlertNote(viewer::Format(Text(kTextCannotStart), {kProgram}).c_str());
    // Waits until the new program has registered itself as the clipboard viewer, but gives up
    // after 200 looks, so that a program that never does so cannot block the shell forever.
    for (int looks = 0; looks < kLooks && !WinQueryClipbrdViewer(); looks++) platform::Wait(kPause);
    WinSetActiveWindow(WinQueryClipbrdViewer());
}

void ShowOrHideClipboardViewer() {
    // There are three cases: without a viewer one is started, a visible one is told to quit, and
    // one that is hidden or covered is restored and brought to the front. The position belongs to
    // the frame, so the last case looks up the frame of the viewer's window.
    const HWND window = WinQueryClipbrdViewer();
    if (!window)
        StartClipboardViewer();
    else if (ClipboardViewerShows())
        WinPostMsg(window, WM_QUIT, 0, 0);
    else
        WinSetWindowPos(WinQueryWindow(window, QW_FRAME), HWND_TOP, 0, 0, 0, 0,
                        SWP_RESTORE | SWP_SHOW | SWP_ACTIVATE);
}

// --- Edit commands -------------------------------------------------------------------------

void PerformEditOp(int16_t operation) {
    // Without an active document nothing happens. Closing concerns the document as a whole and
    // goes to UIDocClose, while the other operations are left to the document's own handling.
    UIDoc* document = UIAppGetActiveDoc();
    if (document && operation == kEditClose)
        UIDocClose(document, false);
    else if (document)
        UIDocPerformTaskOp(document, operation);
}

RTBool CanPerformEditOp(int16_t operation) {
    // The document is checked first, so UIDocCanPerformTaskOp is not called with null.
    return UIAppGetActiveDoc() && UIDocCanPerformTaskOp(UIAppGetActiveDoc(), operation);
}

// The table has static storage, so the pointer that RegisterAppServer hands over stays valid as
// long as the program runs.
constexpr UIAppServer kServer = {
    .quit = Quit,
    .modalWindowIsOpen = []() -> RTBool { return false; },
    .doHelpMenu = ShowHelpFile,
    .scheduleIdle = ScheduleIdle,
    .beginFullScreen = BeginFullScreen,
    .endFullScreen = EndFullScreen,
    .loadPrefs = UILPrefsLoad,
    .savePrefs = [](UIAppPrefs* preferences) { UILPrefsSave(preferences); },
    .getName = [] { return viewer::GuardedOr(atom::null, [] { return RTAtomFromString("Quillbox"); }); },
    .getFrontDoc = LastActiveDocument,
    .getLanguage = GetLanguage,
    .getCancelProc = Offer<WIN_EscapeOnlyCancelProc>,
    .getPageCacheCancelProc = Offer<PointerIsUsed>,
    .getFindCancelProc = Offer<FindIsCanceled>,
    .beginModal = [](UIWindow* window) { modalWindows.push_back(WindowOf(window)); },
    .endModal =
        [] {
            if (!modalWindows.empty()) modalWindows.pop_back();
        },
    .getClipboardServer = GetClipboardServer,
    .setClipboardServer = SetClipboardServer,
    // The viewer calls this function before each copy command. It has no effect, because WinEmptyClipbrd
    // works only while the clipboard is open. This is intended: if the command finds nothing to copy, the
    // clipboard must not change.
    .emptyClipboard = [] { WinEmptyClipbrd(); },
    .openFile = PerformLaunch,
    .getPlugInFileHandler = WIN_GetPlugInFileHandler,
    .enumPlugInFiles = [](UIPlugInFileEnumProc procedure, RTWord data) -> RTBool {
        return WIN_EnumPlugInFiles(procedure, data) != 0;
    },
    .showHideClipboard = ShowOrHideClipboardViewer,
    .isClipboardVisible = ClipboardViewerShows,
    .cascadeWindows = CascadeFrames,
    .tileWindows = TileFrames,
    .setHelpText = SetHelpText,
    .acquireToolBarPathName = AcquireToolBarPathName,
    .performEditOp = PerformEditOp,
    .canPerformEditOp = CanPerformEditOp,
    .switchAppToFront = [](RTWord) -> RTWord { return true; },
    .emitEmbeddedType1Font = PDPrintEmitEmbeddedType1Font,
    .canEmitEmbeddedType1Font = PDPrintCanEmitEmbeddedType1Font,
    .getDrawingInterruptProc = Offer<UserIsWaiting>,
};

} // namespace

void RegisterAppServer() { UIAppRegisterServer(&kServer); }

// Returns the innermost modal window, or 0 if none is open.
HWND ModalWindow() { return modalWindows.empty() ? 0 : modalWindows.back(); }

} // namespace shell
