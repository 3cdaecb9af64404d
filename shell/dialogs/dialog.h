// What all dialogs of the shell have in common: a layout in the language library, a stored place, and alerts
// for errors. A modal dialog lives on the stack of the function that runs it:
//
//     ZoomDialog dialog(record);
//     return DialogRunModal(&dialog);
#pragma once

#include "platform/windows/controls/dialogs/dialog_window.h"
#include "shell/language.h"
#include "viewer/base/dialog_server.h"

namespace shell {

using platform::DialogItem;

class VELX_TYPE ShellDialog : public platform::DialogWindow {
public:
    explicit ShellDialog(int templateId) : templateId_(templateId) {}

    int TemplateId() const { return templateId_; }

    void FieldFocused(uint32_t id) override { Item(id).SelectText(); }
    void SpinChanged(uint32_t id) override; // brings a typed number within the limits
    virtual void ScrollUp(int /*command*/, int /*position*/, uint32_t /*id*/) {}
    virtual void ScrollDown(int /*command*/, int /*position*/, uint32_t /*id*/) {}
    virtual void ScrollTo(uint32_t /*id*/, int /*position*/) {}

    // For a dialog that shows the progress of some work: whether the user has canceled it.
    virtual bool Canceled() const { return false; }

protected:
    // Alerts that belong to this dialog. Both give the focus to the control at fault.
    void Refuse(uint32_t id, TextId text, uint32_t icon);
    void RefuseNumber(uint32_t id, TextId name, int32_t lowest, int32_t highest);

    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

private:
    const int templateId_;
};

// The window procedure of all these dialogs. It shows the errors that their operations raise.
MRESULT ShellDialogProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);

// Without an owner, a dialog belongs to the current frame.
UIDialogResult DialogRunModal(ShellDialog* dialog, HWND owner = 0);
bool DialogLoadModeless(ShellDialog* dialog, HWND owner = 0); // leaves it hidden

HWND FrameOf(UIDoc* doc); // as an owner; 0 when there is none

// Moves a dialog to where it was last confirmed, or else to the middle of the screen.
void DialogPlace(ShellDialog* dialog);
void DialogCenter(ShellDialog* dialog);

// The dialog that was opened last. It owns the dialogs that are opened from it.
extern HWND LastDialogWindow;

} // namespace shell
