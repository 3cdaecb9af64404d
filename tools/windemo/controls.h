#pragma once

// Runs until the frame is closed; `floating` leaves it inside the screen; otherwise it fills it.
void ShowControls(bool floating);

// Shows the dialog that a text file of the host describes, and prints how it was answered.
int ShowDialogOf(const char* hostPath);
