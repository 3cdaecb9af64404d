// File specifications: how a document names other files.
//
// One is a string: "/C/DOCS/A.PDF", a full path of the host such as "/home/me/a.pdf", or "../A.PDF", relative
// to the document's own file. Or it is a dictionary that holds such a string (F) and may name the file system
// that understands it (FS).
//
// A plug-in with a file system of its own registers a handler, which then makes and reads its
// specifications and may open their files itself.
#pragma once

#include "docmodel/docmodel_api.h"

using PDFileSpec = LumObj;

VELX_API RTBool PDFileSpecIsValid(LumObj obj); // a string or a dictionary
// These two raise kErrorBadFileSpec for any other object.
VELX_API PDFileSpec PDFileSpecFromLumObj(LumObj obj);
VELX_API LumObj PDFileSpecGetLumObj(PDFileSpec spec);
VELX_API PDDoc* PDFileSpecGetDoc(PDFileSpec spec);

// The path, released by the caller with that file system (RTFileSysReleasePathName); null when it
// names no file. `relativeTo`: the file from which relative ones start, that of the document.
VELX_API RTPathName PDFileSpecAcquireRTPath(PDFileSpec spec, RTPathName relativeTo);
VELX_API const RTFileSys* PDFileSpecGetFileSys(PDFileSpec spec); // that of the document if it names none
VELX_API RTAtom PDFileSpecGetFileSysName(PDFileSpec spec);
// Its text, in the form that documents have. Returns the full length.
VELX_API int32_t PDFileSpecGetDIPath(PDFileSpec spec, char* buffer, int32_t size);

// A new one for a file; needs kMayChange. Null when the path has no such form.
VELX_API PDFileSpec PDFileSpecNewFromRTPath(PDDoc* doc, const RTFileSys* fileSys, RTPathName path,
                                            RTPathName relativeTo);
VELX_API PDFileSpec PDFileSpecNewFromDIPath(PDDoc* doc, const RTFileSys* fileSys, const char* text);

// Lets a handler open the file that an action names. False if none did.
VELX_API RTBool PDLaunchAction(PDDoc* doc, LumObj action);

// The procedures may be null or lie beyond `size`.
struct PDFileSpecHandler {
    int32_t size = sizeof(PDFileSpecHandler);
    PDFileSpec (*newFromPath)(RTWord clientData, PDDoc* doc, RTPathName path,
                              RTPathName relativeTo) = nullptr;
    RTPathName (*acquirePath)(RTWord clientData, RTPathName relativeTo, PDFileSpec spec) = nullptr;
    RTBool (*launch)(RTWord clientData, PDDoc* doc, LumObj action) = nullptr;
};

// For specifications with this FS entry in documents of the file system (null: the default one). A later
// handler for the same key replaces the earlier one. The caller keeps ownership of the record.
VELX_API void PDRegisterFileSpecHandlerByName(RTAtom name, const RTFileSys* fileSys,
                                              const PDFileSpecHandler* handler, RTWord clientData);
VELX_API void PDRegisterFileSpecHandler(const RTFileSys* fileSys, const PDFileSpecHandler* handler,
                                        RTWord clientData); // by the file system's own name
VELX_API void PDInitFileSpecMgr();                          // forgets all handlers

// For the object layer, which finds stream data in other files with it.
VELX_API void PDFileSysAndPathFromLumObj(LumObj spec, const RTFileSys** fileSys, RTPathName* path);
