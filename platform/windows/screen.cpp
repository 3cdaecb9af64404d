// Opens the screen, composes it from the pixels of the top level windows, and resizes it with the host's
// window.
#include "platform/windows/screen.h"

#include "platform/control/files/shown_names.h"
#include "platform/control/processes/processes.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/look_alikes.h"
#include "platform/windows/backdrop.h"
#include "platform/windows/drawing/fonts.h"
#include "platform/windows/drawing/png_file.h"
#include "platform/windows/drawing/space.h"
#include "platform/windows/host/host.h"
#include "platform/windows/host/host_clipboard.h"
#include "platform/windows/host/host_scale.h"
#include "platform/windows/host/script.h"
#include "platform/windows/host/user.h"
#include "platform/windows/layout.h"
#include "platform/windows/main_windows.h"
#include "platform/windows/message.h"
#include "platform/windows/question_internals.h"
#include "platform/windows/queue_internals.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session/members.h"
#include "platform/windows/stored_place.h"
#include "platform/windows/tree.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace platform {

namespace {

std::atomic<bool> shown{false}; // whether the host shows the screen in a window
// The size and scale of the host's window, which opens on another thread. MeasuredDesk waits for this result,
// and then gives the screen this size and scale. Protected by the desk's lock.
std::future<std::optional<HostScreen>> opening;
std::string textInMemory;
std::atomic<void (*)(std::vector<std::string>)> takeFiles{nullptr};

void MakeScreen() {
    int cx = 1024, cy = 768;
    const char* size = getenv("PM_SCREEN");
    const bool inMemory = size && std::sscanf(size, "%dx%d", &cx, &cy) == 2;
    auto host = inMemory ? decltype(opening)() : StartHost();
    Lock lock(TheDesk().mutex);
    SetScreenSize(cx, cy);
    SetScreenScale(ScaleFromEnvironment().value_or(Scale()));
    opening = std::move(host);
    lock.unlock();
    ServeScreen();
}

// Returns where a surface begins on the screen, rounded to a whole device pixel.
Point DeviceCorner(Window* surface) {
    if (surface == TheDesk().screen) return {0, 0};
    const Box place = surface->InParent();
    const POINTL parent = OffsetInTop(surface->parent);
    const Point corner = DeviceCorner(SurfaceWindow(surface->parent));
    const Scale scale = TheDesk().scale;
    return {corner.x + scale.Pixel(parent.x + place.left), corner.y + scale.Pixel(parent.y + place.top)};
}

Box DeviceBox(Window* surface) {
    const Point corner = DeviceCorner(surface);
    return {corner.x, corner.y, corner.x + surface->pixels->width, corner.y + surface->pixels->height};
}

void CopyPixels(const Area& part, Window* surface, uint32_t* pixels, ptrdiff_t stride) {
    const Box place = DeviceBox(surface);
    const Area shared = part & Area(place);
    for (const Box& box : shared.Boxes())
        for (int32_t row = box.top; row < box.bottom; row++)
            std::memcpy(pixels + row * stride + box.left,
                        surface->pixels->Row(row - place.top) + box.left - place.left,
                        size_t(box.right - box.left) * 4);
}

// Draws the embedded windows inside `parent` over the pixels of `parent`, which `pixels` already contains. An
// embedded window belongs to a different process than its parent window.
void ComposeEmbedded(Window* parent, const Area& area, uint32_t* pixels, ptrdiff_t stride) {
    for (Window* window = parent->top; window; window = window->below) {
        if (!window->Visible()) continue;
        if (window->pixels && IsSurface(window)) {
            const Point corner = DeviceCorner(window);
            const Area seen = Grid(TheDesk().scale, 0, 0).Pixels(ShownOf(window));
            CopyPixels(area & seen.Moved(corner.x, corner.y), window, pixels, stride);
        }
        ComposeEmbedded(window, area, pixels, stride);
    }
}

} // namespace

