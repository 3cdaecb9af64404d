// A control of a dialog, with the messages of its class as functions.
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
    RECTL Rect() const; // in its own coordinates

    void Enable(bool enabled) const;
    void Show(bool shown) const;
    void Focus() const; // of a hidden dialog: when that is shown

    // Texts are in the process code page.
    std::string Text() const;
    void SetText(const std::string& text) const;
    void SetLabel(const std::string& text) const; // of a static control, where "~" would underline
    int32_t Number() const;                       // 0 if the text does not begin with one
    void SetNumber(int32_t number) const;

    // Entry fields.
    void SetTextLimit(int bytes) const;
    void SetNames(const std::string& names) const; // a name or a path, to be edited letter by letter
    void SetReadOnly() const;
    void ShowReadOnly(const std::string& text) const; // all of it, from its beginning
    void SelectText() const;

    // Check boxes, and radio buttons, which take the mark from the others of their group.
    bool Checked() const;
    void Check(bool checked = true) const;

    // Spin buttons.
    void SetSpinLimits(int32_t lowest, int32_t highest) const;
    void SetSpinValue(int32_t value) const;
    int32_t SpinValue() const; // 0 if no number is typed

    // List boxes and combination boxes. Each row has a handle, a number of the caller's.
    int Append(const std::string& text, intptr_t handle = 0) const; // returns the row
    void Clear() const;
    int Count() const;
    void Select(int row) const;
    void SelectRowWithText(const std::string& text) const; // without such a row, shows just the text
    std::optional<int> RowWithText(const std::string& text) const;
    std::optional<int> Selection() const;
    std::optional<intptr_t> SelectedHandle() const;
    std::string RowText(int row) const;

private:
    HWND window_;
};

} // namespace platform
