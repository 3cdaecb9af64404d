// A document at the level of objects: a PDF file, or a new document without a file.
#pragma once

#include "objects/object.h"
#include "support/files/stream.h"

struct RTFileSys;
struct RTPath;

inline constexpr int32_t kLumCreateInfo = 1;
inline constexpr int32_t kLumOpenRepair = 1; // a damaged file may be repaired

// Returns a new, empty document, in which LumDocOpen can open a file. Set `byteServed` if a server sends this
// file in byte ranges. The cross-reference table is then read in smaller pieces. Raises
// kErrorTooManyDocuments if 256 documents are open.
VELX_API LumDoc* LumNewDoc(RTBool byteServed);
// Returns a new document with an empty Root dictionary, and for the flag kLumCreateInfo also an empty Info
// dictionary.
VELX_API LumDoc* LumDocCreate(int32_t flags);

// Opens the file behind `stm` as the document `doc`, which must come from LumNewDoc. The document reads its
// objects from `stm`. `header` is the text at the start of the file, or null for "%PDF-".
//
// For a linearized file, pass the two positions that PDLinearOpen returns, otherwise 0. `xrefPosition` is the
// position of the newest cross-reference section. `lazyPosition` is the position of the cross-reference lines
// in the main section, which are only read when their objects are needed.
VELX_API void LumDocOpen(LumDoc* doc, RTStm* stm, const char* header, RTBool repairAllowed,
                         int32_t xrefPosition, int32_t lazyPosition);

struct LumDocOpenParams {
    uint32_t size = sizeof(LumDocOpenParams);
    int32_t flags = 0;                  // kLumOpenRepair or 0
    const RTFileSys* fileSys = nullptr; // null for the default one
    RTPath* path = nullptr;
    const char* header = nullptr; // null for "%PDF-"
};
VELX_API LumDoc* LumDocOpenWithParams(const LumDocOpenParams* params);

VELX_API void LumDocDispose(LumDoc* doc); // leaves the stream of the file open
VELX_API void LumDocClose(LumDoc* doc);   // also closes the stream of the file

// Returns the indirect object with this number, or null if there is none.
VELX_API LumObj LumDocGetObject(LumDoc* doc, int32_t number);

VELX_API LumObj LumDocGetRoot(LumDoc* doc);
VELX_API void LumDocSetRoot(LumDoc* doc, LumObj root);
VELX_API LumObj LumDocGetInfoDict(LumDoc* doc);
VELX_API void LumDocSetInfoDict(LumDoc* doc, LumObj info);
VELX_API LumObj LumDocGetEncryptDict(LumDoc* doc);
VELX_API void LumDocSetEncryptDict(LumDoc* doc, LumObj encrypt);

VELX_API void LumDocGetVersion(LumDoc* doc, int16_t* major, int16_t* minor);
VELX_API void LumDocSetMinorVersion(LumDoc* doc, int16_t minor); // never lowers the version

VELX_API RTBool LumDocIsDirty(LumDoc* doc);
VELX_API void LumDocSetDirty(LumDoc* doc, RTBool dirty);
VELX_API RTBool LumDocWasRebuilt(LumDoc* doc);
// Returns the number of cross-reference sections in the file. Each incremental save adds one. A linearized
// file has two from the start, and a repaired file has none.
VELX_API int32_t LumDocGetAddendaCount(LumDoc* doc);

VELX_API RTStm* LumDocGetStm(LumDoc* doc);
VELX_API void LumDocSetStm(LumDoc* doc, RTStm* stm);

// Reads the file identifier: the first and the second string of the array ID in the trailer. Each pointer can
// be null. Returns false if the file has no identifier.
VELX_API RTBool LumDocGetID(LumDoc* doc, const uint8_t** second, const uint8_t** first, int32_t* secondLength,
                            int32_t* firstLength);
VELX_API void LumDocSetID(LumDoc* doc, const void* second, const void* first, int32_t secondLength,
                          int32_t firstLength);

// LumDocSetDamageProc makes a document tolerate damaged objects. Instead of raising an error, the document
// then uses the readable part of such an object, or null. When a damaged object is first read, `procedure` is
// called with its number and the error.
using LumDamageProc = void (*)(LumDoc* doc, int32_t number, RTErrorCode error);
void LumDocSetDamageProc(LumDoc* doc, LumDamageProc procedure);
// Returns whether an object, or the object that contains it, was damaged when it was read.
bool LumObjIsDamaged(LumObj obj);
// Returns whether `obj` reads as null because the object does not exist or could not be read at all.
bool LumObjIsLost(LumObj obj);

// These functions read and set a pointer that the owner of the document can use for any purpose. The document
// model stores the document's PDDoc there.
VELX_API void* LumDocGetClientDoc(LumDoc* doc);
VELX_API void LumDocSetClientDoc(LumDoc* doc, void* client);
// Returns a number that no other document ever gets, for example for the keys of caches.
VELX_API int32_t LumDocGetSerialNum(LumDoc* doc);
