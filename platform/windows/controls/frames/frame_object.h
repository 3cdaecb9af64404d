// The object behind a frame; dialogs are frames with some additions.
// Internal to platform/windows/controls.
#pragma once

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/frames/frame.h"

namespace platform {

struct DialogState; // dialog.cpp

inline constexpr int32_t kTitleButton = 40; // width

class Frame : public Control {
public:
    using Control::Control;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

    // The room inside border, title and menu, and how much larger the frame is than that.
    RECTL Inside() const;
    POINTL Around(int32_t width) const;
    void AddParts();
    bool Grabbed() const { return grabbed_; }
    void FocusLater(HWND control) { focus_ = control; } // when the frame becomes active
    bool HasFocusForLater() const { return focus_ != 0; }

    POINTL smallest = {};    // of a dialog
    uint32_t flags = 0;      // FCF_
    HPOINTER loadedIcon = 0; // by the frame itself
    std::shared_ptr<DialogState> dialog;

private:
    enum Edge { Left = 1, Right = 2, Bottom = 4, Top = 8 };

    HWND Part(uint32_t id) const { return WinWindowFromID(window, id); }
    HWND Client() const { return Part(FID_CLIENT); }
    bool IsMain() const; // fills the host's window
    uint32_t Placement() const;
    int32_t Border() const;
    void Format();
    void Paint();
    void Adjust(SWP* to);
    void FollowScreen(); // after its size changed
    void AskForRoom();
    void SetIcon(HPOINTER icon);
    void Activated(bool got, HWND focus);
    void Command(uint16_t command, bool byPointer);
    void SetUpSystemMenu(HWND menu);
    std::vector<HWND> OtherFrames() const;
    bool Translate(const QMSG& key, QMSG* command);
    int EdgesAt(POINTL at) const;
    void ShowEdge(int edges);

    // Moving and sizing, by pointer or with the arrow keys.
    void Grab(int edges, bool byPointer);
    void Pull();
    void PullTo(const RECTL& rect);
    bool PullByKey(MPARAM mp1, MPARAM mp2);
    void Drop(bool keep);

    HPOINTER icon_ = 0;
    HWND focus_ = 0; // had the focus when another frame became active
    bool altAlone_ = false;
    bool grabbed_ = false, pointer_ = false, pulled_ = false;
    int edges_ = 0; // none: the whole frame moves
    RECTL before_ = {};
    POINTL from_ = {};
};

} // namespace platform
