#pragma once

// Shows a frame with menus and controls until the user closes it. If `floating` is true, the frame is a
// window on the screen, otherwise it fills the screen.
void ShowControls(bool floating);

// Shows the dialog that a text file of the host describes, and prints the number of the button that has
// closed it. Returns the exit code of the program.
int ShowDialogOf(const char* hostPath);
