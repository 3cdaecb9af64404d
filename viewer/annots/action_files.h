// Locates the files that actions refer to.
// Internal to viewer/annots.
#pragma once

#include "docmodel/navigation/file_spec.h"

namespace viewer {

// The path of the file in that file system, or null. It is relative to the document's own file when that
// lies in the same file system.
RTPathName AcquireLinkedPath(PDDoc* doc, PDFileSpec spec, const RTFileSys* fileSys);

} // namespace viewer