void SetScreenSize(int32_t cx, int32_t cy) {
    Desk& desk = TheDesk();
    cx = std::clamp(cx, 16, 16384), cy = std::clamp(cy, 16, 16384);
    // `y` counts from the bottom of the screen. It is changed so that the windows keep their distance from
    // the top.
    for (Window* window = desk.screen->top; window; window = window->below) {
        window->y += cy - desk.screen->cy;
        window->beforeMain.y += cy - desk.screen->cy;
    }
    RECTL& area = desk.workArea;
    area = {std::min(area.xLeft, cx - 1), std::min(area.yBottom, cy - 1),
            cx - (desk.screen->cx - area.xRight), cy - (desk.screen->cy - area.yTop)};
    if (area.xLeft >= area.xRight || area.yBottom >= area.yTop) area = {0, 0, cx, cy};
    desk.screen->cx = cx, desk.screen->cy = cy;
    desk.screen->pixels.reset();
    desk.layout++;
    PixelsChanged(desk.screen, desk.screen->Extent());
}

// Changes the scale of the screen, and has all windows painted again.
void SetScreenScale(Scale scale) {
    Desk& desk = TheDesk();
    if (std::exchange(desk.scale, scale) == scale) return;
    RescaleScreenBitmaps();
    desk.layout++;
    desk.screen->pixels.reset();
    std::vector<Window*> surfaces;
    for (const auto& [handle, window] : desk.windows)
        if (window->pixels && window->queue && IsSurface(window.get())) surfaces.push_back(window.get());
    for (Window* window : surfaces) LayoutChange(window, {}).Finish();
}

// Loads the glyphs of the default font while the host's window is opening.
static void LoadDefaultFont() {
    Font& font = FontOf(ParseFontName(kDefaultFont));
    for (char32_t c = ' '; c <= '~'; c++) font.GlyphOf(c);
}

Desk& MeasuredDesk() {
    RequireLock();
    if (!opening.valid()) return TheDesk();
    LoadDefaultFont();
    if (const std::optional<HostScreen> host = opening.get()) {
        CloseHostAtExit();
        shown = true;
        SetScreenSize(host->cx, host->cy);
        SetScreenScale(host->scale);
    }
    return TheDesk();
}

static void BeginScreen() {
    static std::once_flag once;
    std::call_once(once, [] {
        const std::string script = getenv("PM_SCRIPT") ? getenv("PM_SCRIPT") : "";
        // If PM_SCRIPT remained set, programs that this program starts would play the script, too.
        unsetenv("PM_SCRIPT");
        if (!JoinScreen()) MakeScreen();
        if (!script.empty()) PlayScript(script);
        SetQuitProcedure(QuitProcess);
    });
}

static std::atomic<bool> isPrepared{false};

void PrepareScreen() {
    isPrepared = true;
    BeginScreen();
}

void OpenScreen() {
    BeginScreen();
    if (isPrepared) return;
    Lock lock(TheDesk().mutex);
    MeasuredDesk();
}

double ScreenScale() {
    Lock lock(TheDesk().mutex);
    return MeasuredDesk().scale.Factor();
}

bool HasScreen() {
    BeginScreen();
    Lock lock(TheDesk().mutex);
    MeasuredDesk();
    const uint32_t owner = TheDesk().screenOwner;
    return owner ? IsMember(owner) : shown || getenv("PM_SCREEN");
}

void SomethingToShow() {
    if (shown) WakeHost(Show::Soon);
    if (TheDesk().screenOwner) ShareDamage(false);
}

bool ScreenIsCurrent() {
    RequireLock();
    const Desk& desk = TheDesk();
    return desk.damage.Empty() || (!shown && !desk.screenOwner);
}

bool StartShowing() {
    RequireLock();
    const bool isCurrent = TheDesk().damage.Empty();
    if (!isCurrent && shown) WakeHost(Show::Now);
    if (!isCurrent && TheDesk().screenOwner) ShareDamage(true);
    if (ScreenIsCurrent()) QuestionsShown();
    return !isCurrent && shown;
}

void ShowScreenNow() {
    Lock lock(TheDesk().mutex);
    StartShowing();
}

