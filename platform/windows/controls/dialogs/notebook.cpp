/*
 * Shows one of several page windows below a row of tabs, driven by window messages. Handle changes
 * the page list, then LayOut computes the tab positions, shows the current page's window, hides
 * the others and redraws. Painting and mouse clicks rely on the stored positions, so a change to
 * the pages, a tab text or the current index must be followed by LayOut. Clicks, keys and
 * BKM_TURNTOPAGE go through Turn, the only place that sends BKN_PAGESELECTED.
 */
#include "platform/windows/controls/dialogs/notebook.h"

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/procedures.h"

#include <algorithm>
#include <vector>

namespace platform {

namespace {

class Notebook : public Control {
public:
    using Control::Control;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

private:
    struct Page {
        MRESULT id;
        std::string tab;
        HWND window = 0;
        RECTL place = {}; // position of the tab
    };
    // The result points into `pages_`, so it is valid only until a page is inserted or erased.
    Page* Find(MPARAM id) {
        auto found =
            std::find_if(pages_.begin(), pages_.end(), [&](const Page& page) { return page.id == id; });
        return found == pages_.end() ? nullptr : &*found;
    }
    int32_t TabHeight() const { return TextSize(window).height + 2 * kGrid + 4; }
    void LayOut();
    void Turn(size_t to);
    bool Key(MPARAM mp1, MPARAM mp2);
    void Paint();

