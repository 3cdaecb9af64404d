// Garbage collection of unreferenced objects.
// Internal to objects.
#pragma once

#include <functional>

struct LumDoc;

// Destroys all indirect objects that cannot be reached from the document's Root, Info and Encrypt. Calls
// `step` about once for each object. If an object that can be reached cannot be read completely, its
// references are unknown. Then an error is raised, and nothing is destroyed.
void LumDocCollect(LumDoc* doc, const std::function<void()>& step);
