// Document servers decide where a document lives: in a frame of its own ("default"), in a window that the
// caller has made ("UIWindow"), or inside the window of another program ("EXTERNAL").
//
// An opening picks its server by name (UIDocOpenParams). The server creates a window and calls
// UIDocOpenFromPDDocPrivate, which creates the document and lets the server connect the two.
#pragma once

#include "viewer/doc/doc.h"

struct UIDocPrintParams;

// Any procedure may be null.
struct UIDocServer {
    const char* name = nullptr;
    // After a failure it destroys the window that it made.
    UIDoc* (*openFromPDDocWithParams)(PDDoc* pdDoc, const char* title, UIDocOpenParams* params) = nullptr;
    // Makes the document the owner of its window, and gives that a main view.
    void (*setupUIDoc)(UIDoc* doc) = nullptr;
    void (*closeUIDoc)(UIDoc* doc) = nullptr; // undoes that
    void (*resetName)(UIDoc* doc, const char* title, RTPath* path) = nullptr;
    RTBool (*printPages)(UIDoc* doc, int32_t firstPage, int32_t lastPage, int32_t psLevel, RTBool binaryOK,
                         RTBool shrinkToFit) = nullptr;
    RTBool (*printPagesWithParams)(UIDoc* doc, UIDocPrintParams* params) = nullptr;
    // Moves the windows of the source, which is then closed without closeUIDoc.
    void (*openInPlace)(UIDoc* doc, UIDoc* source) = nullptr;
    // Opens the file that a link leads to.
    UIDoc* (*crossDocLink)(RTPath* path, const RTFileSys* fileSys, UIDocViewDef* destination, UIDoc* source,
                           LumObj action) = nullptr;
};

// What the server "EXTERNAL" needs as creation data. It keeps a copy.
struct UIDocExternalCreateData {
    uint32_t size = sizeof(UIDocExternalCreateData);
    RTWord platformWindow = 0;                 // the other program's
    void (*buttonProc)(RTWord data) = nullptr; // of an extra button in the toolbar
    RTWord buttonData = 0;
    UIDoc* (*linkProc)(RTPath* path, const RTFileSys* fileSys, UIDocViewDef* destination, UIDoc* source,
                       RTWord data) = nullptr; // follows links to other files
    RTWord linkData = 0;
    RTWord reserved[2] = {};
};

// The record stays the caller's and must outlive its documents. It hides earlier ones of its name. Returns
// false when there is no memory.
VELX_API RTBool UIDocRegisterServer(const UIDocServer* server);
VELX_API const UIDocServer* UIDocGetServerByName(const char* name);
VELX_API const UIDocServer* UIDocGetServer(UIDoc* doc);
VELX_API const char* UIDocGetServerType(UIDoc* doc); // its server's name, or "Unknown"
VELX_API void UIDocRegisterBuiltInServers();

// --- For servers ---------------------------------------------------------------------------

VELX_API UIDoc* UIDocOpenFromPDDocPrivate(PDDoc* pdDoc, const char* title, UIDocOpenParams* params,
                                          RTWord serverData);
// Null for a file that is open already.
VELX_API UIDoc* UIDocOpenFromFilePrivate(RTPath* path, const RTFileSys* fileSys, const char* title,
                                         UIDocOpenParams* params, RTWord serverData);

// The procedures of the built-in servers, for other servers to use.
VELX_API void COMMON_SetupUIDoc(UIDoc* doc, UIWindow* window);

VELX_API UIDoc* DEFAULT_OpenFromPDDocWithParams(PDDoc* pdDoc, const char* title, UIDocOpenParams* params);
VELX_API void DEFAULT_SetupUIDoc(UIDoc* doc);
VELX_API void DEFAULT_CloseUIDoc(UIDoc* doc);
VELX_API void DEFAULT_ResetName(UIDoc* doc, const char* title, RTPath* path);
VELX_API void DEFAULT_OpenInPlace(UIDoc* doc, UIDoc* source);
VELX_API UIDoc* DEFAULT_CrossDocLink(RTPath* path, const RTFileSys* fileSys, UIDocViewDef* destination,
                                     UIDoc* source, LumObj action);

VELX_API UIDoc* UIWindow_OpenFromPDDocWithParams(PDDoc* pdDoc, const char* title, UIDocOpenParams* params);
VELX_API void UIWindow_CloseUIDoc(UIDoc* doc);

VELX_API UIDoc* EXTERNAL_OpenFromPDDocWithParams(PDDoc* pdDoc, const char* title, UIDocOpenParams* params);
VELX_API void EXTERNAL_SetupUIDoc(UIDoc* doc);
VELX_API void EXTERNAL_CloseUIDoc(UIDoc* doc);
VELX_API UIDoc* EXTERNAL_CrossDocLink(RTPath* path, const RTFileSys* fileSys, UIDocViewDef* destination,
                                      UIDoc* source, LumObj action);
