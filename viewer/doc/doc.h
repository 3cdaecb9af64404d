// Viewer documents: a document of the document model, as it is shown in a window.
//
//     UIDoc* doc = UIDocOpenFromFile(path, nullptr, nullptr); // null if it failed; the user was told why
//     ...
//     UIDocClose(doc, false);
//
// A document is internal when it lives in a frame of the viewer, and external when it is shown inside
// another program's window; its server decides (doc_server.h).
//
// Other headers: selection.h, view_def.h (side pane and saved views), find.h, doc_info.h, printing.h,
// security.h, full_screen.h, recent_files.h, doc_views.h (the view classes of a document window).
#pragma once

#include "viewer/base/texts.h"
#include "viewer/base/types.h"

struct RTFile;
struct RTFileSys;
struct RTPath;
struct UIDocViewDef;

inline constexpr RTErrorCode kErrorTooManyOpen = 0x40060001;   // and none of them can be closed
inline constexpr RTErrorCode kErrorWhilePrinting = 0x40060009; // no document opens meanwhile
inline constexpr RTErrorCode kErrorOpensTooDeep = 0x2003002E;  // an opening opened one that opened one
inline constexpr RTErrorCode kErrorNotPermitted = 0x20030028;  // by the document's security

// --- Opening ---------------------------------------------------------------------------

// Fields that `size` does not cover count as zero, and no record at all is one of zeros.
struct UIDocOpenParams {
    uint32_t size = sizeof(UIDocOpenParams);
    RTBool useFrame = false;
    UIRect frame = {}; // of the window, on the screen
    RTBool useVisible = false;
    RTBool visible = false;
    RTBool useServerType = false;
    const char* serverType = nullptr; // the name of a UIDocServer
    RTWord serverCreationData = 0;    // "UIWindow": the window; "EXTERNAL": a UIDocExternalCreateData*
    RTBool useSourceDoc = false;
    UIDoc* sourceDoc = nullptr; // is closed, and leaves its window to the new document
    int16_t reserved = 0;
    RTBool readOnly = false;
    RTBool useViewType = false;
    const char* viewType = nullptr; // the class of the window's main view
    RTBool useViewDef = false;
    UIDocViewDef* viewDef = nullptr;
};

// A title may be null; the document is then called after its file. A file that is open already is
// brought to the front and returned. Errors are shown to the user, and the result is null.
VELX_API UIDoc* UIDocOpenFromFile(RTPath* path, const RTFileSys* fileSys, const char* title);
// Plug-ins can replace this one; the second is what is built in.
VELX_API UIDoc* UIDocOpenFromFileWithParams(RTPath* path, const RTFileSys* fileSys, const char* title,
                                            UIDocOpenParams* params);
VELX_API UIDoc* DEFAULTUIDocOpenFromFileWithParams(RTPath* path, const RTFileSys* fileSys, const char* title,
                                                   UIDocOpenParams* params);
// Opens in place of the source when the link, or else the user, wants that.
VELX_API UIDoc* UIDocOpenFromCrossDocLink(RTPath* path, const RTFileSys* fileSys, UIDoc* source,
                                          LumObj action);

// The following raise their errors. The file stays the caller's. The caller's reference to a PDDoc goes to
// the result, if there is one.
VELX_API UIDoc* UIDocOpenFromFileNoAlert(RTPath* path, const RTFileSys* fileSys, const char* title,
                                         UIDocOpenParams* params);
VELX_API UIDoc* UIDocOpenFromRTFileWithParams(RTFile* file, const char* title, UIDocOpenParams* params);
VELX_API UIDoc* UIDocOpenFromPDDoc(PDDoc* pdDoc, const char* title);
VELX_API UIDoc* UIDocOpenFromPDDocWithParams(PDDoc* pdDoc, const char* title, UIDocOpenParams* params);
VELX_API UIDoc* UIDocDuplicate(UIDoc* doc); // a second window on the same PDDoc

// Those of the file that is being opened, for security handlers and alerts; else null.
VELX_API UIDocOpenParams* GetCurrentUIDocOpenParams();

// Compares the open files with what they were, and offers the new versions. For the shell, when files may
// have changed.
VELX_API void UIAppLookForChanges();

// --- Closing ---------------------------------------------------------------------------

// Returns whether the document is gone. A close by the user does not ask UIDocCanClose. Plug-ins can
// replace the first; the second is what is built in.
VELX_API RTBool UIDocClose(UIDoc* doc, RTBool userClose);
VELX_API RTBool DEFAULTUIDocClose(UIDoc* doc, RTBool userClose);
VELX_API RTBool UIDocCanClose(UIDoc* doc);
VELX_API RTBool UIDocCanDoSave(UIDoc* doc); // false: this viewer saves nothing

