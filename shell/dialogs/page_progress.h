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

// Shows the user which page has been reached. `page` counts from 0, but the number on the screen from 1.
// Returns true, so that the operation continues.
VELX_API RTBool NotifyPage(int32_t page, shell::PageProgressWindow* window);
VELX_API void DrawThumb(PDThumb* thumb, shell::PageProgressWindow* window);
