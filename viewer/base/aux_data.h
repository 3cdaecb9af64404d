// Handlers for data that arrives for a document from outside, such as form data or highlights from a browser.
#pragma once

#include "viewer/base/types.h"

struct RTExtension;

// A suffix for the type of data, as in "FDF from elsewhere". It means that the data comes from another web
// server than the document. If there is no handler for the type with this suffix, the suffix is left out.
inline constexpr char kAuxDataFromElsewhere[] = " from elsewhere";
// A suffix for the type of data, as in "FDF of before". It means that the data may be older than what the
// document already contains. For example, this happens if the user has returned to a form in the browser. If
// there is no handler for the type with this suffix, the suffix is left out.
//
// If the data also comes from another web server than the document, the type is "FDF of before from
// elsewhere".
inline constexpr char kAuxDataOfBefore[] = " of before";

struct UIAuxDataHandler { // must remain valid while it is registered
    int32_t size = sizeof(UIAuxDataHandler);
    RTBool (*perform)(RTAtom type, void* data, int32_t length, UIDoc* doc) = nullptr; // true if accepted
};

// Registers `handler` for data of this type, or returns false if the type has a handler already.
VELX_API RTBool UIRegisterAuxDataHandler(RTExtension* owner, RTAtom type, UIAuxDataHandler* handler);
// Removes `handler`, or returns false if it is not registered for data of this type.
VELX_API RTBool UIUnregisterAuxDataHandler(RTExtension* owner, RTAtom type, UIAuxDataHandler* handler);

VELX_API UIAuxDataHandler* UIAppFindAuxDataHandler(RTAtom type);
VELX_API RTBool UIHasAuxDataHandler(RTAtom type);
VELX_API RTBool UIDocSendAuxData(UIDoc* doc, RTAtom type, void* data, int32_t length);
