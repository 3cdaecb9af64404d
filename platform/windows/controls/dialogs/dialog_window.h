// A dialog as an object. What the user does in it becomes calls of operations, which a derived class
// overrides:
//
//     class NameDialog : public platform::DialogWindow {
//     public:
//         std::string name;
//
//     private:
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

// An object held by a shared_ptr remains until the operation that is running has returned. Any other may be
// deleted only by OK and Cancel.
class VELX_TYPE DialogWindow : public std::enable_shared_from_this<DialogWindow> {
public:
    DialogWindow() = default;
    virtual ~DialogWindow(); // takes the window with it
    DialogWindow(const DialogWindow&) = delete;

    // The layout is a resource of the module. A class that handles errors has a procedure of its own, which
    // calls this one.
    uint32_t Run(HWND owner, Module* module, int layout, PFNWP procedure = Procedure); // as WinDlgBox
    bool Load(HWND owner, Module* module, int layout, PFNWP procedure = Procedure);    // leaves it hidden
    // The creation data is a DialogWindow*.
    static MRESULT Procedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);

    HWND Window() const { return window_; } // 0 while there is none
    std::string Title() const { return DialogItem(window_).Text(); }
    DialogItem Item(uint32_t id) const { return DialogItem(window_, id); }

    virtual void Init() {}                   // all controls are there, and nothing is shown yet
    virtual void Command(uint32_t /*id*/) {} // a push button other than OK and Cancel
    virtual void OK();                       // dismisses with DID_OK; of a page: presses the notebook's
    virtual void Cancel();                   // the same with DID_CANCEL; also for Esc and closing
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
    void PressOK();      // deferred until the control that requests it has finished
    void BringToFront(); // shown and active

protected:
    // Turns a message into one of the operations above. Returns whether nothing is left for the system to do.
    virtual bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2);

    // The window shares in the ownership of this object until it is destroyed.
    void LiveWithWindow() { self_ = shared_from_this(); }

private:
    void HandleNotification(uint32_t id, uint16_t notification, MPARAM detail);

    HWND window_ = 0;
    std::shared_ptr<DialogWindow> self_;
};

} // namespace platform
