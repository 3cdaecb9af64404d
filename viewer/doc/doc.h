// Viewer documents: a document of the document model, as it is shown in a window.
//
//     UIDoc* doc = UIDocOpenFromFile(path, nullptr, nullptr); // null if the file can't be opened
//     ...
//     UIDocClose(doc, false);
//
// A document is internal if it is shown in a frame of the viewer, and external in any other window, such as a
// browser's.
#pragma once

#include "viewer/base/types.h"

struct RTFile;
struct RTFileSys;
struct RTPath;
struct UIDocViewDef;

// The limit of open documents has been reached, and none could be closed to make room.
inline constexpr RTErrorCode kErrorTooManyOpen = 0x40060001;
// No document can be opened while one is printed.
inline constexpr RTErrorCode kErrorWhilePrinting = 0x40060009;
// While a document was being opened, it opened another one, which tried to open a third.
inline constexpr RTErrorCode kErrorOpensTooDeep = 0x2003002E;
// The document's security settings do not allow the operation.
inline constexpr RTErrorCode kErrorNotPermitted = 0x20030028;

// --- Opening ---------------------------------------------------------------------------

// The optional parameters for opening a document. Fields that `size` does not cover count as zero. A null
// pointer counts as a record of zeros.
struct UIDocOpenParams {
    uint32_t size = sizeof(UIDocOpenParams);
    RTBool useFrame = false;
    UIRect frame = {}; // of the window, on the screen
    RTBool useVisible = false;
    RTBool visible = false;
    RTBool useServerType = false;
    const char* serverType = nullptr; // the name of a UIDocServer
    RTWord serverCreationData = 0; // for "UIWindow", a UIWindow*; for "EXTERNAL", a UIDocExternalCreateData*
    RTBool useSourceDoc = false;
    UIDoc* sourceDoc = nullptr; // the document to close; the new one takes its window
    int16_t reserved = 0;
    RTBool readOnly = false;
    RTBool useViewType = false;
    const char* viewType = nullptr; // the class of the main view; frames of the viewer ignore it
    RTBool useViewDef = false;
    UIDocViewDef* viewDef = nullptr;
};

// Opens a file and shows it in a window. If `title` is null, the document is named after its file. If the
// file is open already, brings its window to the front and returns its document. If the file can't be opened,
// returns null and shows the error. The error is not shown if the file is still arriving, or if the user does
// not have the password.
VELX_API UIDoc* UIDocOpenFromFile(RTPath* path, const RTFileSys* fileSys, const char* title);
// Plug-ins can replace UIDocOpenFromFileWithParams. The function whose name begins with DEFAULT is the
// built-in version.
VELX_API UIDoc* UIDocOpenFromFileWithParams(RTPath* path, const RTFileSys* fileSys, const char* title,
                                            UIDocOpenParams* params);
VELX_API UIDoc* DEFAULTUIDocOpenFromFileWithParams(RTPath* path, const RTFileSys* fileSys, const char* title,
                                                   UIDocOpenParams* params);
// Opens the file `path`, to which the link `action` in `source` leads. UIAppGetOpenInPlacePref decides
// whether the new document replaces `source` in its window.
VELX_API UIDoc* UIDocOpenFromCrossDocLink(RTPath* path, const RTFileSys* fileSys, UIDoc* source,
                                          LumObj action);

// These functions raise errors instead of showing them. `file` remains the property of the caller. The
// returned document takes over the caller's reference to `pdDoc`. If the result is null, the caller keeps the
// reference.
VELX_API UIDoc* UIDocOpenFromFileNoAlert(RTPath* path, const RTFileSys* fileSys, const char* title,
                                         UIDocOpenParams* params);
VELX_API UIDoc* UIDocOpenFromRTFileWithParams(RTFile* file, const char* title, UIDocOpenParams* params);
VELX_API UIDoc* UIDocOpenFromPDDoc(PDDoc* pdDoc, const char* title);
VELX_API UIDoc* UIDocOpenFromPDDocWithParams(PDDoc* pdDoc, const char* title, UIDocOpenParams* params);
VELX_API UIDoc* UIDocDuplicate(UIDoc* doc); // opens a second window for the same PDDoc

// Returns the parameters with which a file is being opened, for security handlers and alerts. Returns null if
// the file is opened without parameters, or if no file is being opened.
VELX_API UIDocOpenParams* GetCurrentUIDocOpenParams();

// Starts to check the open files for changes, and to offer their new versions to the user. The shell calls
// this when files may have changed.
VELX_API void UIAppLookForChanges();

