// How the objects of open documents are kept in memory.
//
// Objects are read when they are first used. A document has a storage budget for its objects and the tables
// that list them. When it uses more memory, the least recently used objects are evicted. Changed objects are
// written to the document's temporary file before that, and are later read from there. In addition, the
// memory manager can evict unchanged objects at any time.
//
// Users of a LumObj notice nothing of all this. Only an address inside an object, such as that from
// LumStringValue, becomes invalid when the object is evicted. A LumHold prevents that.
#pragma once

#include "objects/object.h"

struct RTFileSys;
struct RTPath;

// Chooses the path at which the temporary file of a document is created. The caller releases the path.
using LumTempFileProc = void (*)(const RTFileSys** fileSys, RTPath** path);
// Finds the file that a file specification in a document names. Leaves `path` null if there is no such file.
using LumFileSpecProc = void (*)(LumObj spec, const RTFileSys** fileSys, RTPath** path);

// Starts the object layer, and offers its host function table "Lum" to plug-ins. `budget` is the number of
// bytes that the objects of each document may use in memory before some of them are evicted. It is at least
// 100000.
VELX_API void LumInit(LumTempFileProc tempFile, LumFileSpecProc fileSpec, int32_t budget);
// Shuts the object layer down, and closes all documents that are still open.
VELX_API void LumFinalize();
// Changes the storage budget of each document: the number of bytes that its objects may use in memory before
// some of them are evicted.
VELX_API void LumSetMaxDocStorage(int32_t budget);

// Returns the highest object number plus one. The numbers of deleted objects count, too, and so can numbers
// to which there are only references.
VELX_API int32_t LumDocGetNumIndirectObjects(LumDoc* doc);

// Returns how many bytes of memory the document's objects and tables use at the moment.
VELX_API int32_t LumDocGetStorageUsed(LumDoc* doc);

// LumObjUnload evicts an object from memory, together with the outermost object that contains it. Call it for
// an object that will not be needed soon. If the object cannot be evicted, it stays in memory, and no error
// is raised. LumObjUnloadTree does exactly the same.
VELX_API void LumObjUnload(LumObj obj);
VELX_API void LumObjUnloadTree(LumObj obj);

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

// Limits the number of steps in a traversal of objects. In a damaged or hostile file, the references can lead
// in a circle. A valid traversal never takes more steps than the document has objects:
//   for (StepLimit steps(doc); !LumObjIsNull(node) && steps.Next(); node = parent(node)) ...
class StepLimit {
public:
    explicit StepLimit(LumDoc* doc);
    // Returns false if the traversal must stop.
    bool Next() { return left_-- > 0; }

private:
    int64_t left_;
};
