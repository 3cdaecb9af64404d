// Creates menus from texts.
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/controls/outline.h"
#include "platform/windows/desk.h"

namespace platform {

namespace {

HWND Build(HWND owner, const std::vector<OutlineNode>& nodes) {
    HWND menu = WinCreateWindow(HWND_OBJECT, WC_MENU, "", WS_VISIBLE, 0, 0, 0, 0, owner, HWND_TOP, 0);
    for (const OutlineNode& node : nodes) {
        uint16_t style = node.Kind() == "separator" ? MIS_SEPARATOR : MIS_TEXT;
        if (node.Has("syscommand")) style |= MIS_SYSCOMMAND;
        if (node.Has("help")) style |= MIS_HELP;
        uint16_t attributes =
            uint16_t((node.Has("checked") ? MIA_CHECKED : 0) | (node.Has("disabled") ? MIA_DISABLED : 0));
        HWND submenu = node.Kind() == "submenu" ? Build(menu, node.children) : 0;
        uint32_t id = uint32_t(node.Number(1, 0));
        if (submenu) WinSetWindowULong(submenu, QWL_ID, id);
        AddMenuItem(menu, id, node.text.c_str(), style, attributes, submenu);
    }
    return menu;
}

} // namespace
} // namespace platform

using namespace platform;

HWND WinCreateMenu(HWND owner, const char* text) { return Build(owner, ParseOutline(text)); }

HWND WinLoadMenu(HWND owner, Module* module, int id) {
    Resource text = module ? FindResource(module, kMenuResource, id) : Resource();
    if (!text) return Fail(PMERR_INVALID_PARAMETER);
    return Build(owner, ParseOutline({static_cast<const char*>(text.data), text.size}));
}
