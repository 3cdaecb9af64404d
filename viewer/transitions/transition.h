// Page transitions: the effects with which a new page replaces the old one on the screen.
//
// The application keeps one handler for each style (UIAppRegisterTransHandler). The page view draws the
// new page out of sight, and the handler copies it to the screen piece by piece. A handler also names its
// variants ("Wipe Left") for the user to choose from, and turns such a name into a transition.
#pragma once

#include "viewer/base/types.h"

struct LumDoc;
struct UITransitionPort; // viewer/view/canvas.h
using PDTrans = LumObj;

// The caller keeps ownership of the record. Any procedure may be null or lie beyond `size`. Those that write
// a text return its length.
struct UITransHandler {
    int32_t size = sizeof(UITransHandler);
    RTAtom (*GetType)(UITransHandler* handler) = nullptr;
    // Returns when the destination shows all of the source. The duration is in seconds.
    void (*Execute)(UITransHandler* handler, PDTrans trans, UITransitionPort* source,
                    UITransitionPort* destination, Fixed duration) = nullptr;
    // The name of the variant that a transition uses, and that of each variant; 0 after the last.
    int32_t (*GetUIName)(UITransHandler* handler, PDTrans trans, char* buffer, int32_t size) = nullptr;
    int32_t (*GetItemUIName)(UITransHandler* handler, int32_t index, char* buffer, int32_t size) = nullptr;
    // Called in this order on a new dictionary. The second stores the parameters of the named variant.
    void (*InitTransDict)(UITransHandler* handler, LumObj dict) = nullptr;
    void (*CompleteTransDict)(UITransHandler* handler, const char* uiName, LumObj dict) = nullptr;
    // For an editor.
    void (*DoProperties)(UITransHandler* handler, RTWord argument, PDTrans trans) = nullptr;
    int32_t (*GetInstructions)(UITransHandler* handler, char* buffer, int32_t size) = nullptr;
    int32_t (*GetButtonText)(UITransHandler* handler, char* buffer, int32_t size) = nullptr;
    int32_t (*GetStringOneText)(UITransHandler* handler, char* buffer, int32_t size) = nullptr;
    int32_t (*GetStringTwoText)(UITransHandler* handler, char* buffer, int32_t size) = nullptr;
};

// Each calls its procedure, and returns 0 when the handler is null, lacks it or raises. Only the errors
// of Execute reach the caller.
VELX_API RTAtom UITransHandlerGetType(UITransHandler* handler);
VELX_API void UITransHandlerExecute(UITransHandler* handler, PDTrans trans, UITransitionPort* source,
                                    UITransitionPort* destination, Fixed duration);
VELX_API int32_t UITransHandlerGetUIName(UITransHandler* handler, PDTrans trans, char* buffer, int32_t size);
VELX_API int32_t UITransHandlerGetItemUIName(UITransHandler* handler, int32_t index, char* buffer,
                                             int32_t size);
VELX_API void UITransHandlerInitTransDict(UITransHandler* handler, LumObj dict);
VELX_API void UITransHandlerCompleteTransDict(UITransHandler* handler, const char* uiName, LumObj dict);
VELX_API void UITransHandlerDoProperties(UITransHandler* handler, RTWord argument, PDTrans trans);
VELX_API int32_t UITransHandlerGetInstructions(UITransHandler* handler, char* buffer, int32_t size);
VELX_API int32_t UITransHandlerGetButtonText(UITransHandler* handler, char* buffer, int32_t size);
VELX_API int32_t UITransHandlerGetStringOneText(UITransHandler* handler, char* buffer, int32_t size);
VELX_API int32_t UITransHandlerGetStringTwoText(UITransHandler* handler, char* buffer, int32_t size);

// R (replace at once), Wipe, Split, Blinds, Box, Glitter, Dissolve and Random.
VELX_API void UIAppRegisterBuiltInTransHandlers();

// --- By the names that the user sees ------------------------------------------------------

// Every variant of every handler, until the procedure returns false.
using UITransNameProc = RTBool (*)(UITransHandler* handler, const char* uiName, RTWord clientData);
VELX_API void UITransEnumerateTransitionNames(UITransNameProc procedure, RTWord clientData);
VELX_API UITransHandler* UITransHandlerFromUIName(const char* uiName); // null if there is none

// A new transition dictionary; PDTransNull() if there is none.
VELX_API PDTrans UITransCreatePDTransFromLumDocAndUIName(LumDoc* doc, const char* uiName, Fixed duration);
VELX_API PDTrans UITransCreatePDTransFromUIName(PDDoc* doc, const char* uiName, Fixed duration);
