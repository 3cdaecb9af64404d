// The built-in commands, as procedures for menu items and toolbar buttons.
//
// Most of them get the UIDoc to act on as client data, or 0 for the active document. Close and most commands
// of the Edit menu always act on the active document. A command that needs a document does nothing if this
// document is not open or not shown. Errors are passed on to the item or button.
#pragma once

#include "viewer/menus/command_procs.h"

VELX_API RTBool UIDocExistsEnabledProc(RTWord doc);
VELX_API RTBool UIPageViewExistsEnabledProc(RTWord doc);
VELX_API RTBool UIDocHasMultiplePagesProc(RTWord doc);

// --- File --------------------------------------------------------------------

VELX_API void OpenExecuteProc(RTWord doc);
VELX_API RTBool OpenEnabledProc(RTWord doc);
VELX_API void CloseExecuteProc(RTWord doc);
VELX_API RTBool CloseEnabledProc(RTWord doc);
VELX_API void GeneralInfoExecuteProc(RTWord doc);
VELX_API RTBool GeneralInfoEnabledProc(RTWord doc);
VELX_API void FontsInfoExecuteProc(RTWord doc);
VELX_API RTBool FontsInfoEnabledProc(RTWord doc);
VELX_API void SecurityInfoExecuteProc(RTWord doc);
VELX_API RTBool SecurityInfoEnabledProc(RTWord doc);
VELX_API void PrintExecuteProc(RTWord doc);
VELX_API RTBool PrintEnabledProc(RTWord doc);
VELX_API void PageSetupExecuteProc(RTWord doc);
VELX_API RTBool PageSetupEnabledProc(RTWord doc);
VELX_API void GeneralPrefsExecuteProc(RTWord doc);
VELX_API RTBool GeneralPrefsEnabledProc(RTWord doc);
VELX_API void NotePrefsExecuteProc(RTWord doc);
VELX_API RTBool NotePrefsEnabledProc(RTWord doc);
VELX_API void FullScreenPrefsExecuteProc(RTWord doc);
VELX_API RTBool FullScreenPrefsEnabledProc(RTWord doc);
VELX_API void QuitExecuteProc(RTWord doc);
VELX_API RTBool QuitEnabledProc(RTWord doc);
VELX_API void ExternalPrintExeProc(RTWord doc); // for a document in the window of another program
VELX_API RTBool ExternalPrintEnabledProc(RTWord doc);

// --- Edit --------------------------------------------------------------------

VELX_API void UndoExecuteProc(RTWord doc);
VELX_API RTBool UndoEnabledProc(RTWord doc);
VELX_API void CutExecuteProc(RTWord doc);
VELX_API RTBool CutEnabledProc(RTWord doc);
VELX_API void CopyExecuteProc(RTWord doc);
VELX_API RTBool CopyEnabledProc(RTWord doc);
VELX_API void PasteExecuteProc(RTWord doc);
VELX_API RTBool PasteEnabledProc(RTWord doc);
VELX_API void ClearExecuteProc(RTWord doc);
VELX_API RTBool ClearEnabledProc(RTWord doc);
VELX_API void SelectAllExecuteProc(RTWord doc);
VELX_API RTBool SelectAllEnabledProc(RTWord doc);
VELX_API void PropertiesExecuteProc(RTWord doc);
VELX_API RTBool PropertiesEnabledProc(RTWord doc);

// --- Zoom --------------------------------------------------------------------

VELX_API void ActualSizeExecuteProc(RTWord doc);
VELX_API RTBool ActualSizeEnabledProc(RTWord doc);
VELX_API RTBool ActualSizeMarkedProc(RTWord doc);
VELX_API void FitPageExecuteProc(RTWord doc);
VELX_API RTBool FitPageEnabledProc(RTWord doc);
VELX_API RTBool FitPageMarkedProc(RTWord doc);
VELX_API void FitWidthExecuteProc(RTWord doc);
VELX_API RTBool FitWidthEnabledProc(RTWord doc);
VELX_API RTBool FitWidthMarkedProc(RTWord doc);
VELX_API void FitVisibleExecuteProc(RTWord doc);
VELX_API RTBool FitVisibleEnabledProc(RTWord doc);
VELX_API RTBool FitVisibleMarkedProc(RTWord doc);
VELX_API void FitWidthOrVisibleExecuteProc(RTWord doc);
VELX_API RTBool FitWidthOrVisibleEnabledProc(RTWord doc);
VELX_API RTBool FitWidthOrVisibleMarkedProc(RTWord doc);
VELX_API void ZoomToExecuteProc(RTWord doc);
VELX_API RTBool ZoomToEnabledProc(RTWord doc);
VELX_API void FitPageToggleExecuteType(RTWord doc);

