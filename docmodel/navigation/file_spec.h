// File specifications: how a document names other files.
//
// A file specification is a string, or a dictionary with such a string as its entry F. The string is a path
// such as "/C/DOCS/A.PDF", a Unix path such as "/home/me/a.pdf", or a path relative to the document's file,
// such as "../A.PDF". The entry FS may name the file system that understands the string.
//
// A plug-in with a file system of its own registers a handler, which creates and reads file specifications
// for it, and may open the files itself.
#pragma once

#include "docmodel/docmodel_api.h"

using PDFileSpec = LumObj;

VELX_API RTBool PDFileSpecIsValid(LumObj obj); // whether it is a string or a dictionary
// PDFileSpecFromLumObj and PDFileSpecGetLumObj raise kErrorBadFileSpec if the object is not valid.
VELX_API PDFileSpec PDFileSpecFromLumObj(LumObj obj);
VELX_API LumObj PDFileSpecGetLumObj(PDFileSpec spec);
VELX_API PDDoc* PDFileSpecGetDoc(PDFileSpec spec);

// Returns the path of the file that `spec` names, or null. The caller must release it with
// RTFileSysReleasePathName and the file system of PDFileSpecGetFileSys. Relative paths start from
// `relativeTo`, the path of the document.
VELX_API RTPathName PDFileSpecAcquireRTPath(PDFileSpec spec, RTPathName relativeTo);
VELX_API const RTFileSys* PDFileSpecGetFileSys(PDFileSpec spec); // the file system of the document's own file
VELX_API RTAtom PDFileSpecGetFileSysName(PDFileSpec spec);
// Copies the path in `spec` to `buffer` as the document has it, cut to `size` - 1 bytes and followed by a
// zero byte. Returns the full length of the path.
VELX_API int32_t PDFileSpecGetDIPath(PDFileSpec spec, char* buffer, int32_t size);

// Creates a specification for the file `path`. Raises kErrorNoPermission if the document may not be changed.
// Returns null if the path can't be written as a string.
VELX_API PDFileSpec PDFileSpecNewFromRTPath(PDDoc* doc, const RTFileSys* fileSys, RTPathName path,
                                            RTPathName relativeTo);
VELX_API PDFileSpec PDFileSpecNewFromDIPath(PDDoc* doc, const RTFileSys* fileSys, const char* text);

// Lets a plug-in open the file that `action` names, if the plug-in has registered a PDFileSpecHandler for
// such files. Returns false if no plug-in has opened the file.
VELX_API RTBool PDLaunchAction(PDDoc* doc, LumObj action);

// The procedures of a plug-in for the file specifications of its own file system. Each may be null. If `size`
// is smaller than the record, the last procedures are missing.
struct PDFileSpecHandler {
    int32_t size = sizeof(PDFileSpecHandler);
    PDFileSpec (*newFromPath)(RTWord clientData, PDDoc* doc, RTPathName path,
                              RTPathName relativeTo) = nullptr;
    RTPathName (*acquirePath)(RTWord clientData, RTPathName relativeTo, PDFileSpec spec) = nullptr;
    RTBool (*launch)(RTWord clientData, PDDoc* doc, LumObj action) = nullptr;
};

// Registers the handler of file specifications whose entry FS is `name`, for documents in the file system
// `fileSys`, or in the default file system if that is null. Replaces an earlier handler for the same name and
// file system. The caller must keep the record `handler` as long as it is registered.
VELX_API void PDRegisterFileSpecHandlerByName(RTAtom name, const RTFileSys* fileSys,
                                              const PDFileSpecHandler* handler, RTWord clientData);
VELX_API void PDRegisterFileSpecHandler(const RTFileSys* fileSys, const PDFileSpecHandler* handler,
                                        RTWord clientData); // under the file system's own name
VELX_API void PDInitFileSpecMgr();                          // forgets all handlers

// Stores the file system and the path of the file that `spec` names. Sets `path` to null if there is no such
// file. The caller must release the path. This function is for streams whose data is in an external file.
VELX_API void PDFileSysAndPathFromLumObj(LumObj spec, const RTFileSys** fileSys, RTPathName* path);
