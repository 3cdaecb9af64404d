// A control of a dialog, with functions that send it the messages of its class.
#pragma once

#include "platform/windows/types.h"

#include <optional>
#include <string>

namespace platform {

class VELX_TYPE DialogItem {
public:
    explicit DialogItem(HWND control) : window_(control) {}
    DialogItem(HWND dialog, uint32_t id);

    HWND Window() const { return window_; }
    MRESULT Send(uint32_t message, MPARAM mp1 = 0, MPARAM mp2 = 0) const;
    RECTL Rect() const; // the lower left corner is at 0, 0

    void Enable(bool enabled) const;
    void Show(bool shown) const;
    // Gives the focus to the control, at once or when the dialog is shown.
    void Focus() const;

    // Texts are in the process code page.
    std::string Text() const;
    void SetText(const std::string& text) const;
    // Sets the text of a static control, in which a "~" is shown like any other character.
    void SetLabel(const std::string& text) const;
    int32_t Number() const; // 0 if the text does not begin with one
    void SetNumber(int32_t number) const;

    // The following functions, up to SelectText, are for entry fields.
    void SetTextLimit(int bytes) const;
    // Sets a file name or a path that the user can edit, even if the code page cannot express it. `limit` is
    // the greatest length of the text.
    void SetNames(const std::string& names, size_t limit = 255) const;
    void SetReadOnly() const;
    // Shows a text of any length from its beginning. The user can read but not change it.
    void ShowReadOnly(const std::string& text) const;
    void SelectText() const;

    // These functions are for check boxes and radio buttons. If a radio button is marked, the others of its
    // group lose their mark.
    bool Checked() const;
    void Check(bool checked = true) const;

    // These functions are for spin buttons.
    void SetSpinLimits(int32_t lowest, int32_t highest) const;
    void SetSpinValue(int32_t value) const;
    int32_t SpinValue() const; // 0 if the text is not a number

    // The following functions are for list boxes and combination boxes. With each row, the caller can store a
    // number, the handle of the row.
    int Append(const std::string& text, intptr_t handle = 0) const; // returns the index of the new row
    void Clear() const;
    int Count() const;
    void Select(int row) const;
    // Selects the row with this text. If a combination box has no such row, it only shows the text.
    void SelectRowWithText(const std::string& text) const;
    std::optional<int> RowWithText(const std::string& text) const;
    std::optional<int> Selection() const;
    std::optional<intptr_t> SelectedHandle() const;
    std::string RowText(int row) const;

private:
    HWND window_;
};

} // namespace platform