Area DevicePixels(const Area& area) {
    RequireLock();
    const Scale scale = TheDesk().scale;
    std::vector<Box> boxes(area.Boxes().begin(), area.Boxes().end());
    // At a fractional scale, a surface can be shifted by half a pixel. So the boxes get one more pixel on
    // each side.
    const int32_t more = scale.IsWhole() ? 0 : 1;
    for (Box& box : boxes) {
        box = scale.Pixels(box);
        box = {box.left - more, box.top - more, box.right + more, box.bottom + more};
    }
    return Area(std::span<const Box>(boxes)) & Area(scale.Pixels(TheDesk().screen->Extent()));
}

void Compose(const Area& area, uint32_t* pixels, ptrdiff_t stride) {
    RequireLock();
    Desk& desk = TheDesk();
    Area left = area & Area(desk.scale.Pixels(desk.screen->Extent()));
    for (Window* window = desk.screen->top; window && !left.Empty(); window = window->below) {
        if (!window->Visible() || !window->pixels) continue;
        const Area part = left & Area(DeviceBox(window));
        CopyPixels(part, window, pixels, stride);
        if (!desk.others.empty() && !part.Empty()) ComposeEmbedded(window, part, pixels, stride);
        left -= part;
    }
    if (desk.screen->pixels) return CopyPixels(left, desk.screen, pixels, stride);
    for (const Box& box : left.Boxes())
        for (int32_t row = box.top; row < box.bottom; row++)
            std::fill_n(pixels + row * stride + box.left, box.right - box.left, SystemColorOf(SYSCLR_SCREEN));
}

void SystemValueChanged(int first, int last) {
    RequireLock();
    Desk& desk = TheDesk();
    for (Window* window = desk.screen->top; window; window = window->below)
        if (window->queue)
            Post(window->queue, {window->handle, WM_SYSVALUECHANGED, first, last, 0, desk.input.pointer});
}

void ScreenResized(int32_t cx, int32_t cy, Scale scale) {
    Lock lock(TheDesk().mutex);
    const Desk& desk = MeasuredDesk();
    if (cx == desk.screen->cx && cy == desk.screen->cy && scale == desk.scale) return;
    SetScreenSize(cx, cy);
    SetScreenScale(scale);
    Broadcast(ScreenPacket());
    SystemValueChanged(SV_CXSCREEN, SV_CYSCREEN);
}

void SetDropProcedure(void (*procedure)(std::vector<std::string>)) { takeFiles = procedure; }

void FilesDropped(std::vector<std::string> hostPaths) {
    if (auto take = takeFiles.load(); take && !hostPaths.empty()) take(std::move(hostPaths));
}

// Asks the visible frames to close, or only the desktop if there is one. For the frames, the first parameter
// of WM_CLOSE is 1. This tells them that they may finish their work before they close.
void CloseAsked() {
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    // If there is a desktop, the other windows get no WM_CLOSE, because the desktop asks the user before it
    // closes anything.
    for (Window* window = desk.screen->top; window; window = window->below)
        if (window->style & WS_BACKDROP && (window->style & WS_DISABLED || PostTo(window, WM_CLOSE))) return;
    bool any = false;
    for (Window* window = desk.screen->top; window; window = window->below)
        if (window->Visible() && !(window->style & WS_DISABLED) && window->type->style & CS_FRAME)
            any |= PostTo(window, WM_CLOSE, true);
    if (!any && !desk.queues.empty()) Post(desk.queues.front(), {0, WM_QUIT, 0, 0, 0, {}});
}

void HostLostFocus() {
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    if (const Window* window = desk.Find(desk.keys ? desk.keys : desk.capture)) PostTo(window, WM_CANCELMODE);
}

void HostClipboardChanged() {
    Lock lock(TheDesk().mutex);
    if (const Window* viewer = TheDesk().Find(TheDesk().clipboardViewer)) PostTo(viewer, WM_DRAWCLIPBOARD);
}

