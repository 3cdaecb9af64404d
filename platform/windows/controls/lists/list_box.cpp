/*
 * Implements a list box whose texts and program-defined numbers are kept in `items_`, while the
 * base class RowView keeps the selection, scrolls, paints and reads the keyboard. Handle serves
 * the LM_ messages and leaves the others to RowView, which calls back to draw a row, to get its
 * text and to report events; these go to the owner as LN_ notifications. `items_` and the rows
 * that RowView counts must have the same length, so a change to one is followed at once by the
 * same change to the other. A list with LS_DROPPED takes a separate path for the pointer.
 */
#include "platform/windows/controls/lists/list_box.h"

#include "platform/control/text/code_page.h"
#include "platform/windows/controls/lists/row_view.h"
#include "platform/windows/controls/procedures.h"
#include "platform/windows/window_internals.h"

#include <algorithm>

namespace platform {

namespace {

class ListBox : public RowView {
public:
    using RowView::RowView;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

private:
    struct Item {
        std::string text;
        MPARAM handle = 0;
    };

    void DrawRow(Painter& on, int32_t row, const RECTL& place, int32_t ink) override {
        RECTL room = place;
        // With a border, RowsArea() is already 2 units inside the control, so the text begins
        // kTextMargin from its edge.
        WinInflateRect(&room, -kTextMargin + 2, 0);
        on.Text(room, items_[size_t(row)].text, ink);
    }
    std::string RowText(int32_t row) const override { return items_[size_t(row)].text; }
    void SelectionChanged() override { Notify(LN_SELECT); }
    void Entered() override { Notify(LN_ENTER); }
    void FocusChanged(bool got) override { Notify(got ? LN_SETFOCUS : LN_KILLFOCUS); }

    MRESULT Insert(int16_t where, const char* text);
    MRESULT Search(uint16_t flags, int16_t after, std::string text) const;
    MRESULT Dropped(uint32_t message, MPARAM mp1, MPARAM mp2);
    Item* At(MPARAM row) { return row >= 0 && size_t(row) < items_.size() ? &items_[size_t(row)] : nullptr; }

