// File specifications: how a document names other files.
//
// A file specification is a string, or a dictionary that has such a string as its entry F. The string is a
// path such as "/C/DOCS/A.PDF", a full path of the host such as "/home/me/a.pdf", or a path relative to the
// document's own file, such as "../A.PDF". The entry FS of the dictionary may name the file system that
// understands the string.
//
// A plug-in with a file system of its own registers a handler. This handler creates and reads the file
// specifications that name files in that file system, and may open these files itself.
#pragma once

#include "docmodel/docmodel_api.h"

using PDFileSpec = LumObj;

VELX_API RTBool PDFileSpecIsValid(LumObj obj); // whether it is a string or a dictionary
// These two functions raise kErrorBadFileSpec if the object is neither a string nor a dictionary.
VELX_API PDFileSpec PDFileSpecFromLumObj(LumObj obj);
VELX_API LumObj PDFileSpecGetLumObj(PDFileSpec spec);
VELX_API PDDoc* PDFileSpecGetDoc(PDFileSpec spec);

// Returns the path of the file that `spec` names, or null if it names none. The caller must release the path
// with the file system of PDFileSpecGetFileSys (RTFileSysReleasePathName). `relativeTo` is the path of the
// document, from which relative paths start.
VELX_API RTPathName PDFileSpecAcquireRTPath(PDFileSpec spec, RTPathName relativeTo);
VELX_API const RTFileSys* PDFileSpecGetFileSys(PDFileSpec spec); // that of the document's own file
VELX_API RTAtom PDFileSpecGetFileSysName(PDFileSpec spec);
// Writes the path to `buffer` as the document has it, cut to `size` - 1 bytes and with a zero byte at the
// end. Returns its full length.
VELX_API int32_t PDFileSpecGetDIPath(PDFileSpec spec, char* buffer, int32_t size);

// Creates a specification for the file `path`. Raises kErrorNoPermission if the document may not be changed.
// Returns null if the path can't be written as a string.
VELX_API PDFileSpec PDFileSpecNewFromRTPath(PDDoc* doc, const RTFileSys* fileSys, RTPathName path,
                                            RTPathName relativeTo);
VELX_API PDFileSpec PDFileSpecNewFromDIPath(PDDoc* doc, const RTFileSys* fileSys, const char* text);

// Lets the handler of a file system open the file that `action` names. Returns false if no handler has opened
// it.
VELX_API RTBool PDLaunchAction(PDDoc* doc, LumObj action);

// The procedures of a plug-in that has its own file system. They create and read the file specifications that
// name files there. Each may be null. If `size` is smaller than the record, the last ones are missing.
struct PDFileSpecHandler {
    int32_t size = sizeof(PDFileSpecHandler);
    PDFileSpec (*newFromPath)(RTWord clientData, PDDoc* doc, RTPathName path,
                              RTPathName relativeTo) = nullptr;
    RTPathName (*acquirePath)(RTWord clientData, RTPathName relativeTo, PDFileSpec spec) = nullptr;
    RTBool (*launch)(RTWord clientData, PDDoc* doc, LumObj action) = nullptr;
};

// Registers the handler of file specifications whose entry FS is `name`, for documents in the file system
// `fileSys` (null: the default one). Replaces the earlier handler for the same two values. The record still
// belongs to the caller, who must keep it.
VELX_API void PDRegisterFileSpecHandlerByName(RTAtom name, const RTFileSys* fileSys,
                                              const PDFileSpecHandler* handler, RTWord clientData);
VELX_API void PDRegisterFileSpecHandler(const RTFileSys* fileSys, const PDFileSpecHandler* handler,
                                        RTWord clientData); // under the file system's own name
VELX_API void PDInitFileSpecMgr();                          // forgets all handlers

// Returns the file that `spec` names. The object layer calls this for a stream whose data is in another file.
VELX_API void PDFileSysAndPathFromLumObj(LumObj spec, const RTFileSys** fileSys, RTPathName* path);
