// What goes on by itself in full-screen mode: pages turn after their time, the cursor hides, and the edges
// of the screen take clicks.
// Internal to viewer/doc.
#pragma once

namespace viewer {

void StartSlideShow();
void StopSlideShow();

} // namespace viewer
