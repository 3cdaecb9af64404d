// A small window that shows which page some long work has reached, with its thumbnail. It is for
// an edition of the viewer that makes thumbnails; the two functions are its callbacks.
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
