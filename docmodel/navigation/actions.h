// Actions: what happens when a link or a bookmark is activated.
//
// An action is a dictionary whose entry S says what it does: go to a view of this document (GoTo) or of
// another file (GoToR), start something (Launch), follow an article (Thread), or something that a plug-in
// handles. A destination (an array, a name or a string) can replace a GoTo action.
#pragma once

#include "docmodel/navigation/articles.h"
#include "docmodel/navigation/destinations.h"
#include "docmodel/navigation/file_spec.h"

using PDAction = LumObj;

VELX_API RTBool PDActionIsValid(PDAction action);
VELX_API LumObj PDActionGetLumObj(PDAction action); // null if the action isn't valid
VELX_API PDAction PDActionFromLumObj(LumObj obj);   // raises kErrorBadAction if it isn't valid
VELX_API RTBool PDActionEqual(PDAction a, PDAction b);

VELX_API RTAtom PDActionGetSubtype(PDAction action); // atom::GoTo...; kNoAtom if none
VELX_API PDViewDest PDActionGetDest(PDAction action);
VELX_API PDFileSpec PDActionGetFileSpec(PDAction action);

// PDActionHasNamedDest returns whether a GoTo or GoToR dictionary leads to a named destination.
// PDActionGetDestinationName copies the name of this destination to `buffer`, as PDDocGetInfo does.
VELX_API RTBool PDActionHasNamedDest(PDAction action);
VELX_API int32_t PDActionGetDestinationName(PDAction action, char* buffer, int32_t size);

// These functions return the article thread and the bead to which a Thread action leads, or null.
VELX_API PDThread PDActionGetThread(PDAction action, PDDoc* doc);
VELX_API PDBead PDActionGetBead(PDAction action, PDThread thread);

// Reads the objects of an action, except for its destination, and so requests their data if the file is still
// arriving.
VELX_API void PDActionPreload(PDAction action);

// Returns the action of a link or bookmark: its entry Dest, or else its entry A.
PDAction LumDictGetAction(LumObj dict);
