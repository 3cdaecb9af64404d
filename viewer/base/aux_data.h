// Data that arrives for a document from outside, such as form data or highlights from a browser, goes
// to the plug-in that has registered for its type.
#pragma once

#include "viewer/base/types.h"

struct RTExtension;

// Ends the type of data that another server than the document's has sent. Without a handler for that type, it
// goes to the handler of the plain one.
inline constexpr char kAuxDataFromElsewhere[] = " from elsewhere";
// Stands before that, or at the end, if the document may have newer data, as when the reader returns to it.
inline constexpr char kAuxDataOfBefore[] = " of before";

struct UIAuxDataHandler { // kept by pointer
    int32_t size = sizeof(UIAuxDataHandler);
    RTBool (*perform)(RTAtom type, void* data, int32_t length, UIDoc* doc) = nullptr; // true: accepted
};

// False when the type has a handler already.
VELX_API RTBool UIRegisterAuxDataHandler(RTExtension* owner, RTAtom type, UIAuxDataHandler* handler);
// False unless this is the handler of the type.
VELX_API RTBool UIUnregisterAuxDataHandler(RTExtension* owner, RTAtom type, UIAuxDataHandler* handler);

VELX_API UIAuxDataHandler* UIAppFindAuxDataHandler(RTAtom type);
VELX_API RTBool UIHasAuxDataHandler(RTAtom type);
VELX_API RTBool UIDocSendAuxData(UIDoc* doc, RTAtom type, void* data, int32_t length);
