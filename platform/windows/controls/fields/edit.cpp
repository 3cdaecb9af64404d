/*
 * Answers the MLM_ messages of a text field with several lines by turning them into calls on what
 * Edit inherits from TextView: the text, the table of lines, the scroll position and the edit
 * commands. What Handle does not answer goes on to TextView::Handle. In the other direction,
 * overridden hooks report changes, focus and scrolling as MLN_ codes through Notify. Exporting
 * takes two steps, because MLM_SETIMPORTEXPORT must name the buffer before MLM_EXPORT can copy
 * anything.
 */
#include "platform/windows/controls/fields/edit.h"

#include "platform/windows/controls/fields/text_view.h"
#include "platform/windows/controls/procedures.h"

#include <algorithm>
#include <cstring>

namespace platform {

namespace {

class Edit : public TextView {
public:
    using TextView::TextView;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

private:
    // Read from the window style at each call, so MLM_SETREADONLY just has to change the style
    // bit.
    bool ReadOnly() const override { return Style() & MLS_READONLY; }
    bool HasBorder() const override { return Style() & MLS_BORDER; }
    void TextChanged() override { Notify(MLN_CHANGE); }
    void FocusChanged(bool got) override { Notify(got ? MLN_SETFOCUS : MLN_KILLFOCUS); }
    uint32_t PasteMessage() const override { return MLM_PASTE; }
    void Scrolled() override { Notify(MLN_VSCROLL); }

    // A negative position stands for `otherwise`, which depends on the message: the cursor, the
    // end of the text or its start. A position behind the end is cut before Snap sees it: 50
    // becomes 10 in a text of 10 bytes.
    size_t At(MPARAM position, size_t otherwise) const {
        return position < 0 ? otherwise : text_.Snap(std::min(size_t(position), text_.Size()));
    }
    MRESULT Export(int32_t* position, int32_t* count);
    void SetFont(const FATTRS& font);

