#include "plugins/forms/fillin/controls.h"

#include "platform/windows/controls/clipboard.h"
#include "platform/windows/controls/fields/edit.h"
#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "plugins/forms/appearance/metrics.h"
#include "plugins/forms/base/entries.h"
#include "plugins/forms/model/fonts.h"
#include "plugins/forms/widgets/on_screen.h"
#include "shell/machine_port.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"
#include "viewer/page/page_view_server.h"
#include "viewer/view/window.h"

#include <charconv>
#include <cstring>

namespace forms {
namespace {

// --- Fonts -----------------------------------------------------------------------------------

double FontFactor() {
    constexpr int32_t kSmallScreen = 600;
    double factor = WinQuerySysValue(SV_CYSCREEN) > kSmallScreen ? 0.6 : 0.75;
    if (const char* text = std::getenv("VELX_FONTADJUST"))
        std::from_chars(text, text + std::strlen(text), factor);
    return factor;
}

// Returns the name of the platform's font for a PDF font, with its style, as PP_FONTNAMESIZE needs it.
std::string FaceOf(RTAtom font) {
    constexpr std::pair<std::string_view, const char*> kFamilies[] = {
        {"Helvetica", "Arial"},   {"Times", "Tms Rmn"},        {"Courier", "Courier"},
        {"Symbol", "Symbol Set"}, {"ZapfDingbats", "Courier"},
    };
    const std::string_view name = RTAtomGetString(FormsIsStandardFont(font) ? font : names::Times_Roman);
    std::string face;
    for (const auto& [family, platformFace] : kFamilies) {
        if (name.starts_with(family)) face = platformFace;
    }
    if (name.find("Bold") != name.npos) face += ".Bold";
    if (name.ends_with("Italic") || name.ends_with("Oblique")) face += ".Italic";
    return face;
}

// --- The filter --------------------------------------------------------------------------------

struct Filtered {
    PFNWP previous;
    EditFilter filter;
};
std::unordered_map<HWND, Filtered> filtered;

// Whether a key is a shortcut for editing text. These keys must not go to the viewer's menus, which cannot
// edit the control's text.
bool IsEditingShortcut(const QMSG& key) {
    const uint16_t flags = LowWord(key.mp1), code = HighWord(key.mp2), letter = LowWord(key.mp2) | ' ';
    if (flags & KC_ALT) return false;
    if (flags & KC_VIRTUALKEY) return code == VK_INSERT || code == VK_DELETE;
    return (flags & KC_CTRL) && letter < 0x80 && std::strchr("acvxyz", letter);
}

bool LetsPass(const EditFilter& filter, uint32_t message, MPARAM mp1, MPARAM mp2) {
    const uint16_t flags = LowWord(mp1);
    switch (message) {
    case WM_SETFOCUS:
        if (filter.focus) filter.focus(mp2 != 0);
        return true;
    case WM_CHAR:
        return (flags & KC_KEYUP) || !filter.key ||
               filter.key(flags & KC_VIRTUALKEY ? HighWord(mp2) : LowWord(mp2), flags);
    default: return !filter.paste || filter.paste(platform::ClipboardText());
    }
}

MRESULT FilterProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    const auto place = filtered.find(window);
    if (place == filtered.end()) return WinDefWindowProc(window, message, mp1, mp2);
    const PFNWP previous = place->second.previous;
    switch (message) {
    case WM_DESTROY:
        WinSubclassWindow(window, previous);
        filtered.erase(place);
        break;
    case WM_TRANSLATEACCEL:
        if (IsEditingShortcut(*AddressOf<const QMSG>(mp1))) return false;
        break;
    case WM_SETFOCUS:
    case WM_CHAR:
    case EM_PASTE:
    case MLM_PASTE: {
        bool passes = false;
        RTIgnoreErrors([&] { passes = LetsPass(EditFilter(place->second.filter), message, mp1, mp2); });
        if (!passes || !WinIsWindow(window)) return true;
    }
    }
    return previous(window, message, mp1, mp2);
}

} // namespace

HWND NewControl(UIPageView* pageView, const char* className, uint32_t style, HWND owner) {
    constexpr int32_t kOutOfSight = -1000, kFirstSize = 100;
    const RTWord port = UIPageViewGetMachinePort(pageView);
    if (!port) Raise(kErrorNotAvailable);
    const HWND parent = reinterpret_cast<const UILMachinePort*>(port)->window;
    UIPageViewFreeMachinePort(pageView, port);
    const HWND control = WinCreateWindow(parent, className, "", style, kOutOfSight, kOutOfSight, kFirstSize,
                                         kFirstSize, owner, HWND_TOP, 0);
    if (!control) Raise(kErrorNotAvailable);
    return control;
}

void DestroyControl(HWND control, UIDoc* doc) {
    if (UIWindow* window = doc && WinQueryFocus() == control ? UIDocGetUIWindow(doc) : nullptr)
        UIWindowBecomeKey(window);
    WinDestroyWindow(control);
}

UIRect InWindow(UIPageView* pageView, UIRect rect) {
    UIRect aperture;
    UIPageViewGetAperture(pageView, &aperture);
    FormsRectOffset(rect, -aperture.left, -aperture.top);
    return rect;
}

void PlaceControl(HWND control, const UIRect& frame) {
    RECTL parent;
    if (!WinQueryWindowRect(WinQueryWindow(control, QW_PARENT), &parent)) return;
    WinSetWindowPos(control, 0, frame.left, parent.yTop - frame.bottom, std::max(frame.right - frame.left, 1),
                    std::max(frame.bottom - frame.top, 1), SWP_MOVE | SWP_SIZE);
}

int32_t FormsAdjustFontSize(int32_t size) {
    static const double factor = FontFactor();
    const double points = size * factor + 0.5;
    return points >= 1 ? int32_t(std::min<double>(points, INT16_MAX)) : 1;
}

Fixed ShownFontSize(const FormsWidgetProps& properties, bool oneLine) {
    if (properties.fontSize > 0) return properties.fontSize;
    if (!oneLine) return IntToFixed(12);
    const FixedRect& rect = properties.designRect;
    const Fixed height = properties.rotation % 180 ? Width(rect) : Height(rect);
    return FormsAutoFontSize({0, height, 0, 0}, properties.font, properties.border.Inset());
}

void SetControlFont(HWND control, RTAtom font, int32_t pixels) {
    const std::string name = std::to_string(FormsAdjustFontSize(pixels)) + "." + FaceOf(font);
    WinSetPresParam(control, PP_FONTNAMESIZE, name.c_str(), int(name.size()) + 1);
}

void SetControlColors(HWND control, const FormsWidgetProps& properties) {
    const uint32_t text = properties.textColor.Present() ? ColorToRgb(properties.textColor) : 0;
    const uint32_t background = ColorToRgb(properties.colors.background);
    WinSetPresParam(control, PP_FOREGROUNDCOLOR, &text, sizeof text);
    WinSetPresParam(control, PP_BACKGROUNDCOLOR, &background, sizeof background);
}

bool FormsEditFilterNew(HWND control, EditFilter filter) {
    const auto [place, isNew] = filtered.try_emplace(control, Filtered{nullptr, std::move(filter)});
    if (isNew) place->second.previous = WinSubclassWindow(control, FilterProc);
    return isNew;
}

int16_t ModifiersOfKey(uint16_t key, uint16_t flags) {
    const bool shift = (flags & KC_SHIFT) || ((flags & KC_VIRTUALKEY) && key == VK_BACKTAB);
    return int16_t(UISysGetModifiers() | (shift ? kModifierShift : 0));
}

} // namespace forms
