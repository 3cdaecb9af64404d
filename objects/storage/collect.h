// Garbage collection of unreferenced objects.
// Internal to objects.
#pragma once

#include <functional>

struct LumDoc;

// Destroys all indirect objects that can't be reached from Root, Info and Encrypt. Calls `step` now
// and then, about once for every object of the document. Raises, and destroys nothing, when an
// object can't be read, because its references are then unknown.
void LumDocCollect(LumDoc* doc, const std::function<void()>& step);
