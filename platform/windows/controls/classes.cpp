/*
 * Registers the window classes of the controls with their procedures, once per process, either
 * while static objects are initialized or at an earlier explicit call.
 */
#include "platform/windows/controls/classes.h"

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/procedures.h"
#include "platform/windows/question.h"

namespace platform {

void RegisterControls() {
    // The initializer of a local static runs only once, even if several threads call, so repeated
    // calls are harmless.
    static const bool done = [] {
        constexpr struct {
            const char* name;
            PFNWP procedure;
            uint32_t style;
        } kClasses[] = {
            {WC_FRAME, FrameProc, CS_FRAME | CS_SIZEREDRAW},
            {WC_TITLEBAR, TitleBarProc, CS_SIZEREDRAW},
            {WC_MENU, MenuProc, CS_SIZEREDRAW},
            {WC_STATIC, StaticProc, CS_SIZEREDRAW},
            {WC_BUTTON, ButtonProc, CS_SIZEREDRAW},
            {WC_ENTRYFIELD, EntryFieldProc, CS_SIZEREDRAW | CS_TEXT},
            {WC_MLE, EditProc, CS_SIZEREDRAW | CS_TEXT},
            {WC_LISTBOX, ListBoxProc, CS_SIZEREDRAW},
            {WC_COMBOBOX, ComboBoxProc, CS_SIZEREDRAW},
            {WC_SPINBUTTON, SpinButtonProc, CS_SIZEREDRAW},
            {WC_SCROLLBAR, ScrollBarProc, CS_SIZEREDRAW},
            {WC_CONTAINER, ContainerProc, CS_SIZEREDRAW},
            {WC_NOTEBOOK, NotebookProc, CS_SIZEREDRAW},
            {WC_VALUESET, ColorFieldProc, CS_SIZEREDRAW},
        };
        for (const auto& type : kClasses)
            WinRegisterClass(type.name, type.procedure, type.style, kControlWords);
        return true;
    }();
    (void)done;
}

namespace {
// Registers without a call from the program. A linker may leave this object out of a statically
// linked program if nothing refers to it, hence the public function.
[[maybe_unused]] const bool registered = (RegisterControls(), true);
}

} // namespace platform
