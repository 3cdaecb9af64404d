// What all dialogs of the shell have in common.
//
// A dialog is an object of a class derived from ShellDialog; its layout and texts are a template
// of the language library. One window procedure turns the messages of all of them into calls of
// the operations below. A modal dialog lives on the stack of the function that runs it:
//
//     ZoomDialog dialog(record);
//     return DialogRunModal(&dialog);
#pragma once

#include "platform/windows/controls/dialogs/dialog.h"
#include "shell/dialogs/dialog_item.h"
#include "shell/language.h"
#include "viewer/base/dialog_server.h"

struct USERBUTTON;

namespace shell {

class VELX_TYPE ShellDialog {
public:
    explicit ShellDialog(int templateId) : templateId_(templateId) {}
    virtual ~ShellDialog(); // takes the window with it
    ShellDialog(const ShellDialog&) = delete;

    HWND Window() const { return window_; } // 0 while there is none
    int TemplateId() const { return templateId_; }
    DialogItem Item(uint32_t id) const { return DialogItem(window_, id); }

    // OK and Cancel may delete the object; the other operations must not.
    virtual void Init() {}                   // all controls are there, and nothing is shown yet
    virtual void Command(uint32_t /*id*/) {} // a push button other than OK and Cancel
    virtual void OK();                       // dismisses with DID_OK
    virtual void Cancel();                   // dismisses with DID_CANCEL; also for Esc and closing
    virtual void TextChanged(uint32_t /*id*/) {}
    virtual void ButtonClicked(uint32_t /*id*/) {}
    virtual void ButtonPaint(uint32_t /*id*/, const USERBUTTON&) {}
    virtual void SpinChanged(uint32_t id); // brings a typed number within the limits
    virtual void SpinUp(uint32_t /*id*/) {}
    virtual void SpinDown(uint32_t /*id*/) {}
    virtual void ScrollUp(int /*command*/, int /*position*/, uint32_t /*id*/) {}
    virtual void ScrollDown(int /*command*/, int /*position*/, uint32_t /*id*/) {}
    virtual void ScrollTo(uint32_t /*id*/, int /*position*/) {}
    virtual void ListSelect(int /*row*/, uint32_t /*id*/) {}
    virtual void ListEnter(int /*row*/, uint32_t /*id*/) {}

    // For a dialog that shows the progress of some work: whether the user has canceled it.
    virtual bool Canceled() const { return false; }

    void Dismiss(uint32_t result);
    void PressOK();      // deferred until the control that requests it has finished
    void BringToFront(); // shown and active

protected:
    // Alerts that belong to this dialog. Both give the focus to the control at fault.
    void Refuse(uint32_t id, TextId text, uint32_t icon);
    void RefuseNumber(uint32_t id, TextId name, int32_t lowest, int32_t highest);

private:
    friend MRESULT ShellDialogProc(HWND, uint32_t, MPARAM, MPARAM);

    HWND window_ = 0;
    const int templateId_;
};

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
