// A window of the shell that shows an object. The base class ties the view to its window, updates it when
// objects change, and handles menus and dragging for all views.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/pmwp/views/views.h"

namespace platform::desktop {

class View {
public:
    static constexpr char kClientClass[] = "View", kDesktopClass[] = "Desktop";
    static void Register();
    static void Attach(std::shared_ptr<View> view); // it goes with its window
    static void TellAll(bool moved);

    virtual ~View() = default;

protected:
    // `view` is entered among the object's open views, unless it is OPEN_DEFAULT.
    View(HWND window, WPObject* object, uint32_t view);

    virtual MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2);
    virtual void Refresh() = 0;                    // reads the objects again
    virtual bool IsLarge() const { return false; } // then it rests between two such readings
    virtual void Paint(HPS ps, const RECTL& stale) = 0;
    virtual void Command(uint16_t command); // of the menu

    void Show(WPObject* object, uint32_t view); // in place of what it shows
    void RefreshSoon();
    void Redraw();
    POINTL Size() const;
    void ShowMenu(WPObject* object, POINTL at);
    static bool IsDrag(POINTL from, POINTL to);
    // Whether a button was still held when the pointer moved to where the message that is being handled says.
    // If it has been released since, the pointer is captured, so that the release will come to this window.
    bool IsHeld(uint32_t button) const;
    void Drag(const std::vector<WPObject*>& objects); // until they are dropped
    POINTL PointOnScreenToOwn(POINTL at) const;

    const HWND window_, frame_;
    WPObject* object_ = nullptr;
    uint32_t view_ = OPEN_DEFAULT;
    HWND menu_ = 0;
    WPObject* menuObject_ = nullptr;

private:
    static MRESULT Procedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
    void RefreshNow();
    uint64_t Rest() const;

    std::optional<uint64_t> refreshDue_; // when it waits for that
    uint64_t refreshedAt_ = 0, refreshTook_ = 0;
};

// A hidden frame for a view, and its client. 0 when it can't be made.
HWND MakeViewFrame(WPObject* object, uint32_t frameFlags);
void PlaceViewFrame(HWND client, POINTL corner, POINTL size); // of the frame, moved into the work area
void ShowViewFrame(HWND client, POINTL corner, POINTL size);  // the same, and it comes to the front
POINTL FrameSizeFor(HWND client, POINTL clientSize);
std::optional<RECTL> StoredViewPlace(WPObject* object);
void RememberViewPlace(WPObject* object, HWND frame);
POINTL NextViewCorner(POINTL size); // a step further than the last one

} // namespace platform::desktop
