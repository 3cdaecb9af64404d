// How the objects of open documents are kept in memory.
//
// Objects are read when they are first used. When a document exceeds its storage budget, the least recently
// used objects are evicted, changed ones to the document's temporary file. The memory manager can also evict
// unchanged objects at any time.
//
// A LumObj stays valid. Only an address inside an object, such as that from LumStringValue, becomes invalid
// when the object is evicted. A LumHold prevents that.
#pragma once

#include "objects/object.h"

struct RTFileSys;
struct RTPath;

// Chooses the path of a document's temporary file. The caller releases the path.
using LumTempFileProc = void (*)(const RTFileSys** fileSys, RTPath** path);
// Finds the file that a file specification names. Leaves `path` null if there is none.
using LumFileSpecProc = void (*)(LumObj spec, const RTFileSys** fileSys, RTPath** path);

// Starts the object layer, and offers its host function table "Lum" to plug-ins. `budget` is the number of
// bytes that the objects of each document may use in memory before some are evicted: at least 100000.
VELX_API void LumInit(LumTempFileProc tempFile, LumFileSpecProc fileSpec, int32_t budget);
// Shuts the object layer down, and closes all open documents.
VELX_API void LumFinalize();
// Changes the storage budget of each document (see LumInit).
VELX_API void LumSetMaxDocStorage(int32_t budget);

// Returns the highest object number plus one. Numbers of deleted objects count, too.
VELX_API int32_t LumDocGetNumIndirectObjects(LumDoc* doc);

// Returns the memory that the document's objects and tables use, in bytes.
VELX_API int32_t LumDocGetStorageUsed(LumDoc* doc);

// Evicts an object from memory, together with the outermost object that contains it. Call this function for
// an object that will not be needed soon. An object that can't be evicted stays in memory, and no error is
// raised.
VELX_API void LumObjUnload(LumObj obj);
VELX_API void LumObjUnloadTree(LumObj obj); // does the same as LumObjUnload

// Keeps an object in memory as long as the LumHold exists. Until the object is modified, addresses inside it
// remain valid:
//   LumHold hold(text);
//   const uint8_t* bytes = LumStringValue(text, &length);
// For a direct scalar, a LumHold does nothing.
class VELX_TYPE LumHold {
public:
    explicit LumHold(LumObj obj);
    ~LumHold();
    LumHold(const LumHold&) = delete;
    LumHold& operator=(const LumHold&) = delete;

private:
    LumObj held_; // null if there is nothing to keep in memory
};

// Limits the number of steps in a traversal to the number of objects in the document, because references in a
// damaged file can lead in a circle:
//   for (StepLimit steps(doc); !LumObjIsNull(node) && steps.Next(); node = parent(node)) ...
class StepLimit {
public:
    explicit StepLimit(LumDoc* doc);
    // Returns false if the traversal must stop.
    bool Next() { return left_-- > 0; }

private:
    int64_t left_;
};