    char* buffer_ = nullptr; // the program's buffer for MLM_EXPORT
    size_t bufferSize_ = 0;
    FATTRS font_ = {};
};

// Copies the next part, without a terminating zero. With 10 bytes of text, a buffer of 4, position
// 0 and count 10, three calls return 4, 4 and 2, and leave position and count at 4 and 6, 8 and 2,
// 10 and 0.
MRESULT Edit::Export(int32_t* position, int32_t* count) {
    size_t from = size_t(std::clamp<int64_t>(*position, 0, int64_t(text_.Size())));
    size_t bytes = std::min({size_t(std::max(*count, 0)), text_.Size() - from, bufferSize_});
    if (buffer_) std::memcpy(buffer_, text_.Text().data() + from, bytes);
    *position += int32_t(bytes), *count -= int32_t(bytes);
    return MRESULT(bytes);
}

// A height of 16 gives 16 * 216 / 384 = 9 points, and a height of 0 or less gives 10. The length
// of the face name is bounded because the name can fill its array without a terminating zero.
void Edit::SetFont(const FATTRS& font) {
    font_ = font;
    // The name of a font begins with its size in points.
    int32_t points = font.lMaxBaselineExt > 0 ? std::max(1, font.lMaxBaselineExt * 72 * 3 / (96 * 4)) : 10;
    std::string name = std::to_string(points) + "." +
                       std::string(font.szFacename, strnlen(font.szFacename, sizeof font.szFacename));
    if (font.fsSelection & FATTR_SEL_BOLD) name += ".Bold";
    if (font.fsSelection & FATTR_SEL_ITALIC) name += ".Italic";
    WinSetPresParam(window, PP_FONTNAMESIZE, name.c_str(), int(name.size()) + 1);
}

MRESULT Edit::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_CREATE: {
        uint32_t style = Style();
        many_ = true;
        wrap_ = style & MLS_WORDWRAP;
        bars_ = style & MLS_VSCROLL;
        text_.Set(CreationText(window));
        return 0;
    }
    case WM_QUERYDLGCODE: return DLGC_ENTRYFIELD;
    case MLM_SETTEXTLIMIT: text_.limit = mp1 > 0 ? size_t(mp1) : SIZE_MAX; return 1;
    case MLM_QUERYTEXTLIMIT: return text_.limit == SIZE_MAX ? -1 : MRESULT(text_.limit);
    case MLM_QUERYLINECOUNT: return MRESULT(lines_.size());
    case MLM_CHARFROMLINE: {
        size_t line = mp1 < 0 ? LineOf(text_.Cursor()) : size_t(mp1);
        // A line behind the last one gives the end of the text.
        return line < lines_.size() ? MRESULT(lines_[line].start) : MRESULT(text_.Size());
    }
    case MLM_LINEFROMCHAR: return MRESULT(LineOf(At(mp1, text_.Cursor())));
    case MLM_QUERYLINELENGTH: {
        size_t at = At(mp1, text_.Cursor()), end = lines_[LineOf(at)].end;
        // If the position lies behind `end`, the unsigned difference would wrap around without the
        // minimum; so the answer is 0.
        return MRESULT(end - std::min(at, end));
    }
    case MLM_QUERYTEXTLENGTH: return MRESULT(text_.Size());
    case MLM_FORMAT: return 1;
    case MLM_SETIMPORTEXPORT:
        // The address is kept, not the contents, so the buffer must stay valid until the last
        // MLM_EXPORT.
        buffer_ = AddressOf<char>(mp1), bufferSize_ = size_t(std::max<MPARAM>(mp2, 0));
        return 1;
    case MLM_EXPORT: return Export(AddressOf<int32_t>(mp1), AddressOf<int32_t>(mp2));
    case MLM_INSERT: {
        const char* text = AddressOf<const char>(mp1);
        Replace(text, mp2 != 0);
        return MRESULT(std::strlen(text));
    }
    case MLM_SETSEL: Select(At(mp1, text_.Size()), At(mp2, text_.Size())); return 1;
    case MLM_QUERYSEL: {
        const MRESULT answers[] = {Words(int32_t(text_.From()), int32_t(text_.To())), MRESULT(text_.From()),
                                   MRESULT(text_.To()), MRESULT(text_.Anchor()), MRESULT(text_.Cursor())};
        return mp1 >= MLFQS_BOTH && mp1 <= MLFQS_CURSOR ? answers[mp1] : 0;
    }
    case MLM_QUERYUNDO: return text_.CanUndo();
    case MLM_UNDO: return Do(EditCommand::Undo);
    case MLM_QUERYFONT: {
        TextSize size(window);
        // The height is measured now, while the other values are those of the last MLM_SETFONT, or
        // zero before it.
        font_.lMaxBaselineExt = size.height;
        *AddressOf<FATTRS>(mp1) = font_;
        return 1;
    }
    case MLM_SETFONT: SetFont(*AddressOf<const FATTRS>(mp1)); return 1;
    case MLM_SETBACKCOLOR: background_ = int32_t(mp1), Redraw(); return 1;
    case MLM_QUERYFIRSTCHAR: {
        size_t line = size_t(down_.Goal() / LineHeight());
        return MRESULT(lines_[std::min(line, lines_.size() - 1)].start);
    }
    case MLM_SETFIRSTCHAR: ScrollTo(0, int32_t(LineOf(At(mp1, 0))) * LineHeight()); return 1;
    case MLM_CUT: return Do(EditCommand::Cut);
    case MLM_COPY: return Do(EditCommand::Copy);
    case MLM_PASTE: return Do(EditCommand::Paste);
    case MLM_CLEAR: return Do(EditCommand::Delete);
    case MLM_QUERYREADONLY: return ReadOnly();
    case MLM_SETREADONLY: return SetStyle(MLS_READONLY, mp1), 1;
    }
    return TextView::Handle(message, mp1, mp2);
}

} // namespace

MRESULT EditProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<Edit>(window, message, mp1, mp2);
}

} // namespace platform
