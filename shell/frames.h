// The viewer's frames: which ones there are, which is current, and what each one shows.
//
// A frame is a window of the platform that belongs to a UIWindow, the viewer's own object for a window. It
// contains the toolbar and either the views of a document or an empty gray page. A frame stays open when its
// document is closed, but the program closes empty frames if there are others. The message loop ends when the
// last frame closes.
#pragma once

#include "platform/windows/window.h"
#include "viewer/base/types.h"

#include <vector>

struct UILFrame {
    UIWindow* window;
    HWND frame;
    UIView* clientView;
    UIDoc* document; // null if the frame is empty
    PFNWP previousProcedure;
    bool hidden;      // created only to print from the command line
    bool floats;      // has a border and its own position, and does not fill the host's window
    POINTL givenSize; // the last size that a document has given to the frame; {} if none has
};

// Shows `document` in `window`, and closes the document that `window` has shown before. If `document` is
// null, `window` becomes empty.
//
// If the earlier document cannot be closed, `window` continues to show it. This function then returns false,
// and `document` is closed a little later.
//
// If `window` is not yet one of the shell's frames, it becomes one. If `hidden` is true, such a new frame is
// not shown on the screen.
VELX_API RTBool UILAttachFrame(UIWindow* window, UIDoc* document, RTBool hidden);
VELX_API void UILSetFrameDoc(UIWindow* window, UIDoc* document);

// Creates an empty frame and opens the file at `path` in it. Returns the document, or 0 if the file did not
// open. If `path` is null, only creates the frame and returns 1. If `printMode` is true, the frame is hidden.
VELX_API RTWord UILOpenFromCommandLine(const char* path, RTBool printMode);

VELX_API UIWindow* UILCurrentFrame(); // the frame that was activated or created last; null if there is none
VELX_API UILFrame* UILFindFrame(HWND frame);
VELX_API int16_t UILCountFrames();

// Returns the owner window for a dialog about `document`. For an external document (see viewer/doc/doc.h),
// this is its page view, if it has one. Otherwise, it is the innermost modal window. If there is no modal
// window, it is the current frame, or the screen if there is no frame.
VELX_API HWND UILDialogOwner(UIDoc* document);

namespace shell {

// Messages that frames get in addition to the messages of the platform.
enum : uint32_t {
    kMessageCloseDocument = 0x1000, // mp1: the document
    kMessageTellAllFrames = 0x1001, // mp1: a message number, mp2: its first parameter
    kMessageDialogActive = 0x1002,  // one of the frame's dialogs became active
    kMessageFullScreen = 0x1003,    // mp1: on or off
    kMessageShowDialog = 0x1004,    // brings the modal dialog of another frame to the front
};

UILFrame* CurrentFrame();
HWND CurrentFrameWindow();       // 0 if there is none
std::vector<UILFrame*> Frames(); // all frames, the newest first

// Tells the platform which frames are main windows. A main window fills the work area of the screen, and the
// user sees the uppermost one. All frames on the screen that do not float are main windows, unless another
// process such as the desktop owns the screen. In full screen, the current frame is always a main window.
void ChooseMainWindows();

// Sets whether all frames float, which means that each has a border and its own position. Called when the
// user arranges the frames or maximizes one of them. When only one frame is left, that frame stops floating
// automatically.
void LetFloat(bool floats);

// These functions return the platform's window for a UIWindow or a UIView, or 0 for a null pointer.
HWND WindowOf(UIWindow* window);
HWND WindowOf(UIView* view);

UIDoc* LastActiveDocument();
void SetLastActiveDocument(UIDoc* document);

// Opens a file without closing the document in the current frame, whatever the user's settings say.
UIDoc* OpenInOwnFrame(const char* path, const char* title = nullptr);

// Shows a help text in the title bar of a frame. If `text` is null, shows the title of the frame again. If
// VELLIXA_STATUSBAR is OFF in the environment, always shows the title.
void ShowHelpInTitle(UIWindow* window, const char* text);

} // namespace shell
