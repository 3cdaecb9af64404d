// The status line is a window in front of the active frame, created when it is first needed.
#include "plugins/web/urlplug/status_line.h"

#include "docmodel/navigation/annotations.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/web_server.h"
#include "platform/windows/controls/dialogs/dialog_item.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/window.h"
#include "plugins/web/support/urls.h"
#include "plugins/web/support/windows.h"
#include "plugins/web/urlplug/settings.h"
#include "viewer/base/system.h"

#include <utility>

namespace urlplug {
namespace {

constexpr char kWindowClass[] = "StatusBar Class", kViewerClientClass[] = "UIL_UIWindow";
constexpr char kFont[] = "10.Courier";
constexpr int32_t kGray = 0xCCCCCC, kBlack = 0;
constexpr int32_t kIndent = 11; // in border widths
constexpr size_t kLongestText = 1024;

HWND line = 0;
std::optional<PDAnnot> shown;

void Paint(HWND window) {
    const HPS ps = WinBeginPaint(window);
    RECTL rect;
    WinQueryWindowRect(window, &rect);
    GpiCreateLogColorTable(ps, LCOL_RESET, LCOLF_RGB);
    WinFillRect(ps, &rect, kGray);
    WinInflateRect(&rect, -kIndent * WinQuerySysValue(SV_CYBORDER), 0);
    WinDrawText(ps, -1, platform::DialogItem(window).Text().c_str(), &rect, kBlack, kGray, DT_VCENTER);
    WinEndPaint(ps);
}

MRESULT LineProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message != WM_PAINT) return WinDefWindowProc(window, message, mp1, mp2);
    Paint(window);
    return 0;
}

HWND Line() {
    if (line) return line;
    WinRegisterClass(kWindowClass, LineProc, CS_SIZEREDRAW, 0);
    line = WinCreateWindow(HWND_DESKTOP, kWindowClass, "", WS_SAVEBITS, 0, 0, 0, 0, 0, HWND_TOP, 0);
    WinSetPresParam(line, PP_FONTNAMESIZE, kFont, sizeof kFont);
    return line;
}

// Returns the client window of the active frame. Returns 0 if this is not a window of the viewer, or if the
// pointer is not over it.
HWND ClientUnderPointer() {
    const HWND client = WinWindowFromID(WinQueryActiveWindow(), FID_CLIENT);
    char name[sizeof kViewerClientClass + 1] = "";
    POINTL pointer;
    RECTL rect;
    if (!client || !WinQueryClassName(client, name, sizeof name) ||
        !PlugSupStrEqual(name, kViewerClientClass))
        return 0;
    WinQueryPointerPos(&pointer);
    WinMapWindowPoints(HWND_DESKTOP, client, &pointer, 1);
    WinQueryWindowRect(client, &rect);
    return WinPtInRect(&rect, &pointer) ? client : 0;
}

void ShowOver(HWND client, const std::string& text) {
    RECTL rect;
    POINTL corner = {0, 0};
    WinQueryWindowRect(client, &rect);
    WinMapWindowPoints(client, HWND_DESKTOP, &corner, 1);
    const int32_t inset = WinQuerySysValue(SV_CXVSCROLL);
    WinSetWindowText(Line(), text.c_str());
    WinSetWindowPos(line, HWND_TOP, corner.x + inset, corner.y, std::max(rect.xRight - 2 * inset, 0),
                    WinQuerySysValue(SV_CYHSCROLL), SWP_MOVE | SWP_SIZE | SWP_ZORDER | SWP_SHOW);
    WinInvalidateRect(line, nullptr, false);
}

} // namespace

void ShowInStatusLine(LumObj annot, const std::string& text, bool show) {
    if (shown && !PDAnnotEqual(*shown, annot)) return;
    const bool wanted =
        settings.linkInfo == LinkInfo::Always ||
        (settings.linkInfo == LinkInfo::WithControlKey && (UISysGetModifiers() & kModifierOption));
    const HWND client = show && wanted ? ClientUnderPointer() : 0;
    if (!client) return HideStatusLine();
    // The address is escaped, so that a line break can't hide the rest of it. The system displays some texts,
    // called aliases, as the file names that they stand for. TextShownAs prevents this.
    const std::string visible =
        platform::TextShownAs(PlugSupEscapeURL(platform::ShownAddress(text).substr(0, kLongestText)));
    if (!shown || visible != platform::DialogItem(line).Text()) ShowOver(client, visible);
    shown = annot;
}

void HideStatusLine() {
    if (std::exchange(shown, std::nullopt)) WinShowWindow(line, false);
}

void DestroyStatusLine() {
    HideStatusLine();
    if (line) WinDestroyWindow(std::exchange(line, 0));
}

} // namespace urlplug
