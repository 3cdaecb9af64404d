// A small window for plug-ins, with the number and the thumbnail of the page that a long operation has
// reached. The viewer itself shows progress in the status row (viewer/doc/info/progress.cpp). NotifyPage and
// DrawThumb are callbacks of the operation.
#pragma once

#include "shell/dialogs/dialog.h"

struct PDThumb;

namespace shell {

class VELX_TYPE PageProgressWindow : public ShellDialog {
public:
    PageProgressWindow(); // also shows the window
    ~PageProgressWindow() override;
};

} // namespace shell

// Shows the number of a page, counted from 0. Returns true, so that the operation continues.
VELX_API RTBool NotifyPage(int32_t page, shell::PageProgressWindow* window);
VELX_API void DrawThumb(PDThumb* thumb, shell::PageProgressWindow* window);
