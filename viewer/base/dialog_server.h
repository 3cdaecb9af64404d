// The viewer's dialogs, which the shell shows through the dialog server. Each has a function, and most have a
// record for their data.
#pragma once

#include "docmodel/navigation/annotations.h"
#include "support/files/file.h"
#include "viewer/base/types.h"

#include <optional>

// The result of a dialog. Only after kDialogOK may the caller apply the contents of the dialog's record.
using UIDialogResult = int16_t;
inline constexpr UIDialogResult kDialogOK = 0;
inline constexpr UIDialogResult kDialogCanceled = 1;
inline constexpr UIDialogResult kDialogRefused = 2;
inline constexpr UIDialogResult kDialogMissing = 3; // no server is registered, or it lacks this dialog

// --- Records ----------------------------------------------------------------------

struct UIOldFileRec {
    RTBool allFiles;
    const char* title;
    const char* okText; // null for the usual text
    RTPathName path;    // the chosen file, of the default file system; the caller releases it
};

struct UIGeneralPrefsRec {
    RTBool downloadEntireFile;
    RTBool calibratedColor;
    Fixed zoomScale;
    uint8_t zoomType;
    Fixed maxThreadZoom;
    RTBool showLargeImages;
    RTBool usePageCache;
    RTBool greekText;
    int32_t greekThreshold;
    RTBool antialiasText;
    int32_t antialiasThreshold;
    uint8_t substituteFonts;
    int16_t pageUnits;
    RTBool displayAboutDialog;
    RTBool openDialogAtStart;
    RTBool skipDeleteWarnings;
    char layoutMode[256]; // the display name
    RTBool openInPlace;
};

struct UINotePrefsRec {
    char label[32];
    PDColorSpec color;
    char fontName[256];
    int32_t pointSize;
};

struct UIFullScreenPrefsRec {
    RTBool useTimer;
    int32_t seconds;
    RTBool clickAdvances;
    RTBool wrap;
    RTBool escapeLeaves;
    PDColorSpec color;
    char transition[256]; // the display name
    int16_t cursor;
};

struct UIGoToRec {
    int32_t page; // counted from 0
    int32_t pageCount;
};

struct UIZoomRec {
    RTBool singlePage;
    UIZoomType zoomType;
    Fixed zoom;
};

struct UINotePropsRec {
    char author[50];
    char label[32];
    PDColorSpec color;
    const char* title; // the title of the dialog; may be null
    RTBool readOnly;
};

struct UIThreadPropsRec { // the texts must be released with RTfree
    char* author;
    char* title;
    char* subject;
    char* keywords;
};

inline constexpr int32_t kListFilledByProcedure = 1;
struct UIListSelectionRec {
    using AddProc = void (*)(const char* title, RTWord addData);
    const char* title; // the title of the dialog; may be null
    int32_t kind;
    void (*enumerate)(RTWord clientData, AddProc add, RTWord addData);
    RTWord clientData;
    char* result; // the chosen title, to be released with RTfree; null or the earlier choice before the call
};

// These records are defined in viewer/doc/info/doc_info.h.
struct UIDocInfoRecord;
struct UIDocFontInfoList;

// --- The server -------------------------------------------------------------------

struct UIDialogServer {
    UIDialogResult (*oldFile)(UIOldFileRec* request);
    UIDialogResult (*about)();
    UIDialogResult (*startup)();
    UIDialogResult (*prefsGeneral)(UIGeneralPrefsRec* prefs);
    UIDialogResult (*prefsNotes)(UINotePrefsRec* prefs);
    UIDialogResult (*prefsFullScreen)(UIFullScreenPrefsRec* prefs);
    UIDialogResult (*getDocInfo)(UIDoc* doc, UIDocInfoRecord* info);
    UIDialogResult (*articles)(UIDoc* doc);
    UIDialogResult (*goTo)(UIDoc* doc, UIGoToRec* place);
    UIDialogResult (*zoom)(UIDoc* doc, UIZoomRec* zoom);
    UIDialogResult (*noteProps)(UIDoc* doc, UINotePropsRec* note);
    UIDialogResult (*threadProps)(UIDoc* doc, UIThreadPropsRec* thread);
    UIDialogResult (*find)(UIDoc* doc, RTWord findRecord, int16_t option);
    UIDialogResult (*fontInfo)(UIDoc* doc, UIDocFontInfoList* fonts);
    UIDialogResult (*securityInfo)(UIDoc* doc, uint32_t permissions, const char* handlerName);
    UIDialogResult (*doPageSetup)();
    UIDialogResult (*doPrint)(UIDoc* doc, RTWord* printState); // may be null
    UIDialogResult (*findAgain)(UIDoc* doc);
    UIDialogResult (*listSelection)(UIListSelectionRec* request);
    UIDialogResult (*findExternal)(UIDoc* doc, RTWord findRecord, int16_t option);
};
VELX_API void UIDialogRegisterServer(const UIDialogServer* server); // only the pointer is kept

