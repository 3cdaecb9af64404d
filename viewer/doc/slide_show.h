// The automatic behavior of full-screen mode: pages turn after a time, the cursor hides itself, and
// clicks at the edges of the screen work.
// Internal to viewer/doc.
#pragma once

namespace viewer {

void StartSlideShow();
void StopSlideShow();

} // namespace viewer
