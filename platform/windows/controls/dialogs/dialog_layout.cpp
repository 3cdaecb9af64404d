/*
 * Turns the outline of a dialog into windows and arranges them in the room that the dialog offers.
 * Build creates the controls and a tree of parts that mirrors the outline. Measure goes through
 * this tree from the leaves up and stores the least size of each part; Place goes from the root
 * down and shares out the room that is left over. Place relies on the stored sizes but does not
 * change them, so after Build and Measure it can be repeated alone for another room. Inside the
 * tree, y counts downwards from the top edge; it is converted to the upward coordinates of windows
 * only when a window is positioned.
 */
#include "platform/windows/controls/dialogs/dialog_layout.h"

#include "platform/windows/controls/button.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/fields/edit.h"
#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/controls/lists/combo_box.h"
#include "platform/windows/controls/scroll_bar.h"
#include "platform/windows/controls/static.h"

#include <algorithm>

namespace platform {

namespace {

// kBeforeButtons is part of the measured height of a row of buttons. Place subtracts it again,
// which leaves it as empty space above them.
constexpr int32_t kGap = 2 * kGrid, kMargin = 4 * kGrid, kIndent = 3 * kGrid, kBeforeButtons = 3 * kGrid;

// Describes what a word for a control in the layout creates, and how the control is measured and
// stretched if the layout gives no options.
struct ControlKind {
    std::string_view name;
    const char* type;
    uint32_t style;
    // The default width in quarters of an average character, and the default height in lines. If one of them
    // is 0, SizeOf determines it.
    int32_t width, lines;
    // Whether the control takes up spare room. In the layout, "stretch" turns on growX only, and
    // "fixed" turns off both.
    bool growX, growY;
};
// The entry "text" must remain: Make shows an unknown word as a text, and would call itself
// without end if "text" were unknown, too.
constexpr ControlKind kControls[] = {
    {"text", WC_STATIC, SS_TEXT, 0, 0, false, false},
    {"icon", WC_STATIC, SS_ICON, 0, 0, false, false},
    {"bitmap", WC_STATIC, SS_BITMAP, 0, 0, false, false},
    {"line", WC_STATIC, SS_LINE, 0, 0, true, false},
    {"button", WC_BUTTON, BS_PUSHBUTTON | WS_TABSTOP, 0, 0, false, false},
    {"userbutton", WC_BUTTON, BS_USERBUTTON | WS_TABSTOP, 0, 0, false, false},
    {"check", WC_BUTTON, BS_AUTOCHECKBOX | WS_TABSTOP, 0, 0, false, false},
    {"check3", WC_BUTTON, BS_AUTO3STATE | WS_TABSTOP, 0, 0, false, false},
    {"radio", WC_BUTTON, BS_AUTORADIOBUTTON | WS_TABSTOP, 0, 0, false, false},
    {"entry", WC_ENTRYFIELD, ES_MARGIN | ES_AUTOSCROLL | WS_TABSTOP, 100, 1, true, false},
    {"edit", WC_MLE, MLS_BORDER | MLS_WORDWRAP | MLS_VSCROLL | WS_TABSTOP, 140, 4, true, true},
    {"list", WC_LISTBOX, WS_TABSTOP, 100, 5, true, true},
    {"combo", WC_COMBOBOX, CBS_DROPDOWN | WS_TABSTOP, 80, 1, true, false},
    {"choice", WC_COMBOBOX, CBS_DROPDOWNLIST | WS_TABSTOP, 80, 1, true, false},
    {"spin", WC_SPINBUTTON, WS_TABSTOP, 50, 1, false, false},
    {"hscroll", WC_SCROLLBAR, SBS_HORZ, 100, 0, true, false},
    {"vscroll", WC_SCROLLBAR, SBS_VERT, 0, 5, false, true},
    {"container", WC_CONTAINER, WS_TABSTOP, 200, 8, true, true},
    {"notebook", WC_NOTEBOOK, WS_TABSTOP, 220, 10, true, true},
    {"colors", WC_VALUESET, WS_TABSTOP, 0, 0, true, false},
};
// Returns null for an arrangement or an unknown word. MakeControl and SizeOf use the result
// without a check, so they may be called only for nodes that have an entry in the table.
const ControlKind* KindOf(std::string_view name) {
    for (const ControlKind& kind : kControls)
        if (kind.name == name) return &kind;
    return nullptr;
}

// Words in the layout that set a style of a control.
constexpr struct {
    // A word can occur several times, once for each class. For example, "right" sets ES_RIGHT for
    // an entry field but DT_RIGHT for a text. A word that does not suit the class of the control
    // has no effect.
    std::string_view word;
    const char* type; // null for controls of all classes
    uint32_t style;
} kStyles[] = {
    {"default", WC_BUTTON, BS_DEFAULT},
    {"help", WC_BUTTON, BS_HELP},
    {"nofocus", WC_BUTTON, BS_NOPOINTERFOCUS},
    {"readonly", WC_ENTRYFIELD, ES_READONLY},
    {"password", WC_ENTRYFIELD, ES_UNREADABLE},
    {"right", WC_ENTRYFIELD, ES_RIGHT},
    {"center", WC_ENTRYFIELD, ES_CENTER},
    {"readonly", WC_MLE, MLS_READONLY},
    {"multiple", WC_LISTBOX, LS_MULTIPLESEL},
    {"extended", WC_LISTBOX, LS_EXTENDEDSEL},
    {"wrap", WC_STATIC, DT_WORDBREAK},
    {"right", WC_STATIC, DT_RIGHT},
    {"center", WC_STATIC, DT_CENTER},
    {"disabled", nullptr, WS_DISABLED},
    {"first", nullptr, WS_GROUP},
};

} // namespace

// --- Making --------------------------------------------------------------------------------

HWND DialogLayout::MakeControl(const OutlineNode& node) {
    const ControlKind* kind = KindOf(node.Kind());
    // A hidden control is measured and placed like the others, so its room stays reserved and
    // nothing moves when it is shown.
    uint32_t style = kind->style | (node.Has("hidden") ? 0 : uint32_t(WS_VISIBLE));
    for (const auto& entry : kStyles)
        if (node.Has(entry.word) && (!entry.type || std::string_view(entry.type) == kind->type))
            style |= entry.style;
    // The flag is used up by the next control of any kind. Make sets it at the start and the end
    // of a group, so if two radio buttons in a group are followed by a check box outside, the
    // first radio button and the check box get WS_GROUP.
    if (std::exchange(first_, false)) style |= WS_GROUP;
    // The Tab key moves through the controls from front to back, so each new one is placed behind the others.
    HWND window = WinCreateWindow(dialog_, kind->type, node.text.c_str(), style, 0, 0, 0, 0, dialog_,
                                  HWND_BOTTOM, uint32_t(node.Number(1, 0xFFFF)));
    if (int limit = node.After("limit", 0)) {
        bool many = kind->type == std::string_view(WC_MLE);
        WinSendMsg(window, many ? uint32_t(MLM_SETTEXTLIMIT) : uint32_t(EM_SETTEXTLIMIT), limit, 0);
    } else if (kind->type == std::string_view(WC_ENTRYFIELD)) {
        // Replaces the default limit of the class, which is too short for many names and paths.
        WinSendMsg(window, EM_SETTEXTLIMIT, 255, 0);
    }
    if (node.Has("checked")) WinSendMsg(window, BM_SETCHECK, 1, 0);
    return window;
}

// Creates the windows of a node and its descendants in the order of the outline, which thus also
// determines the order of the Tab key. Whether a part grows is decided here, too, because it
// depends on the children.
DialogLayout::Part DialogLayout::Make(const OutlineNode& node) {
    Part part;
    part.node = node;
    // The children live on as parts. The copy of the node keeps the words and the text, which are
    // needed again for measuring and placing.
    part.node.children.clear();
    const std::string& kind = node.Kind();
    if (KindOf(kind)) {
        part.kind = Kind::Control;
        part.window = MakeControl(node);
        part.growX = KindOf(kind)->growX;
        part.growY = KindOf(kind)->growY;
        if (node.Has("stretch")) part.growX = true;
        // This comes after "stretch", so "fixed" wins if a control has both.
        if (node.Has("fixed")) part.growX = part.growY = false;
        return part;
    }
    constexpr std::string_view arranging[] = {"column", "row", "grid", "group", "buttons", "space"};
    if (std::find(std::begin(arranging), std::end(arranging), kind) == std::end(arranging)) {
        OutlineNode unknown; // shown to the author of the layout
        unknown.words = {"text"}, unknown.text = "?" + kind;
        return Make(unknown);
    }
    // A group becomes a column, too. What distinguishes it later is its window, the frame with the
    // title.
    part.kind = kind == "row"       ? Kind::Row
                : kind == "grid"    ? Kind::Grid
                : kind == "buttons" ? Kind::Buttons
                : kind == "space"   ? Kind::Space
                                    : Kind::Column;
    // A grid without a number has 2 columns. The lower limit of 1 matters because Columns divides
    // by this number.
    part.columns = std::clamp(node.Number(1, 2), 1, 32);
    if (kind == "group") {
        part.window = WinCreateWindow(dialog_, WC_STATIC, node.text.c_str(), WS_VISIBLE | SS_GROUPBOX, 0, 0,
                                      0, 0, dialog_, HWND_BOTTOM, uint32_t(node.Number(1, 0xFFFF)));
        part.indent = kIndent;
        part.growX = true;
        first_ = true;
    }
    for (const OutlineNode& child : node.children) {
        part.parts.push_back(Make(child));
        // A part grows if one of its children does. Otherwise a list deep inside the tree would
        // never receive the spare room of the dialog.
        part.growX |= part.parts.back().growX;
        part.growY |= part.parts.back().growY;
    }
    if (kind == "group" || kind == "buttons") first_ = true;
    // These two replace what the children asked for: they fill the width but keep their height. A
    // "stretch" in the next line still overrides this.
    if (part.kind == Kind::Space || part.kind == Kind::Buttons) part.growX = true, part.growY = false;
    if (node.Has("stretch")) part.growX = part.growY = true;
    return part;
}

// The items at the top level are stacked in a column that is not written in the layout.
void DialogLayout::Build(HWND dialog, const std::vector<OutlineNode>& nodes) {
    dialog_ = dialog;
    OutlineNode root;
    root.words = {"column"};
    root.children = nodes;
    root_ = Make(root);
}

// --- Measuring -----------------------------------------------------------------------------

POINTL DialogLayout::SizeOf(const Part& part, const TextSize& size) const {
    // Computes the least size of a control. The text is read from the window and measured in the
    // font of the dialog, without the "~" of a mnemonic.
    const ControlKind& kind = *KindOf(part.node.Kind());
    int32_t text = size.Width(WithoutMnemonic(TextOf(part.window))), field = FieldHeight(size);
    // With an average character of 6 pixels, "width 40" gives 40 * 6 / 4 = 60 pixels.
    int32_t width = part.node.After("width", kind.width) * size.average / 4;
    int32_t lines = part.node.After("lines", kind.lines);
    // The 4 is also used in Place when a list is rounded to whole rows, so a list of 5 lines that
    // is not stretched keeps exactly 5 rows. A height of 0 is filled in below.
    int32_t height = lines > 1 ? lines * RowHeight(size) + 4 : lines == 1 ? field : 0;
    std::string_view type = kind.type;
    if (type == WC_CONTAINER) height += kGrid; // for the column titles
    if (type == WC_STATIC && (kind.style & SS_KIND) == SS_TEXT) {
        if (!part.node.Has("wrap") || text == 0) {
            width = std::max(width, text + 1), height = size.height;
        } else {
            // The height of a wrapped text depends on its width, so there must be one even if the
            // layout gives none.
            width = std::max(width, 40);
            HPS ps = WinGetPS(part.window);
            RECTL room = {0, 0, width, 10000};
            std::string all = TextOf(part.window);
            // DT_QUERYEXTENT draws nothing, but reduces the rectangle to the room that the wrapped
            // text needs. The 10000 is only a height that the text is not expected to reach.
            WinDrawText(ps, int32_t(all.size()), all.c_str(), &room, 0, 0, DT_WORDBREAK | DT_QUERYEXTENT);
            WinReleasePS(ps);
            height = std::max(size.height, room.yTop - room.yBottom);
        }
    } else if (type == WC_STATIC) {
        bool line = (kind.style & SS_KIND) == SS_LINE;
        int32_t icon = line ? 2 * kGrid + 1 : WinQuerySysValue(SV_CXICON);
        width = std::max(width, line ? 0 : icon), height = icon;
    } else if (type == WC_BUTTON && (kind.style & BS_KIND) == BS_PUSHBUTTON) {
        width = std::max({width, kMinimumButton, text + 6 * kGrid}), height = field + 2;
    } else if (type == WC_BUTTON) {
        bool own = (kind.style & BS_KIND) == BS_USERBUTTON;
        width = std::max(width, text + kMarkSize + 4 * kGrid),
        height = own ? field : std::max(size.height, kMarkSize) + kGrid;
    } else if (type == WC_SCROLLBAR) {
        int32_t bar = WinQuerySysValue(SV_CXVSCROLL);
        // Only the thickness is set here. The length comes from the table or the options.
        kind.style& SBS_VERT ? width = bar : height = bar;
    } else if (type == WC_VALUESET) {
        width = 12 * 24, height = 4 * 24;
    } else if (type == WC_NOTEBOOK) {
        height += size.height + 3 * kGrid;
    }
    // This comes last, so that "height" can enlarge a control of any kind but never make it
    // smaller.
    height = std::max(height, part.node.After("height", 0) * size.height / 8);
    return {width, height};
}

// The parts fill the grid row by row: with 2 columns, parts 0, 2 and 4 are in the first one. Each
// column is as wide as its widest part, and grows if one of its parts does. The sizes of the parts
// must have been measured.
std::vector<int32_t> DialogLayout::Columns(const Part& part, std::vector<bool>* grow) {
    std::vector<int32_t> widths(size_t(part.columns));
    grow->assign(widths.size(), false);
    for (size_t i = 0; i < part.parts.size(); i++) {
        size_t column = i % widths.size();
        widths[column] = std::max(widths[column], part.parts[i].size.x);
        if (part.parts[i].growX) (*grow)[column] = true;
    }
    return widths;
}

// Columns side by side, including groups, are set further apart than single controls. Measure and
// Place must both use this gap, or the parts would not fit the measured size.
int32_t DialogLayout::GapOf(const Part& part) {
    auto isColumn = [](const Part& child) { return child.kind == Kind::Column || child.kind == Kind::Grid; };
    const bool hasColumns =
        part.kind == Kind::Row && std::any_of(part.parts.begin(), part.parts.end(), isColumn);
    return hasColumns ? 2 * kGap : kGap;
}

// The children come first, because the size of a part is computed from theirs.
void DialogLayout::Measure(Part& part, const TextSize& size) {
    for (Part& child : part.parts) Measure(child, size);
    int32_t gaps = GapOf(part) * std::max(0, int32_t(part.parts.size()) - 1);
    part.size = {0, 0};
    switch (part.kind) {
    case Kind::Control: part.size = SizeOf(part, size); return;
    case Kind::Space: part.size = {0, part.node.After("height", 0) * size.height / 8}; return;
    case Kind::Row:
        for (const Part& child : part.parts)
            part.size.x += child.size.x, part.size.y = std::max(part.size.y, child.size.y);
        part.size.x += gaps;
        break;
    case Kind::Buttons: // all buttons become as wide as the widest one
        for (const Part& child : part.parts)
            part.size.x = std::max(part.size.x, child.size.x),
            part.size.y = std::max(part.size.y, child.size.y);
        // The new width is stored in the children, where Place finds it. Buttons of 60 and 80
        // pixels both become 80 wide, and the row needs 160 plus the gap. A space keeps its width
        // of 0.
        for (Part& child : part.parts)
            if (child.kind == Kind::Control) child.size.x = part.size.x;
        part.size.x = 0;
        for (const Part& child : part.parts) part.size.x += child.size.x;
        part.size.x += gaps, part.size.y += kBeforeButtons;
        break;
    case Kind::Grid: {
        std::vector<bool> grow;
        std::vector<int32_t> widths = Columns(part, &grow);
        for (int32_t width : widths) part.size.x += width;
        part.size.x += kGap * (part.columns - 1);
        for (size_t i = 0; i < part.parts.size(); i += widths.size()) {
            int32_t height = 0;
            for (size_t j = i; j < std::min(part.parts.size(), i + widths.size()); j++)
                height = std::max(height, part.parts[j].size.y);
            part.size.y += height + (i ? kGap : 0);
        }
        break;
    }
    case Kind::Column:
        for (const Part& child : part.parts)
            part.size.x = std::max(part.size.x, child.size.x), part.size.y += child.size.y;
        part.size.y += gaps;
        break;
    }
    // A "width" on an arrangement is a least width for the whole, including the indentation.
    part.size.x = std::max(part.size.x + part.indent, part.node.After("width", 0) * size.average / 4);
    // Includes the gap under the title, which Place subtracts to get the height of the title
    // itself.
    part.titleHeight = part.window ? size.height + kGap : 0;
    part.size.y += part.titleHeight + (part.window ? kGrid : 0);
    // A long title can be wider than everything in the group.
    if (part.window)
        part.size.x = std::max(part.size.x, size.Width(WithoutMnemonic(part.node.text)) + 6 * kGrid);
}

POINTL DialogLayout::Measure() {
    Measure(root_, TextSize(dialog_));
    return {root_.size.x + 2 * kMargin, root_.size.y + 2 * kMargin};
}

// --- Placing -------------------------------------------------------------------------------

void DialogLayout::PlaceGrid(Part& part, int32_t x, int32_t y, int32_t cx, int32_t cy) {
    std::vector<bool> grow;
    std::vector<int32_t> widths = Columns(part, &grow);
    // The caller has already taken the indentation and the title off cx and cy, so they are taken
    // off the measured size as well.
    int32_t extra = cx - (part.size.x - part.indent),
            growing = int32_t(std::count(grow.begin(), grow.end(), true));
    // The division happens only for a growing column, so `growing` is at least 1 there. Of 31
    // spare pixels, two such columns get 15 each, and 1 is left over.
    for (size_t i = 0; i < widths.size() && extra > 0; i++)
        if (grow[i]) widths[i] += extra / growing;
    int32_t more = cy - (part.size.y - part.titleHeight);
    for (size_t i = 0; i < part.parts.size(); i += widths.size()) {
        size_t end = std::min(part.parts.size(), i + widths.size());
        int32_t height = 0, left = x;
        bool tall = false;
        for (size_t j = i; j < end; j++)
            height = std::max(height, part.parts[j].size.y), tall |= part.parts[j].growY;
        // The first row with a part that grows in height takes all the spare height. The exchange
        // leaves 0 for the rows after it.
        if (tall && more > 0) height += std::exchange(more, 0);
        for (size_t j = i; j < end; j++) {
            Place(part.parts[j], left, y, widths[j - i], height);
            left += widths[j - i] + kGap;
        }
        y += height + kGap;
    }
}

void DialogLayout::Place(Part& part, int32_t x, int32_t y, int32_t cx, int32_t cy) {
    if (part.kind == Kind::Control) {
        // If a tall control, such as a list, is in the same row, the other controls are level with its first
        // line.
        int32_t width = part.growX ? cx : std::min(part.size.x, cx), height = part.growY ? cy : part.size.y;
        TextSize size(dialog_);
        int32_t field = FieldHeight(size), row = RowHeight(size);
        // A list shows a whole number of rows.
        bool titled = part.node.Kind() == "container";
        if (part.growY && (titled || part.node.Kind() == "list")) {
            int32_t around = 4 + (titled ? row + kGrid : 0);
            // With rows of 16 pixels, a list with room for 110 gets (110 - 4) / 16 = 6 rows and is
            // 100 high. At least one row is kept, even if there is less room.
            height = std::max(1, (height - around) / row) * row + around;
        }
        // A text 14 high beside a list 100 high is moved down by (20 - 14) / 2 = 3 if a field is
        // 20 high. In a low row, the control is centered in the whole height.
        int32_t down = cy > 2 * field ? std::max(0, (std::min(cy, field) - height) / 2) : (cy - height) / 2;
        // These texts are aligned or wrapped within their own window, so it must span the whole
        // room.
        if (part.node.Kind() == "text" &&
            (part.node.Has("right") || part.node.Has("center") || part.node.Has("wrap")))
            width = cx;
        // A window is positioned by its lower edge. With top_ = 200, y = 10, down = 3 and height =
        // 14, that edge is at 173.
        WinSetWindowPos(part.window, 0, x, top_ - y - down - height, width, height, SWP_MOVE | SWP_SIZE);
        return;
    }
    if (part.window) {
        int32_t title = part.titleHeight - kGap;
        WinSetWindowPos(part.window, 0, x, top_ - y - title, cx, title, SWP_MOVE | SWP_SIZE);
        y += part.titleHeight, cy -= part.titleHeight;
    }
    x += part.indent, cx -= part.indent;
    if (part.kind == Kind::Grid) return PlaceGrid(part, x, y, cx, cy);

    bool across = part.kind != Kind::Column;
    int32_t gap = GapOf(part);
    int32_t gaps = gap * std::max(0, int32_t(part.parts.size()) - 1), used = gaps, growing = 0;
    for (const Part& child : part.parts) {
        used += across ? child.size.x : child.size.y;
        growing += across ? child.growX : child.growY;
    }
    // If the room is too small, nothing shrinks along this direction: the parts keep their sizes
    // and extend beyond the room.
    int32_t extra = std::max(0, (across ? cx : cy) - used);
    if (part.kind == Kind::Buttons) {
        bool spaced = std::any_of(part.parts.begin(), part.parts.end(),
                                  [](const Part& p) { return p.kind == Kind::Space; });
        // Without a space, the whole row moves to the right. With one, the space takes the spare
        // width, so the buttons before it stay at the left.
        if (!spaced) x += extra;
        growing = spaced ? 1 : 0;
        // Moves the buttons to the bottom of their room and removes the distance above them from
        // the height, so that they are not centered in it.
        y += cy - (part.size.y - kBeforeButtons), cy = part.size.y - kBeforeButtons;
    }
    for (Part& child : part.parts) {
        bool grows = part.kind == Kind::Buttons ? child.kind == Kind::Space
                     : across                   ? child.growX
                                                : child.growY;
        // The test of `growing` prevents a division by zero. What the division leaves over stays
        // empty at the end.
        int32_t more = grows && growing ? extra / growing : 0;
        int32_t width = across ? child.size.x + more : cx, height = across ? cy : child.size.y + more;
        Place(child, x, y, width, height);
        across ? x += width + gap : y += height + gap;
    }
}

// Needs the sizes from Measure. The margins are the same as those added there, so a room of
// exactly the measured size leaves nothing to share out.
void DialogLayout::Place(const RECTL& room) {
    top_ = room.yTop;
    Place(root_, room.xLeft + kMargin, kMargin, room.xRight - room.xLeft - 2 * kMargin,
          room.yTop - room.yBottom - 2 * kMargin);
}

} // namespace platform
