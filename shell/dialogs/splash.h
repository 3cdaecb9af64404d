// The start-up screen, which is shown while the program starts. There is at most one.
#pragma once

namespace shell {

bool OpenSplash();                        // painted at once; false if it cannot be created
void SetSplashProgress(const char* text); // does nothing without a screen or a text
void CloseSplash();

} // namespace shell
