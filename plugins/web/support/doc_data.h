// Data that a plug-in attaches to the viewer's documents, each item under two keys. The plug-in must remove
// its data when a document closes.
#pragma once

#include "support/types.h"

struct UIDoc;

// Stores a copy of the data under the two keys, in place of earlier data. If there is not enough memory,
// removes the earlier data and returns false.
bool PlugSupDocDataSet(UIDoc* doc, RTAtom first, RTAtom second, const void* data, int32_t length);
// Returns the data that is stored under the two keys, or null if there is none. The pointer is valid until
// the data is replaced or removed.
void* PlugSupDocDataGet(UIDoc* doc, RTAtom first, RTAtom second);
bool PlugSupDocDataRemove(UIDoc* doc, RTAtom first, RTAtom second);
void PlugSupDocDataFreeAll();
