/*
 * Measures and paints a single item of a menu, and creates its submenu on demand. Width and Paint
 * both rely on DisplayText and the same icon margin, so a change to the layout in one must be
 * matched in the other. Paint asks the owning menu which item is current to choose the colors.
 */
#include "desktop/traybar/menu/menu_item.h"

#include "desktop/traybar/base/library.h"
#include "desktop/traybar/base/look.h"
#include "desktop/traybar/menu/popup_menu.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/pointer.h"

#include <cstdio>

namespace traybar {

namespace {

constexpr int32_t kWidthWithoutText = 100, kTextMargin = 4, kIconMargin = 2, kArrowWidth = 6;

void PaintSeparator(HPS ps, const RECTL& rect) {
    const int32_t left = rect.xLeft + 3, right = rect.xRight - 3, middle = (rect.yBottom + rect.yTop) / 2;
    DrawLines(ps, kReliefGray, {{left, middle + 1}, {right, middle + 1}});
    DrawLines(ps, kReliefLight, {{left, middle}, {right, middle}});
}

void Engrave(HPS ps, const std::string& text, RECTL rect) {
    WinDrawText(ps, -1, text.c_str(), &rect, kReliefGray, kMenuColor, DT_VCENTER);
    // The y axis points up, so the light copy lies one pixel to the right of and below the gray
    // one.
    WinOffsetRect(&rect, 1, -1);
    WinDrawText(ps, -1, text.c_str(), &rect, kReliefLight, kMenuColor, DT_VCENTER);
}

void PaintArrow(HPS ps, const RECTL& rect, int32_t color) {
    const int32_t right = rect.xRight - 2, left = right - kArrowWidth;
    // In a row from y = 0 to 20, the base spans 7 to 13 and the tip is at 10. The row must be
    // higher than 14, or the triangle collapses.
    const int32_t bottom = rect.yBottom + 7, top = rect.yTop - 7;
    const POINTL corners[] = {{left, bottom}, {left, top}, {right, (bottom + top) / 2}};
    const POLYGON triangle = {3, corners};
    GpiSetColor(ps, color);
    GpiPolygons(ps, 1, &triangle, POLYGON_BOUNDARY);
}

} // namespace

MenuItem::MenuItem(uint8_t itemFlags, uintptr_t itemId, std::optional<std::string> itemText)
    : flags(itemFlags), id(itemId), text(std::move(itemText)) {}

// Defined here because deleting the owned submenu needs the complete type PopupMenu.
MenuItem::~MenuItem() = default;

std::unique_ptr<PopupMenu> MenuItem::CreateSubmenu() { return nullptr; }

bool MenuItem::IsCurrent() const { return menu && menu->Current() == this; }

PopupMenu* MenuItem::Submenu() {
    // The submenu is kept after the first call. A null result is not remembered, so CreateSubmenu
    // runs again next time.
    if (!submenu_) submenu_ = CreateSubmenu();
    return submenu_.get();
}

std::string MenuItem::DisplayText() const {
    if (text) return "  " + WithoutControls(*text) + " ";
    char nameless[32];
    std::snprintf(nameless, sizeof nameless, "  Item %zx", size_t(id));
    return nameless;
}

int32_t MenuItem::Width(HPS ps) const {
    if (!text) return IconSize() + kWidthWithoutText;
    // For example, a text 50 wide with an icon of 16 and a submenu needs 50 + 4 + 18 + 6 = 78.
    return WidthOfText(ps, DisplayText()) + kTextMargin + (IconSize() ? IconSize() + kIconMargin : 0) +
           (HasSubmenu() ? kArrowWidth : 0);
}

void MenuItem::Paint(HPS ps, const RECTL& rect) {
    if (IsSeparator()) return PaintSeparator(ps, rect);
    // Compares the whole value, so an item with a further flag besides kItemInactive is not
    // engraved.
    const bool isEngraved = flags == kItemInactive, selected = IsCurrent() && !isEngraved;
    const int32_t ground = selected ? kAccentColor : kMenuColor,
                  ink = selected ? kAccentTextColor : kTextColor;
    WinFillRect(ps, &rect, ground);

    RECTL label = rect;
    if (const int32_t size = IconSize()) {
        label.xLeft += size + kIconMargin;
        if (const HPOINTER icon = QueryIcon())
            WinStretchPointer(ps, rect.xLeft + kIconMargin / 2, rect.yBottom + (kHeight - size) / 2, size,
                              size, icon);
    }
    if (isEngraved) return Engrave(ps, DisplayText(), label);
    WinDrawText(ps, -1, DisplayText().c_str(), &label, ink, ground, DT_VCENTER);
    if (HasSubmenu()) PaintArrow(ps, rect, ink);
}

} // namespace traybar