    std::vector<Item> items_;
};

// Returns the row where the text lands. A row beyond the end is cut to the end, and LIT_END leaves
// `at` as it is, so both append.
MRESULT ListBox::Insert(int16_t where, const char* text) {
    size_t at = items_.size();
    if (where >= 0) at = std::min(at, size_t(where));
    // The binary search needs rows that are already sorted without regard to case. Equal texts go
    // after the existing ones. With "apple", "Pear" and "Plum", the first key greater than BANANA
    // is PEAR, so "Banana" becomes row 1.
    if (where == LIT_SORTASCENDING) {
        std::string key = Upper(text);
        at = size_t(
            std::upper_bound(items_.begin(), items_.end(), key,
                             [](const std::string& k, const Item& item) { return k < Upper(item.text); }) -
            items_.begin());
    }
    // The item must exist before InsertRow counts the row, because painting reads `items_` for
    // counted rows.
    items_.insert(items_.begin() + ptrdiff_t(at), Item{text});
    InsertRow(int32_t(at));
    return MRESULT(at);
}

MRESULT ListBox::Search(uint16_t flags, int16_t after, std::string text) const {
    if (!(flags & LSS_CASESENSITIVE)) text = Upper(text);
    // LIT_FIRST is -1, so the search begins at row 0; with 2 it begins at row 3. It ends at the
    // last row and does not wrap.
    for (size_t row = size_t(std::max(after + 1, 0)); row < items_.size(); row++) {
        std::string item = flags & LSS_CASESENSITIVE ? items_[row].text : Upper(items_[row].text);
        // If both flags are set, LSS_PREFIX wins.
        bool found = flags & LSS_PREFIX      ? item.starts_with(text)
                     : flags & LSS_SUBSTRING ? item.find(text) != item.npos
                                             : item == text;
        if (found) return MRESULT(row);
    }
    return LIT_NONE;
}

// Handles the pointer while this is the open list of a combination box. The list then also gets clicks
// outside of it.
MRESULT ListBox::Dropped(uint32_t message, MPARAM mp1, MPARAM mp2) {
    POINTL at = PointOf(mp1);
    HWND under = WinWindowFromPoint(window, &at, true);
    if (under && under != window) { // the scroll bar
        WinMapWindowPoints(window, under, &at, 1);
        return WinSendMsg(under, message, Words(at.x, at.y), mp2);
    }
    int32_t row = RowAt(at);
    if (message == WM_MOUSEMOVE) {
        WinSetPointer(WinQuerySysPointer(SPTR_ARROW));
        // SelectOnly does not notify, so the owner hears nothing while the selection follows the
        // pointer.
        if (row >= 0 && row != cursor_) SelectOnly(row);
    } else if (message == WM_BUTTON1UP) {
        if (row >= 0) Notify(LN_ENTER);
    } else if (!under) {
        // Outside the list, movement and the release of button 1 do nothing. Other button
        // messages, such as a press, end up here.
        Notify(LN_KILLFOCUS);
    }
    return 1;
}

MRESULT ListBox::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    // This must come before the switch: RowView would treat a press as the start of a drag and
    // capture the pointer.
    if (follows_ && message >= WM_MOUSEMOVE && message <= WM_BUTTON3DBLCLK) return Dropped(message, mp1, mp2);
    switch (message) {
    case WM_CREATE: {
        uint32_t style = Style();
        // LS_EXTENDEDSEL wins if both styles are set.
        choice_ = style & LS_EXTENDEDSEL   ? Choice::Extended
                  : style & LS_MULTIPLESEL ? Choice::Toggle
                                           : Choice::One;
        follows_ = style & LS_DROPPED;
        border_ = !(style & LS_NOBORDER);
        return 0;
    }
    case LM_QUERYITEMCOUNT: return Count();
    case LM_INSERTITEM: return Insert(int16_t(mp1), AddressOf<const char>(mp2));
    case LM_DELETEITEM:
        if (!At(mp1)) return Count();
        items_.erase(items_.begin() + mp1);
        RemoveRow(int32_t(mp1));
        return Count();
    case LM_DELETEALL:
        items_.clear();
        RemoveAll();
        return 1;
    case LM_SETTOPINDEX:
        Moved(0, down_.GoTo(int32_t(std::clamp<MPARAM>(mp1, 0, Count())) * HeightOfRow()));
        return 1;
    case LM_QUERYTOPINDEX: return Count() ? down_.Goal() / HeightOfRow() : LIT_NONE;
    case LM_SETITEMHEIGHT:
        rowHeight_ = int32_t(std::clamp<MPARAM>(mp1, 0, INT16_MAX));
        LayOut();
        Redraw();
        return 1;
    case LM_SELECTITEM: {
        int16_t row = int16_t(mp1);
        bool changed = false;
        if (row == LIT_NONE) {
            changed = NextSelected(-1) >= 0;
            SelectOnly(-1);
        } else if (!At(row)) {
            return 0;
        } else if (choice_ != Choice::One || !mp2) {
            changed = SetSelected(row, mp2 != 0);
        } else {
            // Must be compared before SelectOnly changes the answer. Selecting the row that is
            // already selected does not notify the owner.
            changed = NextSelected(-1) != row;
            SelectOnly(row);
            ShowRow(row);
        }
        if (changed) SelectionChanged();
        return 1;
    }
    case LM_QUERYSELECTION: {
        int32_t row = NextSelected(std::max<int16_t>(int16_t(mp1), -1));
        return row < 0 ? LIT_NONE : row;
    }
    case LM_SETITEMTEXT:
        if (!At(mp1)) return 0;
        At(mp1)->text = AddressOf<const char>(mp2);
        RedrawRow(int32_t(mp1));
        return 1;
    case LM_QUERYITEMTEXTLENGTH: return At(mp1) ? MRESULT(At(mp1)->text.size()) : 0;
    case LM_QUERYITEMTEXT: {
        // Row 65539 is 1 * 65536 + 3: the upper 32 bits hold 1 and the low word holds 3, which
        // gives 1 << 16 | 3. The bits between them are the size of the buffer.
        Item* item = At(mp1 >> 32 << 16 | LowWord(mp1));
        return CopyText(item ? item->text : "", AddressOf<char>(mp2), HighWord(mp1));
    }
    case LM_SETITEMHANDLE:
        if (!At(mp1)) return 0;
        At(mp1)->handle = mp2;
        return 1;
    case LM_QUERYITEMHANDLE: return At(mp1) ? At(mp1)->handle : 0;
    case LM_SEARCHSTRING: return Search(LowWord(mp1), int16_t(HighWord(mp1)), AddressOf<const char>(mp2));
    }
    return RowView::Handle(message, mp1, mp2);
}

} // namespace

MRESULT ListBoxProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<ListBox>(window, message, mp1, mp2);
}

} // namespace platform
