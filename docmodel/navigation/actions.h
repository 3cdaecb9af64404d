// Actions: what happens when a link or a bookmark is activated.
//
// One is a dictionary whose S says what it does: go to a view of this document (GoTo) or of
// another file (GoToR), start something (Launch), follow an article (Thread), and others that
// plug-ins know. A destination alone, an array, a name or a string, means GoTo.
#pragma once

#include "docmodel/navigation/articles.h"
#include "docmodel/navigation/destinations.h"
#include "docmodel/navigation/file_spec.h"

using PDAction = LumObj;

VELX_API RTBool PDActionIsValid(PDAction action);
VELX_API LumObj PDActionGetLumObj(PDAction action); // null when it isn't valid
VELX_API PDAction PDActionFromLumObj(LumObj obj);   // raises kErrorBadAction
VELX_API RTBool PDActionEqual(PDAction a, PDAction b);

VELX_API RTAtom PDActionGetSubtype(PDAction action); // atom::GoTo...; kNoAtom if none
VELX_API PDViewDest PDActionGetDest(PDAction action);
VELX_API PDFileSpec PDActionGetFileSpec(PDAction action);

// Of a GoTo or GoToR dictionary whose destination has a name: that name.
VELX_API RTBool PDActionHasNamedDest(PDAction action);
VELX_API int32_t PDActionGetDestinationName(PDAction action, char* buffer, int32_t size);

// For a Thread action. The thread is null if no thread has the requested title.
VELX_API PDThread PDActionGetThread(PDAction action, PDDoc* doc);
VELX_API PDBead PDActionGetBead(PDAction action, PDThread thread);

// Reads the objects of the action, so that those of an arriving file are there when it is needed.
VELX_API void PDActionPreload(PDAction action);

// The action of a link or bookmark: its Dest, otherwise its A.
PDAction LumDictGetAction(LumObj dict);
