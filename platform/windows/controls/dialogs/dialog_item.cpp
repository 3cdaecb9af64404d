/*
 * Operates one control of a dialog by sending it the messages of its window class. The methods
 * pack their arguments into the two message parameters, and translate the raw answer of Send into
 * a string, a number or an optional. An object holds only the window handle, so copies refer to
 * the same control, whose texts, marks and selection stay in the control itself.
 */
#include "platform/windows/controls/dialogs/dialog_item.h"

#include "platform/control/files/shown_names.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/fields/edit.h"
#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/controls/fields/spin_button.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/controls/look.h"
#include "platform/windows/controls/static.h"
#include "platform/windows/queue.h"

#include <algorithm>
#include <cstdlib>

namespace platform {

namespace {

// The name starts out empty, so a control whose class cannot be found counts as a field with one
// line.
bool HasManyLines(HWND control) {
    char name[8] = "";
    WinQueryClassName(control, name, sizeof name);
    return std::string_view(name) == WC_MLE;
}

} // namespace

DialogItem::DialogItem(HWND dialog, uint32_t id) : DialogItem(WinWindowFromID(dialog, id)) {}

MRESULT DialogItem::Send(uint32_t message, MPARAM mp1, MPARAM mp2) const {
    return WinSendMsg(window_, message, mp1, mp2);
}

RECTL DialogItem::Rect() const {
    RECTL rect = {};
    WinQueryWindowRect(window_, &rect);
    return rect;
}

void DialogItem::Enable(bool enabled) const { WinEnableWindow(window_, enabled); }
void DialogItem::Show(bool shown) const { WinShowWindow(window_, shown); }

// The parent of the control is taken to be the dialog. While that is hidden, the focus is left to
// SetFirstFocus, but the text is selected at once in both cases.
void DialogItem::Focus() const {
    if (!window_) return;
    const HWND dialog = WinQueryWindow(window_, QW_PARENT);
    if (WinIsWindowVisible(dialog))
        WinSetFocus(window_);
    else
        SetFirstFocus(dialog, window_);
    SelectText();
}

// --- Texts -----------------------------------------------------------------------------------

std::string DialogItem::Text() const { return TextOf(window_); }
void DialogItem::SetText(const std::string& text) const { WinSetWindowText(window_, text.c_str()); }

void DialogItem::SetLabel(const std::string& text) const {
    // The style comes first, so that the new text is not shown with its "~" as a mnemonic. It
    // stays set for later calls of SetText.
    WinSetWindowULong(window_, QWL_STYLE, WinQueryWindowULong(window_, QWL_STYLE) | SS_LITERAL);
    SetText(text);
}

int32_t DialogItem::Number() const {
    // Text after the digits is ignored, so "12 pages" gives 12. A number that is too large ends at
    // the limit: "3000000000" gives 2147483647.
    return int32_t(std::clamp<long>(std::strtol(Text().c_str(), nullptr, 10), INT32_MIN, INT32_MAX));
}

void DialogItem::SetNumber(int32_t number) const { SetText(std::to_string(number)); }

void DialogItem::SetTextLimit(int bytes) const {
    Send(HasManyLines(window_) ? uint32_t(MLM_SETTEXTLIMIT) : uint32_t(EM_SETTEXTLIMIT), bytes);
}

// `limit` counts the characters that the user sees, but the limit of the field counts bytes. For a character
// that the code page lacks, such as "ř", the field contains an alias of several bytes. So the limit of the
// field is increased by the bytes that `names` needs beyond one for each character.
void DialogItem::SetNames(const std::string& names, size_t limit) const {
    const std::string letters = SpelledNames(names);
    // If "ř" had an alias of 5 bytes, "ař" would take 6 bytes for 2 shown characters, and a limit
    // of 255 would become 259. The sizes are unsigned; std::min keeps the difference from wrapping
    // around if the shown text is the longer one.
    SetTextLimit(int(limit + letters.size() - std::min(letters.size(), ShownText(letters).size())));
    SetText(letters);
}

void DialogItem::SetReadOnly() const { Send(EM_SETREADONLY, true); }

void DialogItem::ShowReadOnly(const std::string& text) const {
    // The limit must be raised before the text is set, or a long text could be cut off. The
    // selection at 0 brings the beginning into view.
    SetTextLimit(int(text.size()) + 1);
    SetText(text);
    SetReadOnly();
    Send(EM_SETSEL, Words(0, 0));
}

void DialogItem::SelectText() const {
    if (HasManyLines(window_))
        Send(MLM_SETSEL, 0, -1);
    else
        Send(EM_SETSEL, Words(0, INT16_MAX));
}

// --- Buttons ---------------------------------------------------------------------------------

bool DialogItem::Checked() const { return Send(BM_QUERYCHECK) != 0; }
void DialogItem::Check(bool checked) const {
    // Only marking a radio button affects its group. Removing a mark changes just this button.
    if (checked && Send(WM_QUERYDLGCODE) & DLGC_RADIOBUTTON)
        CheckRadioButton(window_);
    else
        Send(BM_SETCHECK, checked);
}

void DialogItem::SetSpinLimits(int32_t lowest, int32_t highest) const {
    Send(SPBM_SETLIMITS, highest, lowest);
}
void DialogItem::SetSpinValue(int32_t value) const { Send(SPBM_SETCURRENTVALUE, value); }

int32_t DialogItem::SpinValue() const {
    int32_t value = 0;
    return Send(SPBM_QUERYVALUE, WordOf(&value)) ? value : 0;
}

// --- Lists -----------------------------------------------------------------------------------

int DialogItem::Append(const std::string& text, intptr_t handle) const {
    const MRESULT row = Send(LM_INSERTITEM, LIT_END, WordOf(text.c_str()));
    Send(LM_SETITEMHANDLE, row, handle);
    return int(row);
}

void DialogItem::Clear() const { Send(LM_DELETEALL); }
int DialogItem::Count() const { return int(Send(LM_QUERYITEMCOUNT)); }
void DialogItem::Select(int row) const { Send(LM_SELECTITEM, row, true); }

void DialogItem::SelectRowWithText(const std::string& text) const {
    if (std::optional<int> row = RowWithText(text))
        Select(*row);
    else
        SetText(text);
}

std::optional<int> DialogItem::RowWithText(const std::string& text) const {
    const MRESULT row = Send(LM_SEARCHSTRING, Words(LSS_CASESENSITIVE, LIT_FIRST), WordOf(text.c_str()));
    // Without a control there is no row, whatever Send returns: a plain 0 would otherwise pass for
    // the first row.
    return window_ && row >= 0 ? std::optional(int(row)) : std::nullopt;
}

std::optional<int> DialogItem::Selection() const {
    const MRESULT row = Send(LM_QUERYSELECTION, LIT_FIRST);
    return window_ && row >= 0 ? std::optional(int(row)) : std::nullopt;
}

std::optional<intptr_t> DialogItem::SelectedHandle() const {
    const std::optional<int> row = Selection();
    // The optional distinguishes a row whose handle is 0 from no selection.
    return row ? std::optional(Send(LM_QUERYITEMHANDLE, *row)) : std::nullopt;
}

std::string DialogItem::RowText(int row) const {
    std::string text(size_t(std::max<MRESULT>(Send(LM_QUERYITEMTEXTLENGTH, row), 0)), 0);
    // The row and the buffer size share the lower 32 bits, 16 bits each. Row 70000 is split into
    // 4464 there and 1 above them. The size includes the terminating zero, for which std::string
    // has room behind its characters.
    const MPARAM upperBits = MPARAM(row >> 16) << 32; // of a row that needs more than 16 bits
    Send(LM_QUERYITEMTEXT, upperBits | Words(row, int32_t(text.size()) + 1), WordOf(text.data()));
    return text;
}

} // namespace platform
