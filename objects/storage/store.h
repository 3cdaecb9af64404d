// The storage of an open document's objects.
//
// Objects are read when they are first used. Together with their tables they may take
// as much memory as the storage budget of their document says; beyond it the least recently used ones are
// evicted. Changed objects are written to the document's temporary file first and come back from there. The
// memory manager can ask for memory at any time and then gets that of unchanged objects.
//
// None of this shows through a LumObj. Only addresses into an object (LumStringValue) are
// affected: they last as long as a LumHold.
#pragma once

#include "objects/object.h"

struct RTFileSys;
struct RTPath;

// Says where to make a document's temporary file.
using LumTempFileProc = void (*)(const RTFileSys** fileSys, RTPath** path);
// Finds the file that a file specification names; no path when there is none.
using LumFileSpecProc = void (*)(LumObj spec, const RTFileSys** fileSys, RTPath** path);

// Starts the object layer, and serves its table "Lum" to plug-ins. The budget is in bytes for
// each document, 100000 or more.
VELX_API void LumInit(LumTempFileProc tempFile, LumFileSpecProc fileSpec, int32_t budget);
// Closes every document that is still open.
VELX_API void LumFinalize();
VELX_API void LumSetMaxDocStorage(int32_t budget);

// One more than the highest object number, free ones included.
VELX_API int32_t LumDocGetNumIndirectObjects(LumDoc* doc);

// The bytes that the document's objects and tables take now.
VELX_API int32_t LumDocGetStorageUsed(LumDoc* doc);

// Drop an object and the direct objects in it from memory, for a caller that knows that
// it won't need them soon. Errors are swallowed, and the object then stays in memory.
VELX_API void LumObjUnload(LumObj obj);
VELX_API void LumObjUnloadTree(LumObj obj);

// Keeps an object in memory, with its address unchanged, as long as the object is not modified:
//   LumHold hold(text);
//   const uint8_t* bytes = LumStringValue(text, &length);
// A direct scalar needs no holding; nothing happens for it.
class VELX_TYPE LumHold {
public:
    explicit LumHold(LumObj obj);
    ~LumHold();
    LumHold(const LumHold&) = delete;
    LumHold& operator=(const LumHold&) = delete;

private:
    LumObj held_; // null when it was held already
};

// Ends traversals along links that a damaged or hostile file has made circular. No valid
// traversal takes more steps than the document has objects:
//   for (StepLimit steps(doc); !LumObjIsNull(node) && steps.Next(); node = parent(node)) ...
class StepLimit {
public:
    explicit StepLimit(LumDoc* doc);
    // Returns false if the traversal must stop.
    bool Next() { return left_-- > 0; }

private:
    int64_t left_;
};
