// A dialog as a C++ object. Each action of the user calls a virtual function:
//
//     struct NameDialog : platform::DialogWindow {
//         std::string name;
//         void OK() override {
//             name = Item(kNameField).Text();
//             Dismiss(DID_OK);
//         }
//     };
//
//     NameDialog dialog;
//     if (dialog.Run(owner, module, kNameDialog) == DID_OK) Greet(dialog.name);
#pragma once

#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/dialog_item.h"

#include <memory>

struct USERBUTTON;

namespace platform {

// A virtual function may release the last shared_ptr to its DialogWindow. The object is then deleted after
// the function has returned. An object without a shared_ptr must not be deleted inside its virtual functions,
// except in OK and Cancel.
class VELX_TYPE DialogWindow : public std::enable_shared_from_this<DialogWindow> {
public:
    DialogWindow() = default;
    virtual ~DialogWindow(); // also destroys the window
    DialogWindow(const DialogWindow&) = delete;

    // Shows the dialog `layout` of `module` like WinDlgBox, and returns the result. If the virtual functions
    // can throw exceptions, pass a window procedure that calls DialogWindow::Procedure and catches them.
    uint32_t Run(HWND owner, Module* module, int layout, PFNWP procedure = Procedure);
    // Like Run, but does not show the dialog. Returns false if it could not be created.
    bool Load(HWND owner, Module* module, int layout, PFNWP procedure = Procedure);
    // The window procedure of the dialog. The creation data of the window must be a DialogWindow*.
    static MRESULT Procedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);

    HWND Window() const { return window_; } // 0 if the window does not exist
    std::string Title() const { return DialogItem(window_).Text(); }
    DialogItem Item(uint32_t id) const { return DialogItem(window_, id); }

    virtual void Init() {}                   // all controls exist, but the dialog is still hidden
    virtual void Command(uint32_t /*id*/) {} // a push button other than OK and Cancel
    // Dismisses the dialog with DID_OK. But if the dialog is a page of a notebook, presses OK in the dialog
    // around the notebook instead.
    virtual void OK();
    // Dismisses the dialog with DID_CANCEL. But if the dialog is a page of a notebook, presses Cancel in the
    // dialog around the notebook instead. This function is also called when the user presses Esc or closes
    // the dialog, and when the program must quit while Run shows the dialog.
    virtual void Cancel();
    virtual void FieldFocused(uint32_t /*id*/) {}
    virtual void TextChanged(uint32_t /*id*/) {}
    virtual void ButtonClicked(uint32_t /*id*/) {} // a check box, radio button or user button
    virtual void ButtonPaint(uint32_t /*id*/, const USERBUTTON&) {}
    virtual void SpinChanged(uint32_t /*id*/) {}
    virtual void SpinUp(uint32_t /*id*/) {}
    virtual void SpinDown(uint32_t /*id*/) {}
    virtual void ListSelect(int /*row*/, uint32_t /*id*/) {}
    virtual void ListEnter(int /*row*/, uint32_t /*id*/) {}

    void Dismiss(uint32_t result);
    // Calls OK later, so that the control that is calling this function can finish.
    void PressOK();
    void BringToFront(); // shows and activates the dialog

protected:
    // Calls the virtual function that belongs to a message: for example, Init for WM_INITDLG. Returns true if
    // WinDefDlgProc must not get the message.
    virtual bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2);

    // Keeps this object, which a shared_ptr must hold, alive until its window is destroyed.
    void LiveWithWindow() { self_ = shared_from_this(); }

private:
    void HandleNotification(uint32_t id, uint16_t notification, MPARAM detail);

    HWND window_ = 0;
    std::shared_ptr<DialogWindow> self_;
};

} // namespace platform
