#pragma once

// Shows a frame with menus and controls until the user closes it. The frame fills the screen unless
// `floating` is true.
void ShowControls(bool floating);

// Shows the dialog that the text file `hostPath` describes, and prints the number of the button that has
// closed it. Returns the program's exit code.
int ShowDialogOf(const char* hostPath);
