// The screen that is shown while the program starts. There is at most one.
#pragma once

namespace shell {

bool OpenSplash();                        // painted at once; false when it could not be made
void SetSplashProgress(const char* text); // nothing without a screen or a text
void CloseSplash();

} // namespace shell
