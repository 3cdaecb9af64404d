// The viewer's frames: which ones there are, which is current, and what each one shows.
//
// A frame is a window of the platform with a UIWindow behind it. Its client area has the tool
// bar and either a document's views or the picture of an empty viewer. A frame outlives the
// documents that it shows, and the message loop ends with the last frame.
#pragma once

#include "platform/windows/window.h"
#include "viewer/base/types.h"

#include <vector>

struct UILFrame {
    UIWindow* window;
    HWND frame;
    UIView* clientView;
    UIDoc* document; // null: the frame is empty
    PFNWP previousProcedure;
    bool hidden; // made only to print from the command line
    bool floats; // it has a border and a place of its own, and does not fill the host's window
};

// Makes a window one of the frames, or gives a frame another document. Returns false if the
// document that is there refuses to close; the new one is then closed a little later.
VELX_API RTBool UILAttachFrame(UIWindow* window, UIDoc* document, RTBool hidden);
VELX_API void UILSetFrameDoc(UIWindow* window, UIDoc* document);

// Makes an empty frame and opens the file, if there is one. Returns the document or 0; without
// a path, whether the frame was made.
VELX_API RTWord UILOpenFromCommandLine(const char* path, RTBool printMode);

VELX_API UIWindow* UILCurrentFrame(); // the one that was active last; null if there is none
VELX_API UILFrame* UILFindFrame(HWND frame);
VELX_API int16_t UILCountFrames();

// The window that a dialog about a document belongs to: the page view of a document inside
// another program, else the innermost modal window, else the current frame, else the screen.
VELX_API HWND UILDialogOwner(UIDoc* document);

namespace shell {

// The messages that frames handle in addition to the platform's.
enum : uint32_t {
    kMessageCloseDocument = 0x1000, // mp1: the document
    kMessageTellAllFrames = 0x1001, // mp1, mp2: a message and its first word
    kMessageDialogActive = 0x1002,  // one of the frame's dialogs became active
    kMessageFullScreen = 0x1003,    // mp1: on or off
    kMessageShowDialog = 0x1004,    // for which another frame waits
};

UILFrame* CurrentFrame();
HWND CurrentFrameWindow();       // 0 if there is none
std::vector<UILFrame*> Frames(); // the newest first

// Each frame fills the host's window, until the user arranges them or its document wants another size. Then
// it floats, and so do later ones, until one of them is maximized or the last but one is closed.
void ChooseMainWindows();
void LetFloat(bool floats); // all frames

// The platform's window behind one of the viewer's; 0 for null.
HWND WindowOf(UIWindow* window);
HWND WindowOf(UIView* view);

UIDoc* LastActiveDocument();
void SetLastActiveDocument(UIDoc* document);

// Opens a file without replacing the document of the current frame, whatever the settings say.
UIDoc* OpenInOwnFrame(const char* path, const char* title = nullptr);

// Shows a line of help in place of a frame's title; null puts the title back.
void ShowHelpInTitle(UIWindow* window, const char* text);

} // namespace shell
