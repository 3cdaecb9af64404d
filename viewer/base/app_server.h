// The application server: a table of procedures that the shell provides for the application as a whole, and
// the functions through which the viewer calls them. If the server or the procedure is missing, the function
// does nothing and returns zero or null, unless a comment says otherwise.
#pragma once

#include "support/files/file.h"
#include "viewer/base/types.h"

struct PDFont;
struct PDPrintClient;
struct RTExtensionHandler;
struct RTStm;
struct UIAppPrefs;
struct UIDocSelectionServer;

// A callback that is called repeatedly during lengthy work. Returns true if the work must stop.
using UICancelProc = RTBool (*)(RTWord clientData);

// The callbacks of enumerations, which stop when the callback returns false.
using UIDocEnumProc = RTBool (*)(UIDoc* doc, RTWord clientData);
using UIPlugInFileEnumProc = RTBool (*)(RTWord plugInFile, RTWord clientData);

enum UIEditOp : int16_t {
    kEditClose = 523,
    kEditUndo = 537,
    kEditCut = 539,
    kEditCopy = 540,
    kEditPaste = 541,
    kEditClear = 542,
    kEditSelectAll = 543,
};

enum UIClipboardCopyState : int32_t { kCopyWillBegin, kCopySucceeded, kCopyFailed };

struct UIAppServer {
    void (*quit)(); // called by UIAppQuit after it has closed all documents
    RTBool (*modalWindowIsOpen)();
    RTBool (*enumDocsFrontToBack)(UIDocEnumProc procedure, RTWord clientData);
    void (*doHelpMenu)(uint8_t item);
    void (*scheduleIdle)(uint32_t due); // called for every new idle procedure
    RTBool (*beginFullScreen)();
    void (*endFullScreen)();
    void (*loadPrefs)(UIAppPrefs* prefs);
    void (*savePrefs)(UIAppPrefs* prefs);
    RTAtom (*getName)();
    UIDoc* (*getFrontDoc)();
    void (*getLanguage)(char* buffer);
    UICancelProc (*getCancelProc)(RTWord* clientData);
    UICancelProc (*getPageCacheCancelProc)(RTWord* clientData);
    UICancelProc (*getFindCancelProc)(RTWord* clientData);
    void (*beginModal)(UIWindow* window);
    void (*endModal)();
    UIDocSelectionServer* (*getClipboardServer)();
    void (*setClipboardServer)(UIDocSelectionServer* server);
    void (*emptyClipboard)();
    void (*openFile)(RTWord clientData, LumObj action, UIDoc* doc); // opens the file of a Launch action
    RTExtensionHandler* (*getPlugInFileHandler)();
    RTBool (*enumPlugInFiles)(UIPlugInFileEnumProc procedure, RTWord clientData);
    void (*showHideClipboard)();
    RTBool (*isClipboardVisible)();
    void (*cascadeWindows)();
    void (*tileWindows)(RTBool horizontally);
    void (*setHelpText)(const char* text);
    RTPathName (*acquireToolBarPathName)(const char* name);
    void (*performEditOp)(int16_t operation);
    RTBool (*canPerformEditOp)(int16_t operation);
    RTBool (*noteClipboardCopy)(int32_t state);
    RTWord (*switchAppToFront)(RTWord argument);
    void (*switchProcessToFront)(RTWord process);
    // The viewer does not call emitEmbeddedType1Font and canEmitEmbeddedType1Font, which are meant for
    // PostScript printing.
    RTBool (*emitEmbeddedType1Font)(RTStm* stm, PDFont* font, PDPrintClient* client);
    RTBool (*canEmitEmbeddedType1Font)(PDFont* font, PDPrintClient* client);
    UICancelProc (*getSaveCancelProc)(RTWord* clientData);
    UICancelProc (*getDrawingInterruptProc)(RTWord* clientData);
    int32_t (*getDrawingTicks)();
};

// Registers the application server. Call this before UIAppInit. The server is not copied, so it must remain
// valid.
VELX_API const UIAppServer* UIAppRegisterServer(const UIAppServer* server);

VELX_API RTAtom UIAppGetName(); // kNoAtom by default
VELX_API void UIAppGetLanguage(char* buffer);
VELX_API void UIAppScheduleIdle(uint32_t due);
VELX_API void UIAppLoadPrefsFromServer(UIAppPrefs* prefs);
VELX_API void UIAppSavePrefsToServer(UIAppPrefs* prefs);
VELX_API RTExtensionHandler* GetPlugInFileHandler();
VELX_API RTBool EnumPlugInFiles(UIPlugInFileEnumProc procedure, RTWord clientData);
VELX_API RTPathName UIAppAcquireToolBarPathName(const char* name);

// --- Windows and help -------------------------------------------------------------

VELX_API void UIAppBeginModal(UIWindow* window);
VELX_API void UIAppEndModal();
VELX_API RTBool UIAppModalWindowIsOpen();
VELX_API void UIAppCascadeWindows();
VELX_API void UIAppTileWindows(RTBool horizontally);
VELX_API RTWord UIAppSwitchVellixaToFront(RTWord argument);
VELX_API void UIAppSwitchProcessToFront(RTWord process);

VELX_API void UIAppDoHelpMenu(uint8_t item);
VELX_API void UIAppSetHelpText(const char* text); // one line; null clears it
VELX_API void UIAppSetHelpTextID(viewer::TextId id);

// --- Canceling and interrupting ---------------------------------------------------

VELX_API UICancelProc UIAppGetCancelProc(RTWord* clientData);
VELX_API UICancelProc UIAppGetPageCacheCancelProc(RTWord* clientData);
VELX_API UICancelProc UIAppGetFindCancelProc(RTWord* clientData); // default: UIAppGetCancelProc
VELX_API UICancelProc UIAppGetSaveCancelProc(RTWord* clientData); // default: UIAppGetCancelProc

// Returns the callback that decides whether to interrupt the drawing of a page. An interrupted drawing
// continues later. The default is UIAppNeverInterrupt.
VELX_API UICancelProc UIAppGetDrawingInterruptProc(RTWord* clientData);
VELX_API RTBool UIAppNeverInterrupt(RTWord clientData);
VELX_API int32_t UIAppGetDrawingTicks(); // the ticks that one drawing step may take; 12 by default

// --- Clipboard and edit commands --------------------------------------------------

VELX_API UIDocSelectionServer* UIAppGetClipboardServer(); // the server of the data on the clipboard
VELX_API void UIAppSetClipboardServer(UIDocSelectionServer* server);
VELX_API void UIAppEmptyClipboard();
VELX_API RTBool UIAppNoteClipboardCopy(int32_t state); // false refuses the copy; true by default
VELX_API void UIAppShowHideClipboard();
VELX_API RTBool UIAppIsClipboardVisible();

VELX_API RTBool UIAppCanPerformEditOp(int16_t operation);
VELX_API void UIAppPerformEditOp(int16_t operation); // does nothing if it cannot be performed

namespace viewer {

// Returns the table of procedures that was registered with UIAppRegisterServer, or null. Most of these
// procedures have a function above that calls them. Use the table only for the others, such as `quit`.
const UIAppServer* AppServer();

} // namespace viewer