VELX_API void Zoom25(RTWord doc);
VELX_API RTBool Zoom25Marked(RTWord doc);
VELX_API void Zoom50(RTWord doc);
VELX_API RTBool Zoom50Marked(RTWord doc);
VELX_API void Zoom75(RTWord doc);
VELX_API RTBool Zoom75Marked(RTWord doc);
VELX_API void Zoom100(RTWord doc);
VELX_API RTBool Zoom100Marked(RTWord doc);
VELX_API void Zoom125(RTWord doc);
VELX_API RTBool Zoom125Marked(RTWord doc);
VELX_API void Zoom150(RTWord doc);
VELX_API RTBool Zoom150Marked(RTWord doc);
VELX_API void Zoom200(RTWord doc);
VELX_API RTBool Zoom200Marked(RTWord doc);
VELX_API void Zoom400(RTWord doc);
VELX_API RTBool Zoom400Marked(RTWord doc);
VELX_API void Zoom800(RTWord doc);
VELX_API RTBool Zoom800Marked(RTWord doc);

// --- Pages -------------------------------------------------------------------

VELX_API void FirstPageExecuteProc(RTWord doc);
VELX_API RTBool FirstPageEnabledProc(RTWord doc);
VELX_API void PrevPageExecuteProc(RTWord doc);
VELX_API RTBool PrevPageEnabledProc(RTWord doc);
VELX_API void NextPageExecuteProc(RTWord doc);
VELX_API RTBool NextPageEnabledProc(RTWord doc);
VELX_API void LastPageExecuteProc(RTWord doc);
VELX_API RTBool LastPageEnabledProc(RTWord doc);
VELX_API void GoToPageExecuteProc(RTWord doc);
VELX_API RTBool GoToPageEnabledProc(RTWord doc);
VELX_API void GoBackExecuteProc(RTWord doc);
VELX_API RTBool GoBackEnabledProc(RTWord doc);
VELX_API void GoForwardExecuteProc(RTWord doc);
VELX_API RTBool GoForwardEnabledProc(RTWord doc);

// --- Layout and panes --------------------------------------------------------

VELX_API void ArticleThreadsExecuteProc(RTWord doc);
VELX_API RTBool ArticleThreadsEnabledProc(RTWord doc);
VELX_API void PageOnlyExecuteProc(RTWord doc);
VELX_API RTBool PageOnlyEnabledProc(RTWord doc);
VELX_API RTBool PageOnlyMarkedProc(RTWord doc);
VELX_API void ShowBookmarksExecuteProc(RTWord doc);
VELX_API RTBool ShowBookmarksEnabledProc(RTWord doc);
VELX_API RTBool ShowBookmarksMarkedProc(RTWord doc);
VELX_API void ShowThumbsExecuteProc(RTWord doc);
VELX_API RTBool ShowThumbsEnabledProc(RTWord doc);
VELX_API RTBool ShowThumbsMarkedProc(RTWord doc);
VELX_API void FullScreenExecuteProc(RTWord doc);
VELX_API RTBool FullScreenEnabledProc(RTWord doc);
VELX_API void NormalExeProc(RTWord doc); // shows single pages
VELX_API RTBool NormalMarkedProc(RTWord doc);
VELX_API void ToiletExeProc(RTWord doc); // shows the pages in one continuous column
VELX_API RTBool ToiletMarkedProc(RTWord doc);
VELX_API void TwoupExeProc(RTWord doc); // shows the pages in two columns
VELX_API RTBool TwoupMarkedProc(RTWord doc);
// Switches between applying and ignoring the viewer preferences in the document's file, such as hiding the
// toolbar.
VELX_API void KioskExeProc(RTWord doc);
VELX_API RTBool KioskMarkedProc(RTWord doc);

// --- Find --------------------------------------------------------------------

VELX_API void FindExecuteProc(RTWord doc);
VELX_API RTBool FindEnabledProc(RTWord doc);
VELX_API void FindAgainExecuteProc(RTWord doc);
VELX_API RTBool FindAgainEnabledProc(RTWord doc);
VELX_API void FindNextNoteExecuteProc(RTWord doc);
VELX_API RTBool FindNextNoteEnabledProc(RTWord doc);

// --- Window ------------------------------------------------------------------

VELX_API void ShowHideToolBarExecuteProc(RTWord doc);
VELX_API RTBool ShowHideToolBarEnabledProc(RTWord doc);
VELX_API void ShowHideClipboardExecuteProc(RTWord doc);
VELX_API RTBool ShowHideClipboardEnabledProc(RTWord doc);
VELX_API void CascadeExecuteProc(RTWord doc);
VELX_API RTBool CascadeEnabledProc(RTWord doc);
VELX_API void TileHorizontalExecuteProc(RTWord doc);
VELX_API RTBool TileHorizontalEnabledProc(RTWord doc);
VELX_API void TileVerticalExecuteProc(RTWord doc);
VELX_API RTBool TileVerticalEnabledProc(RTWord doc);
VELX_API void CloseAllExecuteProc(RTWord doc);
VELX_API RTBool CloseAllEnabledProc(RTWord doc);
VELX_API void ShowHideMenuBarExecuteProc(RTWord doc);

// --- Help --------------------------------------------------------------------

// The numbers of two help files, for UsingViewerExecuteProc and UIAppDoHelpMenu.
enum : uint8_t { kHelpFileKeys = 0, kHelpFileGuide = 4 };
VELX_API void UsingViewerExecuteProc(RTWord helpFile);
VELX_API RTBool UsingViewerEnabledProc(RTWord doc);
VELX_API void AboutExecuteProc(RTWord doc);
VELX_API RTBool AboutEnabledProc(RTWord doc);
