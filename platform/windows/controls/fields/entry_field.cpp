/*
 * Answers the EM_ messages of a text field with one line, on top of the text, selection and
 * scrolling that EntryField inherits from TextView. WM_CREATE takes alignment and masking from the
 * style once, whereas the read-only and border flags are read from it at each call. Changes of the
 * text come back through TextChanged, which sets a flag for EM_QUERYCHANGED and notifies with
 * EN_CHANGE.
 */
#include "platform/windows/controls/fields/entry_field.h"

#include "platform/windows/controls/fields/text_view.h"
#include "platform/windows/controls/procedures.h"

#include <algorithm>

namespace platform {

namespace {

class EntryField : public TextView {
public:
    explicit EntryField(HWND handle) : TextView(handle) { text_.limit = 32; }

    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        switch (message) {
        case WM_CREATE: {
            uint32_t style = Style();
            text_.secret = masked_ = style & ES_UNREADABLE;
            // If both bits are set, ES_CENTER wins.
            align_ = style & ES_CENTER ? Center : style & ES_RIGHT ? Right : Left;
            std::string text = CreationText(window);
            // Raised before the text is set, so that a longer initial text fits: 40 bytes make the
            // limit 40, but 5 bytes leave it at 32.
            text_.limit = std::max(text_.limit, text.size());
            text_.Set(text);
            return 0;
        }
        case WM_QUERYDLGCODE: return DLGC_ENTRYFIELD;
        // Asking also resets the flag, so a second query without a change in between returns
        // false.
        case EM_QUERYCHANGED: return std::exchange(changed_, false);
        case EM_QUERYSEL: return Words(int32_t(text_.From()), int32_t(text_.To()));
        case EM_SETSEL:
            Select(LowWord(mp1), HighWord(mp1), !masked_ && LowWord(mp1) == HighWord(mp1));
            return 1;
        // Zero or less permits no bytes here, unlike MLM_SETTEXTLIMIT, where it removes the limit.
        case EM_SETTEXTLIMIT: text_.limit = size_t(std::max<MPARAM>(mp1, 0)); return 1;
        case EM_CUT: return Do(EditCommand::Cut);
        case EM_COPY: return Do(EditCommand::Copy);
        case EM_CLEAR: return Do(EditCommand::Delete);
        case EM_PASTE: return Do(EditCommand::Paste);
        case EM_INSERT: return Replace(AddressOf<const char>(mp1), mp2 != 0), 1;
        case EM_QUERYFIRSTCHAR: return First();
        case EM_SETFIRSTCHAR: {
            TextSize size(window);
            ScrollTo(size.Width(text_.Text().substr(0, text_.Snap(size_t(std::max<MPARAM>(mp1, 0))))), 0);
            return 1;
        }
        case EM_QUERYREADONLY: return ReadOnly();
        case EM_SETREADONLY: return SetStyle(ES_READONLY, mp1), 1;
        }
        return TextView::Handle(message, mp1, mp2);
    }

private:
    bool ReadOnly() const override { return Style() & ES_READONLY; }
    bool HasBorder() const override { return Style() & ES_MARGIN; }
    void TextChanged() override {
        changed_ = true;
        Notify(EN_CHANGE);
    }
    void FocusChanged(bool got) override { Notify(got ? EN_SETFOCUS : EN_KILLFOCUS); }
    uint32_t PasteMessage() const override { return EM_PASTE; }

    // Adds up the widths of characters until they reach the scroll position. With characters 8
    // wide and a scroll position of 20, the sums are 8, 16 and 24, so the result is 3: a character
    // that is partly cut off on the left is skipped.
    MRESULT First() const {
        TextSize size(window);
        size_t at = 0;
        for (int32_t x = 0; at < text_.Size() && x < across_.Position(); at = text_.Next(at))
            x += size.Character(std::string_view(text_.Text()).substr(at));
        return MRESULT(at);
    }

    bool changed_ = false;
};

} // namespace

MRESULT EntryFieldProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    return ControlProc<EntryField>(window, message, mp1, mp2);
}

} // namespace platform