    std::vector<Page> pages_;
    // Index into `pages_`, not an id. It stays 0 while there are no pages.
    size_t current_ = 0;
    // Starts at 1 because 0 is the answer for failure, and only grows, so the id of a deleted page
    // is not reused.
    MRESULT nextId_ = 1;
};

// Arranges the pages and the tabs, which become narrower if they do not fit side by side.
void Notebook::LayOut() {
    RECTL rect = Rect();
    TextSize size(window);
    int32_t wanted = 0, height = TabHeight();
    // This pass keeps the desired width of each tab in `xRight`. The next pass replaces it with
    // the real position.
    for (Page& page : pages_) {
        page.place.xLeft = 0;
        page.place.xRight = size.Width(WithoutMnemonic(page.tab)) + 2 * (kTextMargin + kGrid);
        wanted += page.place.xRight;
    }
    int32_t x = 0;
    for (Page& page : pages_) {
        int32_t width = page.place.xRight;
        // Tabs of 100, 200 and 100 in a notebook 300 wide become 75, 150 and 75. Rounding down
        // keeps their sum within the notebook, and the 64-bit product cannot overflow.
        if (wanted > rect.xRight) width = int32_t(int64_t(width) * rect.xRight / wanted);
        page.place = {x, rect.yTop - height, x + width, rect.yTop};
        x += width;
    }
    for (size_t i = 0; i < pages_.size(); i++) {
        // A page has no window until BKM_SETPAGEWINDOW, and the program may have destroyed it
        // since.
        if (!WinIsWindow(pages_[i].window)) continue;
        WinSetWindowPos(pages_[i].window, 0, 1, 1, std::max(0, rect.xRight - 2),
                        std::max(0, rect.yTop - height - 2),
                        SWP_MOVE | SWP_SIZE | (i == current_ ? SWP_SHOW : SWP_HIDE));
    }
    Redraw();
}

// Does nothing for the current page, so the owner is notified only of real changes, and only after
// the new page is laid out.
void Notebook::Turn(size_t to) {
    if (to >= pages_.size() || to == current_) return;
    current_ = to;
    LayOut();
    Notify(BKN_PAGESELECTED, pages_[current_].id);
}

bool Notebook::Key(MPARAM mp1, MPARAM mp2) {
    uint16_t flags = LowWord(mp1), key = HighWord(mp2);
    if (flags & KC_KEYUP || pages_.empty()) return false;
    // Both directions wrap around: with 3 pages and page 0 current, `before` is (0 + 3 - 1) % 3 =
    // 2. Adding `count` first keeps the unsigned value from going below zero.
    size_t count = pages_.size(), next = (current_ + 1) % count, before = (current_ + count - 1) % count;
    if (flags & KC_VIRTUALKEY) {
        // Keys with Ctrl also work while a control on a page has the focus.
        bool ctrl = flags & KC_CTRL;
        if (ctrl && (key == VK_PAGEDOWN || key == VK_TAB)) return Turn(next), true;
        if (ctrl && (key == VK_PAGEUP || key == VK_BACKTAB)) return Turn(before), true;
        // The keys below belong to the controls on the page unless the notebook itself has the
        // focus.
        if (!Focused()) return false;
        if (key == VK_RIGHT || key == VK_LEFT) return Turn(key == VK_RIGHT ? next : before), true;
        if (key == VK_HOME || key == VK_END) return Turn(key == VK_HOME ? 0 : count - 1), true;
        return false;
    }
    if (!(flags & KC_ALT)) return false;
    // If several tabs share a mnemonic, the first one wins.
    for (size_t i = 0; i < count; i++)
        if (char32_t letter = LetterOf(mp2); letter && letter == MnemonicOf(pages_[i].tab))
            return Turn(i), true;
    return false;
}

void Notebook::Paint() {
    Painter on(window);
    int32_t ground = GroundOf(window);
    on.Fill(on.rect, ground);
    RECTL body = on.rect;
    // Must match the height that LayOut reserves for the tabs.
    body.yTop -= TabHeight();
    on.Line({0, body.yTop - 1, on.rect.xRight, body.yTop}, SYSCLR_LINE);
    for (size_t i = 0; i < pages_.size(); i++) {
        const Page& page = pages_[i];
        bool current = i == current_;
        RECTL text = page.place;
        WinInflateRect(&text, -kTextMargin, 0);
        on.Text(text, page.tab, current ? SYSCLR_WINDOWTEXT : SYSCLR_FAINTTEXT,
                DT_CENTER | DT_VCENTER | DT_MNEMONIC);
        if (current)
            on.Fill({page.place.xLeft + kGrid, body.yTop - 1, page.place.xRight - kGrid, body.yTop + 2},
                    SYSCLR_FOCUS);
        if (current && Focused()) {
            RECTL ring = {page.place.xLeft + kGrid, body.yTop + 5, page.place.xRight - kGrid,
                          page.place.yTop - 3};
            on.Focus(ring);
        }
    }
}

MRESULT Notebook::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_PAINT: return Paint(), 0;
    case WM_SIZE:
    case WM_PRESPARAMCHANGED: return LayOut(), 0;
    case WM_SETFOCUS: Redraw(); return 0;
    case WM_CHAR:
        if (Key(mp1, mp2)) return 1;
        break;
    case WM_MOUSEMOVE: WinSetPointer(WinQuerySysPointer(SPTR_ARROW)); return 1;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK: {
        POINTL at = PointOf(mp1);
        for (size_t i = 0; i < pages_.size(); i++)
            if (WinPtInRect(&pages_[i].place, &at)) {
                WinSetFocus(window);
                Turn(i);
                return 1;
            }
        return 1;
    }
    case BKM_INSERTPAGE: {
        size_t at = mp1 == BKA_FIRST ? 0 : pages_.size();
        pages_.insert(pages_.begin() + ptrdiff_t(at), Page{nextId_, AddressOf<const char>(mp2)});
        current_ = 0;
        LayOut();
        return nextId_++;
    }
    case BKM_DELETEPAGE: {
        Page* page = Find(mp1);
        if (!page) return 0;
        // Read before the erase, which invalidates `page`.
        HWND old = page->window;
        size_t at = size_t(page - pages_.data());
        pages_.erase(pages_.begin() + ptrdiff_t(at));
        // Keeps the same page visible if an earlier one goes: with page 2 current, deleting page 0
        // gives 1. If the last page was current, its predecessor follows. Without pages, the index
        // stays 0.
        if (current_ > at || current_ == pages_.size()) current_ -= current_ > 0;
        // Destroyed only after the list is consistent again, since this may send messages that
        // come back here.
        if (old) WinDestroyWindow(old);
        LayOut();
        return 1;
    }
    case BKM_SETPAGEWINDOW: {
        Page* page = Find(mp1);
        if (!page) return 0;
        page->window = HWND(mp2);
        // Comes before LayOut, whose positions are relative to the notebook.
        WinSetParent(page->window, window);
        LayOut();
        return 1;
    }
    case BKM_QUERYPAGEWINDOW: return Find(mp1) ? MRESULT(Find(mp1)->window) : 0;
    case BKM_SETTABTEXT:
        if (!Find(mp1)) return 0;
        Find(mp1)->tab = AddressOf<const char>(mp2);
        LayOut();
        return 1;
    case BKM_TURNTOPAGE:
        if (!Find(mp1)) return 0;
        Turn(size_t(Find(mp1) - pages_.data()));
        return 1;
    case BKM_QUERYPAGEID: {
        size_t at = mp1 < 0 ? current_ : size_t(mp1);
        return at < pages_.size() ? pages_[at].id : 0;
    }
    case BKM_QUERYPAGECOUNT: return MRESULT(pages_.size());
    }
    return Default(message, mp1, mp2);
}

} // namespace

MRESULT NotebookProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<Notebook>(window, message, mp1, mp2);
}

} // namespace platform
