// Document servers decide where a document lives: in a frame of its own ("default"), in a window that the
// caller has made ("UIWindow"), or inside the window of another program ("EXTERNAL").
//
// UIDocOpenParams names the server. The server creates or chooses a window and calls
// UIDocOpenFromPDDocPrivate, which creates the document and lets the server connect the two.
#pragma once

#include "viewer/doc/doc.h"

struct UIDocPrintParams;

// A document server: the procedures that create and manage the windows of documents, and print documents. Any
// procedure may be null.
struct UIDocServer {
    const char* name = nullptr;
    // Opens `pdDoc` as a document in a new window, or in an existing one. If this fails, the procedure
    // destroys the window that it has created.
    UIDoc* (*openFromPDDocWithParams)(PDDoc* pdDoc, const char* title, UIDocOpenParams* params) = nullptr;
    // Makes the document the owner of its window, and gives the window a main view if it has none.
    void (*setupUIDoc)(UIDoc* doc) = nullptr;
    void (*closeUIDoc)(UIDoc* doc) = nullptr; // removes the document from its window
    void (*resetName)(UIDoc* doc, const char* title, RTPath* path) = nullptr;
    RTBool (*printPages)(UIDoc* doc, int32_t firstPage, int32_t lastPage, int32_t psLevel, RTBool binaryOK,
                         RTBool shrinkToFit) = nullptr;
    RTBool (*printPagesWithParams)(UIDoc* doc, UIDocPrintParams* params) = nullptr;
    // Moves the window of `source` to `doc`. Then `source` is closed without a call of closeUIDoc.
    void (*openInPlace)(UIDoc* doc, UIDoc* source) = nullptr;
    // Opens the file to which a link in `source` leads.
    UIDoc* (*crossDocLink)(RTPath* path, const RTFileSys* fileSys, UIDocViewDef* destination, UIDoc* source,
                           LumObj action) = nullptr;
};

// The creation data for the document server "EXTERNAL", for a document in another program's window. The
// server keeps a copy.
struct UIDocExternalCreateData {
    uint32_t size = sizeof(UIDocExternalCreateData);
    RTWord platformWindow = 0;                 // the window of the other program
    void (*buttonProc)(RTWord data) = nullptr; // called for an extra button in the toolbar
    RTWord buttonData = 0;
    UIDoc* (*linkProc)(RTPath* path, const RTFileSys* fileSys, UIDocViewDef* destination, UIDoc* source,
                       RTWord data) = nullptr; // follows links to other files
    RTWord linkData = 0;
    RTWord reserved[2] = {};
};

// Registers a document server, which takes precedence over earlier ones with the same name. The record is not
// copied. Returns false if there is not enough memory.
VELX_API RTBool UIDocRegisterServer(const UIDocServer* server);
VELX_API const UIDocServer* UIDocGetServerByName(const char* name);
VELX_API const UIDocServer* UIDocGetServer(UIDoc* doc);
VELX_API const char* UIDocGetServerType(UIDoc* doc); // the name of the document's server, or "Unknown"
VELX_API void UIDocRegisterBuiltInServers();

// --- For servers ---------------------------------------------------------------------------

VELX_API UIDoc* UIDocOpenFromPDDocPrivate(PDDoc* pdDoc, const char* title, UIDocOpenParams* params,
                                          RTWord serverData);
// Called by a document server (UIDocServer). Opens a file and creates a document for it. `serverData` is the
// server's own data for the document, such as its window. Returns null if the file is open already, or if the
// document was closed meanwhile.
VELX_API UIDoc* UIDocOpenFromFilePrivate(RTPath* path, const RTFileSys* fileSys, const char* title,
                                         UIDocOpenParams* params, RTWord serverData);

// Procedures of the built-in document servers, which other servers can use, too. See UIDocServer.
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
