// The window of a palette. A click or Enter on a cell gives its look to the desktop. A folder that is dropped
// on a cell gets it, too.
#include "platform/desktop/pmwp/classes/dragging.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/classes/palettes.h"
#include "platform/desktop/pmwp/views/drawing.h"
#include "platform/desktop/pmwp/views/view.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/paint.h"

#include <algorithm>

namespace platform::desktop {

namespace {

// Shows the cells of a palette as a grid above a line of hint text, and applies the setup of a
// cell to a folder. Refresh copies the cells and measures out of the palette, and painting, hit
// tests and the wanted size work from these copies. Mouse, keyboard and drags choose a cell
// through MoveTo, which keeps the one shared choice. GiveLookTo then applies that choice to the
// desktop or to the dragged folder. The frame is sized after the view has been attached to it.
constexpr int32_t kHintHeight = 28, kMaxColumns = 16;

class PaletteView : public View {
public:
    PaletteView(HWND window, WPPalette* palette) : View(window, palette, OPEN_CONTENTS), palette_(palette) {}

    // The rows are rounded up, so 9 cells in 4 columns need (9 + 3) / 4 = 3 rows. With the usual
    // measures that is 8 + 4 * 112 = 456 across and 8 + 3 * 56 + 28 = 204 down.
    POINTL WantedSize() const {
        const int32_t rows = (int32_t(cells_.size()) + columns_ - 1) / columns_;
        return FrameSizeFor(window_, {gap_.x + columns_ * (cell_.x + gap_.x),
                                      gap_.y + rows * (cell_.y + gap_.y) + kHintHeight});
    }

private:
    void Refresh() override {
        // A stored 0 means the usual value, and a number that is too large is cut to `most`. A
        // column count of 0 thus becomes 4 and 300 becomes 16. The result is at least 1, so
        // divisions by `columns_` stay valid.
        const auto measure = [&](const Field& field, int32_t usual, uint32_t most) {
            const uint32_t own = std::min(GetNumber(palette_->Record(), field), most);
            return own ? int32_t(own) : usual;
        };
        // `current_` is kept although the new list may be shorter. GiveLookTo therefore checks it
        // again before use.
        cells_ = palette_->Cells();
        columns_ = measure(kPaletteColumns, 4, kMaxColumns);
        cell_ = {measure(kPaletteCellWidth, 104, 256), measure(kPaletteCellHeight, 48, 256)};
        gap_ = {measure(kPaletteGapAcross, 8, 64), measure(kPaletteGapDown, 8, 64)};
        WinSetWindowText(frame_, OneLine(palette_->wpQueryTitle()).c_str());
        Redraw();
    }

    // Rows count from the top, but y grows upwards. In a window 204 high with the usual measures,
    // cell 5 is in column 1 of row 1, so its left is 8 + 112 = 120 and its top is 204 - 8 - 56 =
    // 140.
    RECTL RectOf(int32_t index) const {
        const int32_t left = gap_.x + index % columns_ * (cell_.x + gap_.x),
                      top = Size().y - gap_.y - index / columns_ * (cell_.y + gap_.y);
        return {left, top - cell_.y, left + cell_.x, top};
    }

    // Draws the name of a font, such as "9.Helv.Bold", in that font.
    void DrawSample(HPS ps, const std::string& font, const RECTL& rect) {
        // In "9.Helv.Bold" the dots are at 1 and 6, which leaves "Helv" as the face name. Without
        // a second dot, the name runs to the end of the text.
        const size_t dot = font.find('.'), end = font.find('.', dot + 1);
        FATTRS attributes = {};
        // The last byte stays 0 from the initialization, so a long name is cut but still
        // terminated.
        font.substr(dot + 1, end - dot - 1).copy(attributes.szFacename, sizeof attributes.szFacename - 1);
        if (font.find(".Bold") != font.npos) attributes.fsSelection |= FATTR_SEL_BOLD;
        if (font.find(".Italic") != font.npos) attributes.fsSelection |= FATTR_SEL_ITALIC;
        // atoi stops at the first dot. A size of 9 gives 12 pixels, and sizes outside 4 to 48 are
        // moved to the nearer limit.
        const int32_t pixels = std::clamp(atoi(font.c_str()), 4, 48) * 4 / 3;
        GpiCreateLogFont(ps, "Sample ", 1, &attributes);
        GpiSetCharSet(ps, 1);
        GpiSetCharBox(ps, pixels, pixels);
        DrawLine(ps, font, rect, TextColorOn(kWhite), DT_CENTER);
        // The font must be deselected first, because a set that is in use cannot be deleted.
        GpiSetCharSet(ps, 0);
        GpiDeleteSetId(ps, 1);
    }

    TextId Hint() const {
        return palette_->somIsA("WPFontPalette")     ? kTextFontHint
               : palette_->somIsA("WPSchemePalette") ? kTextSchemeHint
                                                     : kTextColorHint;
    }

