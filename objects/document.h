// One PDF file, or one new document, at the level of objects.
#pragma once

#include "objects/object.h"
#include "support/files/stream.h"

struct RTFileSys;
struct RTPath;

inline constexpr int32_t kLumCreateInfo = 1;
inline constexpr int32_t kLumOpenRepair = 1; // a damaged file may be repaired

// A new, empty document. One whose file is served over a network in ranges gets smaller
// pages. At most 256 are open at once (kErrorTooManyDocuments).
VELX_API LumDoc* LumNewDoc(RTBool byteServed);
// The same with a new Root dictionary, and with an Info dictionary when kLumCreateInfo is set.
VELX_API LumDoc* LumDocCreate(int32_t flags);

// Reads an open file into a document made by LumNewDoc, which from then on reads its objects
// from the stream. Null for the header means "%PDF-". The two positions are those of the
// newest cross-reference section and of the one to be read on demand, 0 when the file
// says where they are.
VELX_API void LumDocOpen(LumDoc* doc, RTStm* stm, const char* header, RTBool repairAllowed,
                         int32_t xrefPosition, int32_t lazyPosition);

struct LumDocOpenParams {
    uint32_t size = sizeof(LumDocOpenParams);
    int32_t flags = 0;                  // kLumOpenRepair or 0
    const RTFileSys* fileSys = nullptr; // null: the default one
    RTPath* path = nullptr;
    const char* header = nullptr; // null: "%PDF-"
};
VELX_API LumDoc* LumDocOpenWithParams(const LumDocOpenParams* params);

VELX_API void LumDocDispose(LumDoc* doc); // leaves the file stream open
VELX_API void LumDocClose(LumDoc* doc);   // closes it

// The indirect object with this number, null when there is none.
VELX_API LumObj LumDocGetObject(LumDoc* doc, int32_t number);

VELX_API LumObj LumDocGetRoot(LumDoc* doc);
VELX_API void LumDocSetRoot(LumDoc* doc, LumObj root);
VELX_API LumObj LumDocGetInfoDict(LumDoc* doc);
VELX_API void LumDocSetInfoDict(LumDoc* doc, LumObj info);
VELX_API LumObj LumDocGetEncryptDict(LumDoc* doc);
VELX_API void LumDocSetEncryptDict(LumDoc* doc, LumObj encrypt);

VELX_API void LumDocGetVersion(LumDoc* doc, int16_t* major, int16_t* minor);
VELX_API void LumDocSetMinorVersion(LumDoc* doc, int16_t minor); // only raises it

VELX_API RTBool LumDocIsDirty(LumDoc* doc);
VELX_API void LumDocSetDirty(LumDoc* doc, RTBool dirty);
VELX_API RTBool LumDocWasRebuilt(LumDoc* doc);
VELX_API int32_t LumDocGetAddendaCount(LumDoc* doc); // sections of cross-reference data; 1: no updates

VELX_API RTStm* LumDocGetStm(LumDoc* doc);
VELX_API void LumDocSetStm(LumDoc* doc, RTStm* stm);

// The file identifier: of the trailer's ID the second element and the first. Outputs can
// be null; false when there is none.
VELX_API RTBool LumDocGetID(LumDoc* doc, const uint8_t** second, const uint8_t** first, int32_t* secondLength,
                            int32_t* firstLength);
VELX_API void LumDocSetID(LumDoc* doc, const void* second, const void* first, int32_t secondLength,
                          int32_t firstLength);

// Lets the document go on without what is damaged. Of an object that can't be read, the readable part is
// used, or null, instead of raising the error; the procedure is notified once for each of them.
using LumDamageProc = void (*)(LumDoc* doc, int32_t number, RTErrorCode error);
void LumDocSetDamageProc(LumDoc* doc, LumDamageProc procedure);
// Whether an object was damaged, so that it may be incomplete.
bool LumObjIsDamaged(LumObj obj);
// Whether an object reads as null because the file lacks it, or because nothing of it could be read.
bool LumObjIsLost(LumObj obj);

// The owner, a document of the document model.
VELX_API void* LumDocGetClientDoc(LumDoc* doc);
VELX_API void LumDocSetClientDoc(LumDoc* doc, void* client);
// No other document ever has the same: for keys of caches.
VELX_API int32_t LumDocGetSerialNum(LumDoc* doc);
