// Action handlers, which perform the actions of links, bookmarks and pages.
//
// The application keeps one handler for each type of action, and UIDocPerformAction calls it. A plug-in may
// add a type or replace a built-in one.
#pragma once

#include "support/files/file.h"
#include "viewer/base/action_effect.h"
#include "viewer/base/types.h"

#include <string>

using PDAction = LumObj;

// The procedures of an action handler. The code that registers the record keeps ownership of it. The viewer
// calls only `effect` and `perform`. The other procedures are for programs that edit actions.
struct UIActionHandlerProcs {
    int32_t size = sizeof(UIActionHandlerProcs);
    void (*perform)(RTWord handlerData, PDAction action, UIDoc* doc) = nullptr;
    void (*properties)(PDAction action, UIDoc* doc) = nullptr;
    void (*fillNewAction)(PDAction action, UIDoc* doc) = nullptr;
    int32_t (*instructionsText)(char* buffer, int32_t size) = nullptr;
    int32_t (*buttonText)(char* buffer, int32_t size) = nullptr;
    int32_t (*helpText)(char* buffer, int32_t size) = nullptr;
    int32_t (*description)(PDAction action, char* buffer, int32_t size) = nullptr;
    // Returns what `action` would do outside its document, and stores the address, file or command in
    // `target`. Unless the result is kEffectInside, the action is performed only if the user has caused it.
    // If this procedure is null, all actions of this type are performed only if the user has caused them.
    UIActionEffect (*effect)(PDAction action, UIDoc* doc, char* target, int32_t size) = nullptr;
};

struct UIActionHandler {
    const UIActionHandlerProcs* procs = nullptr;
    RTAtom type = kNoAtom;
    std::string uiName;
    RTWord handlerData = 0;
};

VELX_API RTAtom UIActionHandlerGetType(UIActionHandler* handler);
VELX_API const char* UIActionHandlerGetUIName(UIActionHandler* handler);
VELX_API const UIActionHandlerProcs* UIActionHandlerGetProcs(UIActionHandler* handler);
VELX_API RTWord UIActionHandlerGetHandlerObj(UIActionHandler* handler);

// Registers the handlers for the actions GoTo, GoToR, Launch, Thread, Hide and Named.
VELX_API void UIAppRegisterBuiltInActionHandlers();

// --- The files that actions name ----------------------------------------------------------
//
// The output parameters of these functions may be null. Texts are cut to the size of their buffers. Errors
// are shown to the user.

// Returns the name and the path of the file that an action names. The caller must release the path through
// `fileSys`. Returns false if the action names no file.
VELX_API RTBool GetOpenFileInfo(UIDoc* doc, PDAction action, char* buffer, int32_t size, RTPathName* path,
                                const RTFileSys** fileSys);
// Returns the entries of a Launch action's Win dictionary. Returns false if that is missing or malformed.
VELX_API RTBool GetWinOpenFileInfo(UIDoc* doc, PDAction action, char* file, int32_t fileSize, char* directory,
                                   int32_t directorySize, char* operation, int32_t operationSize,
                                   char* parameters, int32_t parametersSize);

// Shortens a path in place to `maxLength` bytes. For example, C:\a\b\c\file.pdf becomes C:\...\file.pdf. The
// text before `start` is kept.
VELX_API void ShortenPath(char* path, int32_t maxLength, char separator, int32_t start);
