// The base class of the shell's dialogs. Their layouts are in the language library. They remember their
// positions on the screen, and show a message if an operation raises an error. A modal dialog is a local
// variable of the function that runs it:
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
    void SpinChanged(uint32_t id) override; // corrects a number outside the field's limits
    virtual void ScrollUp(int /*command*/, int /*position*/, uint32_t /*id*/) {}
    virtual void ScrollDown(int /*command*/, int /*position*/, uint32_t /*id*/) {}
    virtual void ScrollTo(uint32_t /*id*/, int /*position*/) {}

    // Whether the user has canceled the work whose progress this dialog shows.
    virtual bool Canceled() const { return false; }

protected:
    // These functions tell the user that the entry in the control `id` is not valid, and give this control
    // the focus.
    void Refuse(uint32_t id, TextId text, uint32_t icon);
    void RefuseNumber(uint32_t id, TextId name, int32_t lowest, int32_t highest);

    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

private:
    const int templateId_;
};

// The window procedure of every ShellDialog. Shows a message if an operation raises an error.
MRESULT ShellDialogProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);

// DialogRunModal returns when the user has closed the dialog, and DialogLoadModeless at once. If `owner` is
// 0, the current frame owns the dialog.
UIDialogResult DialogRunModal(ShellDialog* dialog, HWND owner = 0);
bool DialogLoadModeless(ShellDialog* dialog, HWND owner = 0); // the dialog is not visible yet

HWND FrameOf(UIDoc* doc); // the frame that shows `doc`, or 0

// DialogPlace moves a dialog to the position that it had when the user last pressed OK. If no position is
// stored, DialogPlace moves it to the middle of the screen, as DialogCenter always does.
void DialogPlace(ShellDialog* dialog);
void DialogCenter(ShellDialog* dialog);

// The dialog that was opened last. It owns the dialogs that are opened from it.
extern HWND LastDialogWindow;

} // namespace shell
