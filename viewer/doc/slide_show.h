// The automatic behavior of full-screen mode: pages turn after a time, the cursor hides itself, and a click
// at an edge of the screen turns the page.
// Internal to viewer/doc.
#pragma once

namespace viewer {

void StartSlideShow();
void StopSlideShow();

} // namespace viewer
