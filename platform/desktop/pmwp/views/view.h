// A window of the shell that shows an object. The base class updates the view when objects change, and
// handles menus and dragging.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/pmwp/views/views.h"

namespace platform::desktop {

class View {
public:
    static constexpr char kClientClass[] = "View", kDesktopClass[] = "Desktop";
    static void Register();
    static void Attach(std::shared_ptr<View> view); // the view is deleted with its window
    static void TellAll(bool moved);

    virtual ~View() = default;

protected:
    // Adds the new view to the object's list of open views, unless `view` is OPEN_DEFAULT.
    View(HWND window, WPObject* object, uint32_t view);

    virtual MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2);
    virtual void Refresh() = 0;                    // reads the objects again
    virtual bool IsLarge() const { return false; } // a large view is refreshed less often
    virtual void Paint(HPS ps, const RECTL& stale) = 0;
    virtual void Command(uint16_t command);

    void Show(WPObject* object, uint32_t view); // instead of the present object
    void RefreshSoon();
    void Redraw();
    POINTL Size() const;
    void ShowMenu(WPObject* object, POINTL at);
    static bool IsDrag(POINTL from, POINTL to);
    // Whether the mouse button was still down at the time of the present pointer message. If it has been
    // released since then, captures the pointer, so that this window gets the message about the release.
    bool IsHeld(uint32_t button) const;
    void Drag(const std::vector<WPObject*>& objects); // returns when the drag has ended
    POINTL PointOnScreenToOwn(POINTL at) const;

    const HWND window_, frame_;
    WPObject* object_ = nullptr;
    uint32_t view_ = OPEN_DEFAULT;
    HWND menu_ = 0;
    WPObject* menuObject_ = nullptr;

private:
    static MRESULT Procedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
    void RefreshNow();
    uint64_t RefreshPause() const;

    std::optional<uint64_t> refreshDue_; // when the next refresh is planned
    uint64_t refreshedAt_ = 0, refreshTook_ = 0;
};

// Creates a hidden frame window for a view. Returns the client window inside it, or 0 if this fails.
HWND MakeViewFrame(WPObject* object, uint32_t frameFlags);
// Moves and sizes the frame window around `client`, but keeps it inside the work area.
void PlaceViewFrame(HWND client, POINTL corner, POINTL size);
// Like PlaceViewFrame, but also shows the frame window in front and activates it.
void ShowViewFrame(HWND client, POINTL corner, POINTL size);
POINTL FrameSizeFor(HWND client, POINTL clientSize);
std::optional<RECTL> StoredViewPlace(WPObject* object);
void RememberViewPlace(WPObject* object, HWND frame);
POINTL NextViewCorner(POINTL size); // a step away from the last window

} // namespace platform::desktop