// --- The dialogs ------------------------------------------------------------------

// Returns whether a modal dialog is open. These dialogs are modal: those of the functions from
// UIDlgPrefsGeneral to UIDlgThreadProps, and the Find dialog of an external document (UIDocIsExternal). The
// dialog of UIDlgArticles stays open after the function has returned, and is not modal from then on.
//
// While a modal dialog is open, UIAppIsIdle can return true although the command that opened the dialog is
// still running.
VELX_API RTBool UIDlgAppModalVisP();
VELX_API UIDialogResult UIDlgPrefsGeneral(UIGeneralPrefsRec* prefs);
VELX_API UIDialogResult UIDlgPrefsNotes(UINotePrefsRec* prefs);
VELX_API UIDialogResult UIDlgPrefsFullScreen(UIFullScreenPrefsRec* prefs);
VELX_API UIDialogResult UIDlgGetDocInfo(UIDoc* doc, UIDocInfoRecord* info);
VELX_API UIDialogResult UIDlgArticles(UIDoc* doc);
VELX_API UIDialogResult UIDlgGoTo(UIDoc* doc, UIGoToRec* place);
VELX_API UIDialogResult UIDlgZoom(UIDoc* doc, UIZoomRec* zoom);
VELX_API UIDialogResult UIDlgNoteProps(UIDoc* doc, UINotePropsRec* note);
VELX_API UIDialogResult UIDlgThreadProps(UIDoc* doc, UIThreadPropsRec* thread);

// These functions show dialogs that do not count as modal (see UIDlgAppModalVisP).
VELX_API UIDialogResult UIDlgOldFile(UIOldFileRec* request);
VELX_API UIDialogResult UIDlgAbout();
VELX_API UIDialogResult UIDlgStartup();
VELX_API UIDialogResult UIDlgFontInfo(UIDoc* doc, UIDocFontInfoList* fonts);
VELX_API UIDialogResult UIDlgSecurityInfo(UIDoc* doc, uint32_t permissions, const char* handlerName);
VELX_API UIDialogResult UIDlgDoPageSetup();
VELX_API UIDialogResult UIDlgDoPrint(UIDoc* doc, RTWord* printState);
VELX_API UIDialogResult UIDlgListSelection(UIListSelectionRec* request);

// Shows the Find dialog. This dialog counts as modal (see UIDlgAppModalVisP) only if the document is external
// (UIDocIsExternal).
VELX_API UIDialogResult UIDlgFind(UIDoc* doc, RTWord findRecord, int16_t option);
// Repeats the last search. If the dialog server has no procedure for this, the viewer itself searches for the
// next hit. But if `doc` is null or UIAppGetFindAgainFlag returns false, the viewer returns kDialogRefused
// instead.
VELX_API UIDialogResult UIDlgFindAgain(UIDoc* doc);

VELX_API void UIDlgFillThreadPropsFromThread(UIThreadPropsRec* record, LumObj thread);
VELX_API void UIDlgDisposeThreadPropFields(UIThreadPropsRec* record);

namespace viewer {

// These functions call the dialog server for UIDlgFind and UIDlgFindAgain (viewer/doc/find.cpp).
UIDialogResult ShowFindDialog(bool isExternal, UIDoc* doc, RTWord findRecord, int16_t option);
std::optional<UIDialogResult> FindAgainByServer(UIDoc* doc); // empty if the server cannot do it

} // namespace viewer
