// For plug-ins: deep copies of objects, within a document or to another one. The program itself makes none.
//
// What is reached on several paths, or in a cycle, is copied once, and all its copies refer to
// that one. The caller can stop the copy from following a reference: otherwise copying one page
// would copy the whole document.
#pragma once

#include "objects/object.h"

enum LumCopyAction : uint8_t {
    kCopyAsNull = 0,
    kCopyObject = 1,
    kCopyRedirect = 2, // put the replacement there, and call `redirected` for the container
    kCopyReplace = 3,  // only put it there
};

// Each may be null.
struct LumCopyProcs {
    // What to do with an indirect object that a container refers to: under a key (0 in arrays),
    // as its entry number `position`.
    LumCopyAction (*decide)(RTWord clientData, RTAtom key, int32_t position, LumObj child, LumObj container,
                            LumObj* replacement) = nullptr;
    void (*copied)(RTWord clientData, LumObj source, LumObj copy) = nullptr; // an indirect object
    void (*redirected)(RTWord clientData, LumObj containerCopy, LumObj container) = nullptr;
};

// The copy of an indirect object is indirect. After an error, what was copied so far stays in
// the destination.
VELX_API LumObj LumObjCopyTree(LumObj obj, LumDoc* destination, const LumCopyProcs* procs, RTWord clientData);

// Only the object and the direct objects in it. In the same document the copy refers to the same
// indirect objects; in another one their places are null.
VELX_API LumObj LumObjCopyMe(LumObj obj, LumDoc* destination);