// Returns the uppermost visible main window. If all main windows are hidden, returns the uppermost hidden
// one, so that the host's window can get the title of a new main window before this is shown.
static Window* UppermostMainWindow() {
    Window* found = nullptr;
    for (Window* window = TheDesk().screen->top; window; window = window->below) {
        if (window->main && window->Visible()) return window;
        if (window->main && !found) found = window;
    }
    return found;
}

void TitleChanged() {
    Desk& desk = TheDesk();
    // Unless the screen is locked, the host's window gets the title of the uppermost main window, or that of
    // the active window if there is no main window. But if the active window is a main window, its title is
    // used even if it is not the uppermost one yet: a window becomes active before it comes to the top.
    Window* window = desk.Find(desk.active);
    if (Window* main = window && window->main ? nullptr : UppermostMainWindow()) window = main;
    if (Window* lockup = desk.Find(desk.lockup)) window = lockup;
    if (!window || !shown || window->parent != desk.screen) return;
    // For a menu or dialog, its owner provides the title. The number of steps from owner to owner is limited,
    // because owners can form a ring.
    constexpr int kMaxOwners = 32;
    for (int i = 0; i < kMaxOwners; i++)
        if (Window* owner = TopLevel(desk.Find(window->owner)); owner && owner != desk.screen) window = owner;
    SetHostTitle(ShownUtf8(window->text));
    std::shared_ptr<Pixmap> icon = ImageOf(window->icon);
    if (!icon) icon = ProgramIcon();
    if (icon) SetHostIcon(icon);
}

void FillWorkArea(HWND window) {
    RECTL area;
    WinQueryDesktopWorkArea(&area);
    WinSetWindowPos(window, 0, area.xLeft, area.yBottom, area.xRight - area.xLeft, area.yTop - area.yBottom,
                    SWP_MOVE | SWP_SIZE);
}

void SetMainWindows(const std::vector<HWND>& windows, HWND always) {
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    std::vector<HWND> filling;
    std::vector<std::pair<HWND, SWP>> freed;
    for (Window* window = desk.screen->top; window; window = window->below) {
        const bool listed = !desk.screenOwner && std::ranges::count(windows, window->handle);
        const bool fills = listed || window->handle == always;
        if (fills == window->main) continue;
        window->main = fills;
        if (fills) {
            filling.push_back(window->handle);
            window->beforeMain = NormalPlace(window);
            window->placement = 0;
        } else {
            freed.emplace_back(window->handle, window->beforeMain);
        }
    }
    if (filling.empty() && freed.empty()) return;
    TitleChanged();
    lock.unlock();
    for (auto& [window, place] : freed) {
        FitOntoScreen(&place);
        WinSetWindowPos(window, 0, place.x, place.y, place.cx, place.cy, SWP_MOVE | SWP_SIZE);
        WinSendMsg(window, WM_MAINWINDOWCHANGED, false, 0);
    }
    for (HWND window : filling) {
        FillWorkArea(window);
        WinSendMsg(window, WM_MAINWINDOWCHANGED, true, 0);
    }
}

void SetMainWindow(HWND window, bool alsoAsGuest) { SetMainWindows({window}, alsoAsGuest ? window : 0); }

HWND MainWindow() {
    Lock lock(TheDesk().mutex);
    const Window* window = UppermostMainWindow();
    return window ? window->handle : 0;
}

bool IsMainWindow(HWND handle) {
    Lock lock(TheDesk().mutex);
    const Window* window = TheDesk().Find(handle);
    return window && window->main;
}

bool ResizeScreen(int32_t cx, int32_t cy) { return shown && (ResizeHost(cx, cy), true); }
bool SetFullScreen(bool on) { return shown && (SetHostFullScreen(on), true); }

void PlaceScreen(uint32_t placement) {
    if (shown) PlaceHost(placement);
}

void RaiseScreen() {
    if (shown) RaiseHost();
}

void AskForAttention() {
    const uint32_t owner = ScreenOwner();
    if (owner) SendPacket(owner, Packet(kAttentionPacket));
    if (!owner && shown) FlashHost();
}

void RememberScreenSize() {
    if (shown) StoreHostSize();
}