    void Paint(HPS ps, const RECTL& stale) override {
        WinFillRect(ps, &stale, WinQuerySysColor(SYSCLR_DIALOGBACKGROUND));
        DrawLine(ps, Text(Hint()), {0, 4, Size().x, kHintHeight}, WinQuerySysColor(SYSCLR_FAINTTEXT),
                 DT_CENTER);
        for (int32_t index = 0; const WPPalette::Cell& cell : cells_) {
            RECTL rect = RectOf(index), rim = rect;
            // `index` already belongs to the next cell after this line, so the rectangle has to be
            // computed before it.
            const bool isCurrent = index++ == current_;
            const int32_t thick = isCurrent ? 3 : 1;
            // The rim grows outwards by its own thickness, so a thicker rim does not cover the
            // inside of the current cell.
            WinInflateRect(&rim, thick, thick);
            // A cell with a font gets a white ground, because DrawSample picks its text color for
            // white.
            WinDrawRoundBox(ps, &rim, kRadius + thick, cell.font.empty() ? cell.background & kWhite : kWhite,
                            WinQuerySysColor(isCurrent ? SYSCLR_FOCUS : SYSCLR_LINE), thick);
            if (!cell.font.empty()) DrawSample(ps, cell.font, rect);
            if (cell.text) DrawLine(ps, Text(kTextDesktop), rect, *cell.text & kWhite, DT_CENTER);
        }
    }

    // Returns whether `index` is a cell, even if it is the current one already. An invalid index
    // leaves the choice as it is. Redrawing only on a change avoids needless painting during a
    // drag.
    bool MoveTo(int32_t index) {
        if (index < 0 || size_t(index) >= cells_.size()) return false;
        if (std::exchange(current_, index) != index) Redraw();
        return true;
    }

    bool MoveTo(POINTL at) {
        for (int32_t index = 0; size_t(index) < cells_.size(); index++)
            if (Contains(RectOf(index), at)) return MoveTo(index);
        return false;
    }

    // MoveTo serves as a range check here, since `current_` can be -1 or lie behind the end after
    // a Refresh. A null folder is ignored without a message.
    void GiveLookTo(WPFolder* folder) {
        if (folder && MoveTo(current_) &&
            !ApplySetup(folder, SetupString(WPPalette::SetupOf(cells_[current_]))))
            Complain(frame_, kTextCannotChange, folder);
    }

    // Returns false if the key had no effect, such as Left on cell 0, and Handle then passes it
    // on. Right at the end of a row goes on to the next row.
    bool Key(uint16_t key) {
        switch (key) {
        case VK_LEFT: return MoveTo(current_ - 1);
        case VK_RIGHT: return MoveTo(current_ + 1);
        case VK_UP: return MoveTo(current_ - columns_);
        // Without the special case, Down would go from -1 to cell 3 in a palette with 4 columns.
        case VK_DOWN: return MoveTo(current_ < 0 ? 0 : current_ + columns_);
        case VK_NEWLINE:
        case VK_ENTER: return GiveLookTo(FolderNamed(kDesktopId)), true;
        default: return false;
        }
    }

    // Returns the folder that is being dragged over a cell, or null, and makes that cell the current one.
    WPFolder* Dragged(DRAGINFO* info) {
        // The drag structure belongs to another process and can be read only after access has been
        // granted, so this call comes first. The drop point is in screen coordinates.
        const bool isOverCell =
            DrgAccessDraginfo(info) && MoveTo(PointOnScreenToOwn({info->xDrop, info->yDrop}));
        return isOverCell ? AsFolder(ObjectOfDragItem(DrgQueryDragitemPtr(info, 0))) : nullptr;
    }

    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        switch (message) {
        case WM_BUTTON1DOWN:
            if (MoveTo(PointOf(mp1))) GiveLookTo(FolderNamed(kDesktopId));
            break;
        case WM_CHAR:
            // Accepts only virtual keys that are being pressed, without Alt.
            if ((LowWord(mp1) & (KC_VIRTUALKEY | KC_KEYUP | KC_ALT)) == KC_VIRTUALKEY && Key(HighWord(mp2)))
                return true;
            break;
        case DM_DRAGOVER:
            // DOR_NODROP refuses just this position, so the question is asked again as the pointer
            // moves to other cells.
            return Dragged(AddressOf<DRAGINFO>(mp1)) ? Words(DOR_DROP, DO_LINK) : Words(DOR_NODROP, 0);
        case DM_DROP:
            GiveLookTo(Dragged(AddressOf<DRAGINFO>(mp1)));
            // The target of a drop has to free the drag data. The string handles go first because
            // they are found through the structure, and both go after GiveLookTo has used it.
            DrgDeleteDraginfoStrHandles(AddressOf<DRAGINFO>(mp1));
            return DrgFreeDraginfo(AddressOf<DRAGINFO>(mp1)), 0;
        }
        return View::Handle(message, mp1, mp2);
    }

    WPPalette* const palette_;
    std::vector<WPPalette::Cell> cells_;
    // One column keeps the divisions valid before the first Refresh, and -1 means that no cell has
    // been chosen yet.
    int32_t columns_ = 1, current_ = -1;
    POINTL cell_ = {}, gap_ = {};
};

} // namespace

} // namespace platform::desktop

HWND WPPalette::wpOpen(uint32_t view) {
    using namespace platform::desktop;
    // Other views, a shell without windows and a freed palette are left to the parent class.
    if (view != OPEN_CONTENTS || !ShellHasWindows() || IsFreed()) return WPAbstract::wpOpen(view);
    const HWND client = MakeViewFrame(this, FCF_BORDER | FCF_TITLEBAR | FCF_SYSMENU | FCF_TASKLIST);
    if (!client) return 0;
    const auto palette = std::make_shared<PaletteView>(client, this);
    View::Attach(palette);
    ShowViewFrame(client, NextViewCorner(palette->WantedSize()), palette->WantedSize());
    // MakeViewFrame gives the client window, but the caller gets the frame around it.
    return WinQueryWindow(client, QW_PARENT);
}
