// Page transitions: the effects with which a new page replaces the old one on the screen.
//
// The application keeps one handler for each style of transition. The page view draws the new page into an
// off-screen bitmap, and the handler copies it to the screen piece by piece. A style can have several
// variants, such as "Wipe Left". The handler names them for the user, and creates transition dictionaries
// from these names.
#pragma once

#include "viewer/base/types.h"

struct LumDoc;
struct UITransitionPort; // viewer/view/canvas.h
using PDTrans = LumObj;

// The procedures for one style of transition. The record is not copied when it is registered. Any procedure
// except GetType may be null. `size` is the size of the record in bytes. The record of an older plug-in can
// be shorter, and then lacks the last procedures. Procedures that write to `buffer` return the length of the
// text.
struct UITransHandler {
    int32_t size = sizeof(UITransHandler);
    RTAtom (*GetType)(UITransHandler* handler) = nullptr;
    // Shows the transition by copying `source` to `destination` piece by piece. `duration` is in seconds.
    void (*Execute)(UITransHandler* handler, PDTrans trans, UITransitionPort* source,
                    UITransitionPort* destination, Fixed duration) = nullptr;
    // GetUIName writes the name of the variant that `trans` selects, such as "Wipe Left". GetItemUIName
    // writes the name of the variant with the number `index`, and returns 0 after the last variant.
    int32_t (*GetUIName)(UITransHandler* handler, PDTrans trans, char* buffer, int32_t size) = nullptr;
    int32_t (*GetItemUIName)(UITransHandler* handler, int32_t index, char* buffer, int32_t size) = nullptr;
    // These procedures fill a new transition dictionary. InitTransDict is called first. Then
    // CompleteTransDict stores the parameters of the variant `uiName`.
    void (*InitTransDict)(UITransHandler* handler, LumObj dict) = nullptr;
    void (*CompleteTransDict)(UITransHandler* handler, const char* uiName, LumObj dict) = nullptr;
    // The viewer itself does not use the following procedures. They are for plug-ins with a dialog in which
    // the user edits transitions. GetInstructions and the procedures after it write texts for this dialog to
    // `buffer`.
    void (*DoProperties)(UITransHandler* handler, RTWord argument, PDTrans trans) = nullptr;
    int32_t (*GetInstructions)(UITransHandler* handler, char* buffer, int32_t size) = nullptr;
    int32_t (*GetButtonText)(UITransHandler* handler, char* buffer, int32_t size) = nullptr;
    int32_t (*GetStringOneText)(UITransHandler* handler, char* buffer, int32_t size) = nullptr;
    int32_t (*GetStringTwoText)(UITransHandler* handler, char* buffer, int32_t size) = nullptr;
};

// These functions call the procedure of the same name. They return 0 if `handler` is null or lacks the
// procedure, or after an error. Only an error of Execute is passed on.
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

// Registers the handlers of the built-in styles: R (replace at once), Wipe, Split, Blinds, Box, Glitter,
// Dissolve and Random.
VELX_API void UIAppRegisterBuiltInTransHandlers();

// --- By the names that the user sees ------------------------------------------------------

// UITransEnumerateTransitionNames calls `procedure` for all transitions that the user can choose, such as
// "Wipe Left", until it returns false.
using UITransNameProc = RTBool (*)(UITransHandler* handler, const char* uiName, RTWord clientData);
VELX_API void UITransEnumerateTransitionNames(UITransNameProc procedure, RTWord clientData);
VELX_API UITransHandler* UITransHandlerFromUIName(const char* uiName); // null if there is none

// These functions create a dictionary for the transition `uiName`, such as "Wipe Left". They return
// PDTransNull() if there is no such transition, or after an error.
VELX_API PDTrans UITransCreatePDTransFromLumDocAndUIName(LumDoc* doc, const char* uiName, Fixed duration);
VELX_API PDTrans UITransCreatePDTransFromUIName(PDDoc* doc, const char* uiName, Fixed duration);
