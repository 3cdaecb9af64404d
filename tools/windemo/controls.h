#pragma once

// Runs until the frame is closed; `floating` leaves it inside the screen, else it fills it.
void ShowControls(bool floating);
