// Deep copies of objects, within a document or to another one.
//
// An object that is reached on several paths, or in a cycle, is copied only once. The caller can exclude
// references: otherwise copying one page would copy the whole document.
#pragma once

#include "objects/object.h"

// How a reference to an indirect object is copied.
enum LumCopyAction : uint8_t {
    kCopyAsNull = 0,
    kCopyObject = 1,
    kCopyRedirect = 2, // use `replacement`, and call `redirected` for the container
    kCopyReplace = 3,  // use `replacement`
};

// The callbacks of LumObjCopyTree. Each of them may be null.
struct LumCopyProcs {
    // Decides how the reference to the indirect object `child` in `container` is copied. `key` is the key of
    // the reference in a dictionary, or 0 in an array. `position` is the index of the entry or element. For
    // kCopyRedirect and kCopyReplace, the callback must set `replacement`.
    LumCopyAction (*decide)(RTWord clientData, RTAtom key, int32_t position, LumObj child, LumObj container,
                            LumObj* replacement) = nullptr;
    // Called for each indirect object when its copy was created. The copy of a container is still empty then.
    void (*copied)(RTWord clientData, LumObj source, LumObj copy) = nullptr;
    // Called for each reference that was copied with kCopyRedirect.
    void (*redirected)(RTWord clientData, LumObj containerCopy, LumObj container) = nullptr;
};

// Copies an object, and everything that it contains or refers to, to the document `destination`. The copy of
// an indirect object is indirect. If an error is raised, the copies made so far stay in `destination`.
VELX_API LumObj LumObjCopyTree(LumObj obj, LumDoc* destination, const LumCopyProcs* procs, RTWord clientData);

// Copies an object and the direct objects in it, but not the indirect objects that it refers to. A copy in
// another document has nulls in place of these references.
VELX_API LumObj LumObjCopyMe(LumObj obj, LumDoc* destination);