// --- Closing ---------------------------------------------------------------------------

// Closes a document. Returns false if it stays open. If this function is called while listeners are being
// notified, while the selection or the cursor changes, or by a plug-in's procedure that only returns
// information, the document is closed later, at idle time. If `userClose` is true, UIDocCanClose is not
// asked. Plug-ins can replace UIDocClose. DEFAULTUIDocClose is the built-in version.
VELX_API RTBool UIDocClose(UIDoc* doc, RTBool userClose);
VELX_API RTBool DEFAULTUIDocClose(UIDoc* doc, RTBool userClose);
VELX_API RTBool UIDocCanClose(UIDoc* doc);
VELX_API RTBool UIDocCanDoSave(UIDoc* doc); // always false, because this viewer saves nothing

// Marks a document as dead: it is about to be closed or has lost its file, and accepts no more commands.
VELX_API void UIDocSetDead(UIDoc* doc, RTBool dead);
VELX_API RTBool UIDocIsDead(UIDoc* doc);

// --- The parts of a document -------------------------------------------------------------

struct UIBookmarkView;
struct UIThumbView;

VELX_API PDDoc* UIDocGetPDDoc(UIDoc* doc); // returns null if `doc` is null
VELX_API RTWord UIDocGetServerData(UIDoc* doc);
VELX_API UIDocOpenParams* UIDocGetOpenParams(UIDoc* doc); // the document's own copy
VELX_API RTBool UIDocIsExternal(UIDoc* doc);
VELX_API int32_t UIDocGetFileFlags(UIDoc* doc); // not 0 if the file is slow to read

// The views in a document's window, any of which may be missing. Each view uses one of the Set functions to
// pass itself to the document.
VELX_API UIPageView* UIDocGetPageView(UIDoc* doc);
VELX_API UIThumbView* UIDocGetThumbView(UIDoc* doc);
VELX_API UIBookmarkView* UIDocGetBookmarkView(UIDoc* doc);
VELX_API UIView* UIDocGetToolBarView(UIDoc* doc);
VELX_API void UIDocSetPageView(UIDoc* doc, UIPageView* pageView);
VELX_API void UIDocSetThumbView(UIDoc* doc, UIThumbView* view);
VELX_API void UIDocSetBookmarkView(UIDoc* doc, UIBookmarkView* view);
VELX_API void UIDocSetToolBarView(UIDoc* doc, UIView* view);

VELX_API void UIDocAddWindow(UIDoc* doc, UIWindow* window);
VELX_API void UIDocRemoveWindow(UIDoc* doc, UIWindow* window);
VELX_API int32_t UIDocGetNumWindows(UIDoc* doc);
VELX_API UIWindow* UIDocGetNthWindow(UIDoc* doc, int32_t index);
VELX_API UIWindow* UIDocGetUIWindow(UIDoc* doc); // the first window
VELX_API UIView* UIDocGetMainView(UIDoc* doc);   // the main view of the first window

VELX_API uint32_t UIDocGetActivationTick(UIDoc* doc);
VELX_API void UIDocSetActivationTick(UIDoc* doc, uint32_t tick);

// A stack of everything that is modal to the document, such as a dialog. UIDocGetCurrentModal returns what
// was pushed last.
VELX_API void UIDocPushModal(UIDoc* doc, RTWord modal);
VELX_API void UIDocPopModal(UIDoc* doc);
VELX_API RTWord UIDocGetCurrentModal(UIDoc* doc);

// These functions go back and forward in the view history of an external document (UIDocIsExternal). For
// internal documents, which share the application's history (UIAppGoBack), they do nothing or return false.
VELX_API void UIDocGoBack(UIDoc* doc);
VELX_API void UIDocGoForward(UIDoc* doc);
VELX_API RTBool UIDocCanGoBack(UIDoc* doc);
VELX_API RTBool UIDocCanGoForward(UIDoc* doc);

// --- The names of a document -------------------------------------------------------------
//
// The functions that write to `buffer` cut the text to its size and add a null byte. If they have a result,
// it is the length of the text.

// UIDocGetTitle returns the title that was given when the document was opened. If none was given, it returns
// the name of the file. UIDocGetWindowTitle returns the title for the document's window.
//
// Normally, both titles are the same. They can differ if no title was given, and the file asks for a window
// that fits its page. UIDocGetWindowTitle then returns the title in the information dictionary, unless that
// is missing or too long for `buffer`.
VELX_API int32_t UIDocGetTitle(UIDoc* doc, char* buffer, int32_t size);
VELX_API int32_t UIDocGetWindowTitle(UIDoc* doc, char* buffer, int32_t size);
VELX_API int32_t UIDocGetFileName(UIDoc* doc, char* buffer, int32_t size);
VELX_API void UIDocBuildTitle(UIDoc* doc, PDDoc* pdDoc, const char* title, RTBool useInfoTitle, char* buffer,
                              int32_t size);
