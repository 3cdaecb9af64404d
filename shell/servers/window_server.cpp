// Implements the viewer's windows with frames of the platform.
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/main_windows.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "shell/dialogs/spaces.h"
#include "shell/frames.h"
#include "shell/language.h"
#include "shell/preferences_file.h"
#include "shell/print/print.h"
#include "shell/servers/client_area.h"
#include "shell/servers/events.h"
#include "shell/servers/menus.h"
#include "shell/servers/servers.h"
#include "viewer/app/app.h"
#include "viewer/base/cause.h"
#include "viewer/commands/commands.h"
#include "viewer/doc/doc.h"
#include "viewer/tools/tool.h"
#include "viewer/view/view.h"
#include "viewer/view/window.h"

#include <optional>

namespace shell {

namespace {

constexpr char kPlaceKey[] = "WindowParams";
constexpr int kFrameResources = 2; // the program's icon and accelerators

HWND ClientOf(UIWindow* window) { return WinWindowFromID(WindowOf(window), FID_CLIENT); }
bool IsOnScreen(HWND frame) { return WinQueryWindow(frame, QW_PARENT) == HWND_DESKTOP; }

uint32_t FrameFlags(uint32_t windowFlags) {
    constexpr std::pair<uint32_t, uint32_t> kParts[] = {{kWindowTitled, FCF_TITLEBAR},
                                                        {kWindowSizable, FCF_SIZEBORDER},
                                                        {kWindowClosable, FCF_TITLEBAR | FCF_SYSMENU},
                                                        {kWindowZoomable, FCF_MINBUTTON | FCF_MAXBUTTON}};
    uint32_t flags = FCF_TASKLIST | FCF_ICON | FCF_ACCELTABLE | FCF_SHELLPOSITION;
    for (const auto& [wish, parts] : kParts) flags |= windowFlags & wish ? parts : 0;
    return flags;
}

// Sets the position of a new frame. The first frame gets the stored position. Each further frame is placed a
// little to the right of and below the position that the previous new frame got. If it would extend beyond
// the right edge of the screen, it is placed at the left edge. If it would extend beyond the bottom, it is
// placed at the top.
void PlaceNewFrame(HWND frame) {
    static std::optional<POINTL> last; // the frame's upper left corner, measured from that of the screen
    WinRestoreWindowPos(kPlacesApplication, kPlaceKey, frame);
    SWP place;
    WinQueryNormalPos(frame, &place);
    const RECTL screen = RectOf(HWND_DESKTOP);
    if (!last) {
        last = {place.x, screen.yTop - place.y - place.cy};
        return;
    }
    last = {last->x + WinQuerySysValue(SV_CXVSCROLL), last->y + WinQuerySysValue(SV_CYTITLEBAR)};
    if (last->x + place.cx > screen.xRight) last->x = 0;
    if (last->y + place.cy > screen.yTop) last->y = 0;
    WinSetWindowPos(frame, HWND_TOP, last->x, screen.yTop - last->y - place.cy, place.cx, place.cy,
                    SWP_MOVE | SWP_SIZE | SWP_RESTORE);
}

// Stores the position and size of a frame for new frames, and the size of the host's window for the next
// start. If a document has chosen the size of the frame, nothing is stored, because new frames should not get
// this size. But if the frame fills the host's window, everything is stored even then. Otherwise, the size of
// the host's window would be lost.
//
// Does nothing for the window of a plug-in, because new frames should not get its size either.
void StorePlace(HWND frame) {
    const UILFrame* record = UILFindFrame(frame);
    SWP now, normal;
    if (!record || !IsOnScreen(frame) || !WinQueryWindowPos(frame, &now) || now.fl & SWP_MINIMIZE) return;
    WinQueryNormalPos(frame, &normal);
    const auto isGiven = [&](const SWP& place) {
        return place.cx == record->givenSize.x && place.cy == record->givenSize.y;
    };
    if (platform::IsMainWindow(frame) || (!isGiven(now) && !isGiven(normal)))
        WinStoreWindowPos(kPlacesApplication, kPlaceKey, frame);
}

// Moves or resizes a frame, for example because a document asks for it. Before that, stores the position and
// size that the user has chosen, because new frames use them.
void PlaceForDocument(HWND frame, int32_t x, int32_t y, int32_t cx, int32_t cy, uint32_t flags) {
    StorePlace(frame);
    WinSetWindowPos(frame, 0, x, y, cx, cy, flags);
    const RECTL size = RectOf(frame);
    if (UILFrame* record = UILFindFrame(frame)) record->givenSize = {size.xRight, size.yTop};
}

// Whether `window` is in the active frame. If not, the user has turned to another window, and a document that
// opens late must not become active.
bool IsInActiveFrame(HWND window) {
    while (window && !IsOnScreen(window)) window = WinQueryWindow(window, QW_PARENT);
    const HWND active = WinQueryActiveWindow();
    return active == window || WinIsChild(active, window);
}

// Creates the frame for a window of the viewer. Inside another program's window, the frame is visible at
// once. Any other frame stays hidden until it has something to show.
RTWord Create(UIWindow* window, RTWord parent) {
    const uint32_t flags = FrameFlags(UIWindowGetFlags(window));
    const HWND frame =
        WinCreateStdWindow(parent ? HWND(parent) : HWND_DESKTOP, parent ? 0u : uint32_t(WS_ANIMATE), &flags,
                           kClientWindowClass, Text(kTextApplicationTitle).c_str(), WS_CLIPCHILDREN,
                           platform::ProgramModule(), kFrameResources, nullptr);
    if (!frame) Raise(kErrorNotAvailable);
    if (IsOnScreen(frame))
        PlaceNewFrame(frame);
    else
        WinSetWindowPos(frame, 0, 0, 0, RectOf(HWND(parent)).xRight, WindowHeight(HWND(parent)),
                        SWP_MOVE | SWP_SIZE | SWP_SHOW |
                            (IsInActiveFrame(HWND(parent)) ? uint32_t(SWP_ACTIVATE) : 0));
    UILMapSet(kMapFrames, frame, WordOf(window));
    return frame;
}

void Destroy(UIWindow* window) {
    UILMapRemove(kMapFrames, WindowOf(window));
    WinDestroyWindow(WindowOf(window));
}

void GetInterior(UIWindow* window, UIRect* rect) {
    const RECTL client = RectOf(ClientOf(window));
    *rect = Downwards(client, client.yTop);
}

void GetFrame(UIWindow* window, UIRect* rect) {
    RECTL frame = RectOf(WindowOf(window));
    POINTL corner = {};
    WinMapWindowPoints(WindowOf(window), HWND_DESKTOP, &corner, 1);
    WinOffsetRect(&frame, corner.x, corner.y);
    *rect = Downwards(frame, WindowHeight(HWND_DESKTOP));
}

void SetFrame(UIWindow* window, const UIRect* rect) {
    const HWND frame = WindowOf(window);
    int32_t width = viewer::Width(*rect), height = viewer::Height(*rect);
    if (platform::IsMainWindow(frame)) {
        if (InFullScreen() || (UILCountFrames() == 1 && platform::ResizeScreen(width, height))) return;
        // The host's window keeps its old size. So this frame no longer fills that window, and needs a border
        // and a title bar.
        UILFindFrame(frame)->floats = true;
        ChooseMainWindows();
        width += 2 * WinQuerySysValue(SV_CXSIZEBORDER);
        height += 2 * WinQuerySysValue(SV_CYSIZEBORDER) + WinQuerySysValue(SV_CYTITLEBAR);
    }
    if (IsOnScreen(frame)) {
        // The user could not reach the bars of a frame that is larger than the screen.
        const RECTL screen = RectOf(HWND_DESKTOP);
        width = std::min(width, screen.xRight);
        height = std::min(height, screen.yTop);
        // If the frame still counted as maximized, the user could not resize it. So it is restored.
        PlaceForDocument(frame, 0, screen.yTop - std::max<int32_t>(rect->top, 0) - height, width, height,
                         SWP_MOVE | SWP_SIZE | SWP_RESTORE);
    } else {
        WinSetWindowPos(frame, 0, 0, 0, width, height, SWP_SHOW | SWP_MOVE | SWP_SIZE);
    }
    WinInvalidateRect(frame, nullptr, true);
}

void Center(UIWindow* window) {
    const RECTL screen = RectOf(HWND_DESKTOP), frame = RectOf(WindowOf(window));
    PlaceForDocument(WindowOf(window), (screen.xRight - frame.xRight) / 2, (screen.yTop - frame.yTop) / 2, 0,
                     0, SWP_MOVE);
}

void Show(UIWindow* window) {
    WinShowWindow(WindowOf(window), true);
    if (WinIsWindowVisible(WindowOf(window))) WinSetActiveWindow(WindowOf(window));
}

void BringToFront(UIWindow* window) {
    SWP place;
    if (!WinQueryWindowPos(WindowOf(window), &place)) return;
    WinSetWindowPos(place.hwnd, HWND_TOP, 0, 0, 0, 0,
                    SWP_ZORDER | (place.fl & SWP_MINIMIZE ? uint32_t(SWP_RESTORE) : 0));
    if (WinIsWindowVisible(place.hwnd)) WinSetFocus(ClientOf(window));
}

void InvalidateRect(UIWindow* window, const UIRect* rect) {
    const RECTL stale = Upwards(*rect, WindowHeight(ClientOf(window)));
    WinInvalidateRect(ClientOf(window), &stale, true);
}

UIView* CreateMainView(UIWindow* window, const char* className, RTWord creationData) {
    const RECTL client = RectOf(ClientOf(window));
    const UIRect32 rect = {0, 0, client.xRight, client.yTop};
    return UIViewCreateFromPlatformData(className, creationData, &rect, ClientOf(window));
}

constexpr UIWindowServer FrameServer(const char* name) {
    return {
        .name = name,
        .Create = Create,
        .Destroy = Destroy,
        .Maximize =
            [](UIWindow* window, RTBool maximize) {
                // If the frame fills the host's window, maximizing it would maximize the host's window, which
                // then stays maximized for all documents. So this is done only if the user is the cause and
                // there is no other frame.
                if (platform::IsMainWindow(WindowOf(window)) &&
                    (UILCountFrames() > 1 || !viewer::ByUser::Current()))
                    return;
                PlaceForDocument(WindowOf(window), 0, 0, 0, 0, maximize ? SWP_MAXIMIZE : SWP_RESTORE);
            },
        .DrawNow = [](UIWindow* window) { WinUpdateWindow(WindowOf(window)); },
        .GetInterior = GetInterior,
        .Show = Show,
        .Hide = [](UIWindow* window) { WinShowWindow(WindowOf(window), false); },
        .IsVisible = [](UIWindow* window) -> RTBool { return WinIsWindowVisible(WindowOf(window)); },
        .GetPlatformThing = [](UIWindow* window) -> RTWord { return WindowOf(window); },
        .GetFrame = GetFrame,
        .SetFrame = SetFrame,
        .Center = Center,
        .BringToFront = BringToFront,
        .InvalidateRect = InvalidateRect,
        .SetTitle = [](UIWindow* window) { ShowHelpInTitle(window, nullptr); },
        .IsKey = [](UIWindow* window) -> RTBool {
            return WinQueryFocus() == WindowOf(window) || WinIsChild(WinQueryFocus(), WindowOf(window));
        },
        .BecomeKey = [](UIWindow* window) { WinSetFocus(WindowOf(window)); },
        .CreateMainView = CreateMainView,
    };
}

// Returns the functions for windows whose frame already exists.
constexpr UIWindowServer AdoptingServer(const char* name) {
    UIWindowServer server = FrameServer(name);
    server.Create = [](UIWindow*, RTWord frame) { return frame; };
    server.Center = nullptr;
    return server;
}

// Returns the functions for frames inside another program's window. Such a frame has no menu bar that sets
// its shortcuts, so they are set at its creation.
constexpr UIWindowServer ExternalServer(const char* name) {
    UIWindowServer server = FrameServer(name);
    server.Create = [](UIWindow* window, RTWord parent) {
        const RTWord frame = Create(window, parent);
        SetDocumentAccelerators(HWND(frame), UIAppGetMenubar());
        return frame;
    };
    return server;
}

constexpr UIWindowServer kServers[] = {FrameServer("default"), ExternalServer("UIExternalWindow"),
                                       AdoptingServer("UIDocWindow")};

// --- The client window -----------------------------------------------------------------------

// Closes a frame for the user. Does nothing if the frame is disabled, because the code that has opened a
// modal dialog still needs it.
void Close(HWND frame) {
    if (UIAppIsPrinting() || !WinIsWindowEnabled(frame) || !UIWindowUserClose(ViewerWindowOf(frame), false))
        return;
    StorePlace(frame);
    // The window's owner may already have destroyed the window.
    if (UIWindow* window = ViewerWindowOf(frame)) UIWindowDestroy(window);
}

// Returns the document in a window, or null. The owner data can also belong to a plug-in, so it is compared
// with the open documents.
UIDoc* DocumentIn(UIWindow* window) {
    auto* owner = AddressOf<UIDoc>(UIWindowGetOwnerData(window));
    return viewer::IsOpenDoc(owner) ? owner : nullptr;
}

// Runs a menu command of a frame inside another program's window. Other frames run their commands themselves.
void Command(UIWindow* window, uint16_t command) {
    if (!DocumentIn(window)) return;
    const viewer::ActiveDocScope active(DocumentIn(window));
    ExecuteCommand(command);
}

// Zooms the document if `character` is a plus or minus sign. An equals sign counts as a plus, because the two
// are often on the same key.
void ZoomByKey(UIDoc* document, uint16_t character) {
    UIPageView* pageView = document ? UIDocGetPageView(document) : nullptr;
    if (pageView && (character == '+' || character == '=' || character == '-'))
        UIPageViewStepZoom(pageView, character != '-', nullptr);
}

void KeyChanged(UIWindow* window, uint16_t flags, uint16_t character, uint16_t key) {
    constexpr int32_t kVirtual = 0x8000;
    if (flags & KC_KEYUP || BringDialogToFront()) return;
    const EventModifiers modifiers(flags);
    if (flags & KC_VIRTUALKEY)
        UIWindowKeyDown(window, char(key), kVirtual);
    else if (flags & KC_CHAR)
        UIWindowKeyDown(window, char(character), 0);
    else if (flags & KC_CTRL)
        ZoomByKey(DocumentIn(window), character);
}

void Paint(UIWindow* window, HWND client) {
    RECTL stale;
    WinQueryUpdateRect(client, &stale);
    WinDefWindowProc(client, WM_PAINT, 0, 0);
    const UIRect rect = Downwards(stale, WindowHeight(client));
    UIWindowDraw(window, &rect);
}

MRESULT Handle(HWND client, HWND frame, UIWindow* window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    auto point = [&] { return Downwards(PointOf(mp1), WindowHeight(client)); };
    switch (message) {
    case WM_SIZE: UIWindowDidResize(window); return 0;
    case WM_ACTIVATE: (LowWord(mp1) ? UIWindowDidActivate : UIWindowWillDeactivate)(window); return 0;
    case WM_SETFOCUS: (LowWord(mp2) ? UIWindowDidBecomeKey : UIWindowWillResignKey)(window); return 0;
    case WM_HELP: UIAppDoHelpMenu(kHelpFileGuide); return 0;
    case WM_PAINT: Paint(window, client); return 0;
    case WM_COMMAND: Command(window, LowWord(mp1)); return 0;
    case WM_CLOSE: Close(frame); return 0;
    case WM_SAVEAPPLICATION:
        StorePlace(frame);
        if (!PrintIsUnfinished()) UIWindowUserClose(window, false); // otherwise after the job
        return 0;
    case WM_REALIZEPALETTE: RealizePalette(client); return 0;
    case WM_MOUSEMOVE: UIWindowAdjustCursor(window, point().h, point().v); return 0;
    case WM_BUTTON1DOWN: UIWindowMouseDown(window, point().h, point().v, message); [[fallthrough]];
    case WM_BUTTON1UP:
    case WM_BUTTON2DOWN:
    case WM_BUTTON2UP: // also sent to the program whose window contains the frame
        if (!IsOnScreen(frame)) WinPostMsg(WinQueryWindow(frame, QW_PARENT), message, mp1, mp2);
        return 0;
    case WM_CHAR: KeyChanged(window, LowWord(mp1), LowWord(mp2), HighWord(mp2)); return 1;
    }
    return WinDefWindowProc(client, message, mp1, mp2);
}

} // namespace

void RegisterWindowServers() {
    for (const UIWindowServer& server : kServers) UIWindowRegisterServer(&server);
}

MRESULT ClientWindowProc(HWND client, uint32_t message, MPARAM mp1, MPARAM mp2) {
    const HWND frame = WinQueryWindow(client, QW_PARENT);
    UIWindow* window = ViewerWindowOf(frame);
    if (!window) return WinDefWindowProc(client, message, mp1, mp2);
    return AnswerSafely([&] { return Handle(client, frame, window, message, mp1, mp2); });
}

} // namespace shell
