// The C++ object of a frame. A dialog is a frame with additional data, DialogState.
// Internal to platform/windows/controls.
#pragma once

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/frames/frame.h"

namespace platform {

struct DialogState; // defined in dialog.cpp

inline constexpr int32_t kTitleButton = 40; // width of a button in the title bar

class Frame : public Control {
public:
    using Control::Control;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

    // Returns the area that the border, the title bar and the menu bar leave free.
    RECTL Inside() const;
    // Returns the room that the border, the title bar and the menu bar need in a frame that is `width` wide.
    POINTL Around(int32_t width) const;
    void AddParts();
    bool Grabbed() const { return grabbed_; }
    // Stores the control that gets the focus when the frame becomes active.
    void FocusLater(HWND control) { focus_ = control; }
    bool HasFocusForLater() const { return focus_ != 0; }

    POINTL smallest = {};    // the least size of a dialog
    uint32_t flags = 0;      // FCF_
    HPOINTER loadedIcon = 0; // loaded by the frame, which must destroy it
    std::shared_ptr<DialogState> dialog;

private:
    enum Edge { Left = 1, Right = 2, Bottom = 4, Top = 8 };

    HWND Part(uint32_t id) const { return WinWindowFromID(window, id); }
    HWND Client() const { return Part(FID_CLIENT); }
    bool IsMain() const; // whether the frame is a main window
    uint32_t Placement() const;
    int32_t Border() const;
    void Format();
    void Paint();
    void Adjust(SWP* to);
    void FollowScreen(); // after the size of the screen has changed
    void AskForRoom();
    void SetIcon(HPOINTER icon);
    void Activated(bool got, HWND focus);
    void Command(uint16_t command, bool byPointer);
    void SetUpSystemMenu(HWND menu);
    std::vector<HWND> OtherFrames() const;
    bool Translate(const QMSG& key, QMSG* command);
    int EdgesAt(POINTL at) const;
    void ShowEdge(int edges);

    // Starts to move or size the frame. The user continues with the pointer if `byPointer` is true, otherwise
    // with the arrow keys. `edges` are the edges that move. If `edges` is 0, the whole frame moves. Has no
    // effect if the frame is a main window or maximized.
    void Grab(int edges, bool byPointer);
    // Moves or sizes the frame by the distance that the pointer has moved since the button was pressed.
    void Pull();
    // Gives the frame the position and size of `rect`.
    void PullTo(const RECTL& rect);
    // Handles WM_CHAR after Grab. An arrow key moves or sizes the frame. But it has no effect if the user is
    // moving or sizing the frame with the pointer. Enter calls Drop(true), and Esc calls Drop(false).
    bool PullByKey(MPARAM mp1, MPARAM mp2);
    // Stops moving or sizing the frame. If `keep` is false, the frame returns to the position and size that
    // it had before Grab.
    void Drop(bool keep);

    HPOINTER icon_ = 0;
    HWND focus_ = 0;
    bool altAlone_ = false;
    bool grabbed_ = false, pointer_ = false, pulled_ = false;
    int edges_ = 0; // the edges that move; 0: the whole frame moves
    RECTL before_ = {};
    POINTL from_ = {};
};

} // namespace platform
