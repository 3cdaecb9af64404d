// Action handlers: what performs the action of a link, a bookmark or a page.
//
// The application keeps one handler for each type of action (UIAppRegisterActionHandler), and
// UIDocPerformAction calls it. A plug-in may add a type or replace a built-in one.
#pragma once

#include "support/files/file.h"
#include "viewer/base/types.h"

#include <string>

using PDAction = LumObj;

// What an action does to the world outside its document.
enum UIActionEffect : int32_t {
    kEffectUnknown,   // something
    kEffectInside,    // nothing: it goes to another place, or changes what the document shows
    kEffectCommand,   // a command of the menu
    kEffectOpens,     // a web address, a mail, another document
    kEffectStarts,    // a program
    kEffectSends,     // data to an address
    kEffectReads,     // a file of this machine
    kEffectClipboard, // reads or replaces what the user has copied
};

// The record stays the registrant's. The viewer calls only `perform`, and before it `effect`; the rest serves
// an action editor.
struct UIActionHandlerProcs {
    int32_t size = sizeof(UIActionHandlerProcs);
    void (*perform)(RTWord handlerData, PDAction action, UIDoc* doc) = nullptr;
    void (*properties)(PDAction action, UIDoc* doc) = nullptr;
    void (*fillNewAction)(PDAction action, UIDoc* doc) = nullptr;
    int32_t (*instructionsText)(char* buffer, int32_t size) = nullptr;
    int32_t (*buttonText)(char* buffer, int32_t size) = nullptr;
    int32_t (*helpText)(char* buffer, int32_t size) = nullptr;
    int32_t (*description)(PDAction action, char* buffer, int32_t size) = nullptr;
    // What performing it would do, and to what: `target` receives the address, file or command. By itself a
    // document performs only actions that stay inside it. Without this procedure the effect is unknown.
    UIActionEffect (*effect)(PDAction action, UIDoc* doc, char* target, int32_t size) = nullptr;
};

// An entry of the application's registry.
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

// GoTo, GoToR, Launch, Thread, Hide and Named.
VELX_API void UIAppRegisterBuiltInActionHandlers();

// --- The files that actions name ----------------------------------------------------------
//
// Outputs may be null, and texts are cut to their buffers. Errors are shown to the user.

// The file as the document spells it, and its path, which the caller releases with the file system.
// False: the action names none.
VELX_API RTBool GetOpenFileInfo(UIDoc* doc, PDAction action, char* buffer, int32_t size, RTPathName* path,
                                const RTFileSys** fileSys);
// The entries of a Launch action's Win dictionary. False: it has none, or a malformed one.
VELX_API RTBool GetWinOpenFileInfo(UIDoc* doc, PDAction action, char* file, int32_t fileSize, char* directory,
                                   int32_t directorySize, char* operation, int32_t operationSize,
                                   char* parameters, int32_t parametersSize);

// Shortens a path in place to `maxLength` bytes: C:\a\b\c\file.pdf becomes C:\...\file.pdf. The path
// proper begins at `start`; what stands before it is kept.
VELX_API void ShortenPath(char* path, int32_t maxLength, char separator, int32_t start);