// A dead document is about to be closed, or has lost its file; it takes no more commands.
VELX_API void UIDocSetDead(UIDoc* doc, RTBool dead);
VELX_API RTBool UIDocIsDead(UIDoc* doc);

// --- Its parts ---------------------------------------------------------------------------

struct UIBookmarkView;
struct UIThumbView;

VELX_API PDDoc* UIDocGetPDDoc(UIDoc* doc); // null for null
VELX_API RTWord UIDocGetServerData(UIDoc* doc);
VELX_API UIDocOpenParams* UIDocGetOpenParams(UIDoc* doc); // its own copy
VELX_API RTBool UIDocIsExternal(UIDoc* doc);
VELX_API int32_t UIDocGetFileFlags(UIDoc* doc); // not 0 for a slow file

// These views register themselves with the document; each can be missing.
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
VELX_API UIWindow* UIDocGetUIWindow(UIDoc* doc); // the first
VELX_API UIView* UIDocGetMainView(UIDoc* doc);   // of that window

VELX_API uint32_t UIDocGetActivationTick(UIDoc* doc);
VELX_API void UIDocSetActivationTick(UIDoc* doc, uint32_t tick);

// Whatever is modal to this document, innermost last.
VELX_API void UIDocPushModal(UIDoc* doc, RTWord modal);
VELX_API void UIDocPopModal(UIDoc* doc);
VELX_API RTWord UIDocGetCurrentModal(UIDoc* doc);

// Only an external document has a history of its own; the others share that of the application.
VELX_API void UIDocGoBack(UIDoc* doc);
VELX_API void UIDocGoForward(UIDoc* doc);
VELX_API RTBool UIDocCanGoBack(UIDoc* doc);
VELX_API RTBool UIDocCanGoForward(UIDoc* doc);

// --- Its names ---------------------------------------------------------------------------
//
// Texts are cut to the buffer and terminated; the result is their length.

// The title given at the opening, else the file's name. A file that asks for a window of its own size gets
// the title from its information dictionary as the window title.
VELX_API int32_t UIDocGetTitle(UIDoc* doc, char* buffer, int32_t size);
VELX_API int32_t UIDocGetWindowTitle(UIDoc* doc, char* buffer, int32_t size);
VELX_API int32_t UIDocGetFileName(UIDoc* doc, char* buffer, int32_t size);
VELX_API void UIDocBuildTitle(UIDoc* doc, PDDoc* pdDoc, const char* title, RTBool useInfoTitle, char* buffer,
                              int32_t size);
VELX_API char* AllocTitleFromPDDoc(PDDoc* pdDoc, const char* title); // for RTfree; null without memory
// Brings the window's title, the Window menu and the recent files up to date.
VELX_API void UIDocRefreshName(UIDoc* doc);

// Who opened the document, for that program's own use.
VELX_API void UIDocSetClientName(UIDoc* doc, const char* name);
VELX_API int32_t UIDocGetClientName(UIDoc* doc, char* buffer, int32_t size);

// --- Alerts ------------------------------------------------------------------------------
//
// Those of viewer/base/alerts.h, in boxes that belong to the document's window.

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

// Shows nothing for a null or dead document, for the code 0, and for warnings that the user has silenced.
VELX_API void UIDocAlertError(UIDoc* doc, uint8_t context, RTErrorCode code);
// Shows and forgets the problems that the document model has met while it read the file.
VELX_API void UIDocReportPDErrors(UIDoc* doc);

// Whether all these bits (kMayPrint...) are granted. The second tells the user when they are not.
VELX_API RTBool UIDocCheckPermission(UIDoc* doc, int32_t permissions);
VELX_API RTBool UIDocDoCheckPermission(UIDoc* doc, int32_t permissions);

// --- The status panel ----------------------------------------------------------------------
//
// It shows the page size unless a client uses it for its own text and click procedure.

using UIDocStatusClickProc = void (*)(UIDoc* doc, RTWord clientData);

VELX_API void UIDocSetStatusPanel(UIDoc* doc, const char* text, UIDocStatusClickProc click, RTWord clientData,
                                  UIIcon icon);
VELX_API void UIDocClearStatusPanel(UIDoc* doc, RTWord clientData); // that of its owner, or 0 for any
VELX_API void UIDocGetDefaultStatus(UIDoc* doc, char* buffer, int32_t size, UIIcon* icon); // doc may be null
VELX_API UIDocStatusClickProc UIDocGetStatusClickProc(UIDoc* doc);
VELX_API RTWord UIDocGetStatusClientData(UIDoc* doc);
VELX_API const char* UIDocGetStatusText(UIDoc* doc);

// --- Keys ------------------------------------------------------------------------------------

// Offers a key to the active text edit, the selection and the page view. Returns whether one took it.
VELX_API RTBool UIDocDoKeyDown(UIDoc* doc, uint16_t key, int16_t modifiers);
VELX_API void UIDocAdjustThatCursor();