std::vector<uint32_t> ScreenPixels(const Box& box) {
    Lock lock(TheDesk().mutex);
    const Window* screen = TheDesk().screen;
    const Box inside = Common(box, screen->Extent());
    const size_t width = size_t(std::max(box.right - box.left, 0));
    std::vector<uint32_t> pixels(width * size_t(std::max(box.bottom - box.top, 0)));
    if (Empty(inside)) return pixels;
    const Scale scale = TheDesk().scale;
    const ptrdiff_t stride = scale.Pixel(screen->cx);
    const auto whole =
        std::make_unique_for_overwrite<uint32_t[]>(size_t(stride * scale.Pixel(inside.bottom)));
    Compose(scale.Pixels(inside), whole.get(), stride);
    for (int32_t y = inside.top; y < inside.bottom; y++)
        for (int32_t x = inside.left; x < inside.right; x++)
            pixels[size_t(y - box.top) * width + size_t(x - box.left)] =
                whole[size_t(scale.Pixel(y) * stride + scale.Pixel(x))] & 0xFFFFFF;
    return pixels;
}

DeviceScreen DevicePixelsOfScreen() {
    Lock lock(TheDesk().mutex);
    const Box all = TheDesk().scale.Pixels(TheDesk().screen->Extent());
    DeviceScreen screen = {all.right, all.bottom, {}};
    screen.pixels.resize(size_t(all.right) * size_t(all.bottom));
    Compose(all, screen.pixels.data(), all.right);
    for (uint32_t& pixel : screen.pixels) pixel &= 0xFFFFFF;
    return screen;
}

uint64_t ScreenChanges() {
    Lock lock(TheDesk().mutex);
    return TheDesk().changes;
}

bool SaveScreen(const std::string& hostPath) {
    std::unique_ptr<Pixmap> pixels;
    {
        Lock lock(TheDesk().mutex);
        Window* screen = TheDesk().screen;
        pixels = std::make_unique<Pixmap>(screen->cx, screen->cy, TheDesk().scale);
        Compose(Box{0, 0, pixels->width, pixels->height}, pixels->data.get(), pixels->width);
    }
    return WritePng(hostPath, *pixels);
}

void SetHostUtf8(const std::string& utf8) {
    OpenScreen();
    ForgetHostPicture();
    if (shown && PutHostText(utf8)) return;
    Lock lock(TheDesk().mutex);
    textInMemory = utf8;
}

std::string HostUtf8() {
    OpenScreen();
    std::string utf8;
    if (shown && GetHostText(&utf8)) return utf8;
    Lock lock(TheDesk().mutex);
    return textInMemory;
}

std::string HostText() { return FromUtf8Loosely(HostUtf8()); }

void SetHostPicture(std::shared_ptr<const Pixmap> picture) {
    std::string text;
    // On Wayland, SDL tells the host only later about the text of SetHostUtf8. If the picture were offered
    // before that, the text would replace it. So this function first reads the text, which waits until SDL
    // has told the host.
    if (shown && GetHostText(&text)) OfferHostPicture(std::move(picture));
}

void ClipboardViewerChanged() {
    if (shown && TheDesk().clipboardViewer) FollowHostClipboard();
}

} // namespace platform

using namespace platform;

bool WinSetPointerPos(int32_t x, int32_t y) {
    if (const uint32_t owner = ScreenOwner())
        return Ask(owner, Packet(kPointerPlacePacket, x, y)).has_value();
    int32_t height = 0;
    {
        Lock lock(TheDesk().mutex);
        height = TheDesk().screen->cy;
    }
    PointerMoved(x, height - 1 - y);
    if (shown) MoveHostPointer(x, height - 1 - y);
    return true;
}

bool WinAlarm(Alarm kind) {
    OpenScreen();
    if (const uint32_t owner = ScreenOwner()) return SendPacket(owner, Packet(kAlarmPacket, kind));
    constexpr int frequencies[] = {660, 880, 440};
    if (shown) Sound(frequencies[kind]);
    return true;
}