// Returns the title for the window of a document (see UIDocGetWindowTitle). `title` is the title that was
// given when the document was opened, or null. The caller must release the result with RTfree.
VELX_API char* AllocTitleFromPDDoc(PDDoc* pdDoc, const char* title);
// Updates the window's title, the Window menu and the recent files with the document's current name.
VELX_API void UIDocRefreshName(UIDoc* doc);

// The name of the program that opened the document. The viewer only stores this name.
VELX_API void UIDocSetClientName(UIDoc* doc, const char* name);
VELX_API int32_t UIDocGetClientName(UIDoc* doc, char* buffer, int32_t size);

// --- Alerts ------------------------------------------------------------------------------
//
// These functions work like those in viewer/base/alerts.h, but their message boxes belong to the document's
// window.

VELX_API int32_t UIDocAlert(UIDoc* doc, int32_t icon, const char* text, const char* button1,
                            const char* button2, const char* button3, RTBool beep);
VELX_API void UIDocAlertNote(UIDoc* doc, const char* text);
VELX_API RTBool UIDocAlertConfirm(UIDoc* doc, const char* text);
VELX_API void UIDocAlertNoteCode(UIDoc* doc, viewer::TextId text);
VELX_API RTBool UIDocAlertConfirmCode(UIDoc* doc, viewer::TextId text);
VELX_API RTBool UIDocAlertConfirmCode2(UIDoc* doc, viewer::TextId text, viewer::TextId button1,
                                       viewer::TextId button2);
VELX_API void UIDocAlertNoteCodeAndString(UIDoc* doc, RTErrorCode code, const char* text);
VELX_API void UIDocAlertMissing(UIDoc* doc, viewer::TextId format, RTAtom name);
VELX_API int32_t UIDocAlertCouldNotOpenFile(UIDoc* doc, LumObj fileSpec, RTWord first, RTWord second);

// Shows an error to the user. Shows nothing if `doc` is null or dead, if `code` is 0 or has the severity
// kSeveritySilent, or if it is a silenced warning. If another program has rewritten the file, the user is
// told about the new version instead.
VELX_API void UIDocAlertError(UIDoc* doc, uint8_t context, RTErrorCode code);
// Shows the problems that were found in the document, except for silenced warnings, and clears their list.
// Does nothing while a document is being printed.
VELX_API void UIDocReportPDErrors(UIDoc* doc);

// Whether all `permissions`, such as kMayPrint, are granted. UIDocDoCheckPermission also tells the user if
// they are not.
VELX_API RTBool UIDocCheckPermission(UIDoc* doc, int32_t permissions);
VELX_API RTBool UIDocDoCheckPermission(UIDoc* doc, int32_t permissions);

// --- The status panel ----------------------------------------------------------------------
//
// The panel shows the size of the page, unless a client replaces that by a text and a click procedure of its
// own.

using UIDocStatusClickProc = void (*)(UIDoc* doc, RTWord clientData);

VELX_API void UIDocSetStatusPanel(UIDoc* doc, const char* text, UIDocStatusClickProc click, RTWord clientData,
                                  UIIcon icon);
// Removes a client's text from the status panel. If `clientData` is not 0, the text is removed only if it was
// set with the same client data.
VELX_API void UIDocClearStatusPanel(UIDoc* doc, RTWord clientData);
VELX_API void UIDocGetDefaultStatus(UIDoc* doc, char* buffer, int32_t size, UIIcon* icon); // doc may be null
VELX_API UIDocStatusClickProc UIDocGetStatusClickProc(UIDoc* doc);
VELX_API RTWord UIDocGetStatusClientData(UIDoc* doc);
VELX_API const char* UIDocGetStatusText(UIDoc* doc);

// --- Keys ------------------------------------------------------------------------------------

// Passes a key to the active text edit or, if there is none, to the selection and then to the page view.
// Returns whether the key was handled. In full-screen mode, Esc can end that mode instead.
VELX_API RTBool UIDocDoKeyDown(UIDoc* doc, uint16_t key, int16_t modifiers);
VELX_API void UIDocAdjustThatCursor();
