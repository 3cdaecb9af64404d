#include "platform/windows/controls/lists/container.h"

#include "platform/windows/controls/lists/row_view.h"
#include "platform/windows/controls/procedures.h"
#include "platform/windows/window_internals.h"

#include <algorithm>

namespace platform {

namespace {

// The least width of a column, and how close to its edge the user must click to move the edge.
constexpr int32_t kNarrowest = 24, kGrip = 4;

class Container : public RowView {
public:
    using RowView::RowView;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

private:
    struct Column {
        std::string title;
        uint32_t align;
        int32_t width;
    };
    using Record = std::vector<std::string>;

    int32_t HeaderHeight() const override { return HeightOfRow() * (title_.empty() ? 1 : 2) + kGrid; }
    int32_t ContentWidth() const override {
        int32_t width = 0;
        for (const Column& column : columns_) width += column.width;
        return width;
    }
    // Returns the width of a column. Until the user moves an edge, the first column also fills the room that
    // the other columns leave free.
    int32_t WidthOf(size_t column) const {
        const RECTL area = RowsArea();
        const int32_t left = fills_ && column == 0 ? area.xRight - area.xLeft - ContentWidth() : 0;
        return columns_[column].width + std::max(left, 0);
    }
    void DrawHeader(Painter& on, const RECTL& place) override;
    void DrawRow(Painter& on, int32_t row, const RECTL& place, int32_t ink) override {
        RECTL cell = place;
        for (size_t i = 0; i < columns_.size(); i++) {
            cell.xRight = cell.xLeft + WidthOf(i);
            RECTL room = cell;
            WinInflateRect(&room, -kTextMargin + 2, 0);
            on.Text(room, records_[size_t(row)][i], ink, columns_[i].align | DT_VCENTER);
            cell.xLeft = cell.xRight;
        }
    }
    std::string RowText(int32_t row) const override {
        return columns_.empty() ? "" : records_[size_t(row)][0];
    }
    void SelectionChanged() override { Notify(CN_SELECT); }
    void Entered() override { Notify(CN_ENTER); }

    void Widen(size_t column, const std::string& text) {
        int32_t width = TextSize(window).Width(text) + 2 * kTextMargin;
        columns_[column].width = std::max(columns_[column].width, std::min(width, 400));
    }
    int EdgeAt(POINTL at) const; // the column whose right edge is there; -1 if none

    std::vector<Column> columns_;
    std::vector<Record> records_;
    std::string title_;
    bool fills_ = true;
    int pulled_ = -1; // the column whose edge is being moved
};

void Container::DrawHeader(Painter& on, const RECTL& place) {
    int32_t row = HeightOfRow();
    RECTL line = place;
    on.Fill(line, SYSCLR_DIALOGBACKGROUND);
    if (!title_.empty()) {
        RECTL title = {line.xLeft + kTextMargin - 2, line.yTop - row, line.xRight - kTextMargin, line.yTop};
        on.Text(title, title_, SYSCLR_WINDOWTEXT);
        line.yTop -= row;
    }
    on.Line({line.xLeft, line.yBottom, line.xRight, line.yBottom + 1}, SYSCLR_LINE);
    int32_t x = line.xLeft - across_.Position();
    for (size_t i = 0; i < columns_.size(); i++) {
        RECTL cell = {x + kTextMargin - 2, line.yBottom, x + WidthOf(i) - kTextMargin + 2, line.yTop};
        x += WidthOf(i);
        on.Text(cell, columns_[i].title, SYSCLR_FAINTTEXT, columns_[i].align | DT_VCENTER);
        if (x < line.xRight) on.Line({x - 1, line.yBottom + 5, x, line.yTop - 4}, SYSCLR_FIELDBORDER);
    }
}

int Container::EdgeAt(POINTL at) const {
    RECTL area = RowsArea();
    if (at.y < area.yTop) return -1;
    int32_t x = area.xLeft - across_.Position();
    for (size_t i = 0; i < columns_.size(); i++) {
        x += WidthOf(i);
        if (std::abs(at.x - x) <= kGrip) return int(i);
    }
    return -1;
}

MRESULT Container::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case CM_SETCOLUMNS: {
        if (std::exchange(pulled_, -1) >= 0) WinSetCapture(0);
        records_.clear();
        RemoveAll();
        columns_.clear();
        auto* columns = AddressOf<const CONTAINERCOLUMN>(mp1);
        for (MPARAM i = 0; i < mp2; i++) {
            columns_.push_back({columns[i].title, columns[i].align, kNarrowest});
            Widen(size_t(i), columns[i].title);
        }
        LayOut();
        return 1;
    }
    case CM_SETTITLE:
        title_ = AddressOf<const char>(mp1);
        LayOut();
        Redraw();
        return 1;
    case CM_INSERTRECORD: {
        size_t at = mp1 < 0 ? records_.size() : std::min(size_t(mp1), records_.size());
        Record record;
        for (size_t i = 0; i < columns_.size(); i++) {
            const char* text = AddressOf<const char* const>(mp2)[i];
            record.emplace_back(text ? text : "");
            Widen(i, record.back());
        }
        records_.insert(records_.begin() + ptrdiff_t(at), std::move(record));
        InsertRow(int32_t(at));
        return MRESULT(at);
    }
    case CM_REMOVERECORD:
        if (mp1 < 0) {
            records_.clear();
            RemoveAll();
        } else if (size_t(mp1) < records_.size()) {
            records_.erase(records_.begin() + mp1);
            RemoveRow(int32_t(mp1));
        }
        return Count();
    case CM_QUERYRECORDCOUNT: return Count();
    case CM_QUERYRECORDTEXT: {
        size_t row = LowWord(mp1), column = HighWord(mp1);
        bool there = row < records_.size() && column < columns_.size();
        return CopyText(there ? records_[row][column] : "", AddressOf<char>(mp2), 256);
    }
    case LM_QUERYSELECTION: {
        int32_t row = NextSelected(std::max<int16_t>(int16_t(mp1), -1));
        return row < 0 ? LIT_NONE : row;
    }
    case LM_SELECTITEM: {
        int32_t row = mp2 && mp1 >= 0 && mp1 < Count() ? int32_t(mp1) : -1;
        SelectOnly(row);
        ShowRow(row);
        return 1;
    }
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        pulled_ = EdgeAt(PointOf(mp1));
        if (pulled_ < 0) break;
        columns_[0].width = WidthOf(0);
        fills_ = false;
        WinSetCapture(window);
        return 1;
    case WM_MOUSEMOVE:
        if (pulled_ >= 0) {
            int32_t start = RowsArea().xLeft - across_.Position();
            for (int i = 0; i < pulled_; i++) start += columns_[size_t(i)].width;
            columns_[size_t(pulled_)].width = std::clamp(PointOf(mp1).x - start, kNarrowest, 2000);
            LayOut();
            Redraw();
        } else if (EdgeAt(PointOf(mp1)) < 0)
            break;
        WinSetPointer(WinQuerySysPointer(SPTR_SIZEWE));
        return 1;
    case WM_BUTTON1UP:
        if (std::exchange(pulled_, -1) < 0) break;
        WinSetCapture(0);
        return 1;
    }
    return RowView::Handle(message, mp1, mp2);
}

} // namespace

MRESULT ContainerProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<Container>(window, message, mp1, mp2);
}

} // namespace platform
