// For plug-ins; the viewer itself shows progress in the status row (viewer/doc/info/progress.cpp).
//
// A small window that shows which page some long work has reached, with its thumbnail. The
// two functions are callbacks of that work.
#pragma once

#include "shell/dialogs/dialog.h"

struct PDThumb;

namespace shell {

class VELX_TYPE PageProgressWindow : public ShellDialog {
public:
    PageProgressWindow(); // shows itself
    ~PageProgressWindow() override;
};

} // namespace shell

VELX_API RTBool NotifyPage(int32_t page, shell::PageProgressWindow* window); // true: go on
VELX_API void DrawThumb(PDThumb* thumb, shell::PageProgressWindow* window);
