// Finds the files to which actions refer.
// Internal to viewer/annots.
#pragma once

#include "docmodel/navigation/file_spec.h"

namespace viewer {

// Returns the path of the file `spec` in the file system `fileSys`, or null if there is none. A relative path
// starts in the folder of the document's own file if that is in the same file system.
RTPathName AcquireLinkedPath(PDDoc* doc, PDFileSpec spec, const RTFileSys* fileSys);

} // namespace viewer
