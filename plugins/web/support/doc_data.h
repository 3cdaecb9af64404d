// Data that a plug-in attaches to the viewer's documents, under two keys. The plug-in removes it when a
// document closes.
#pragma once

#include "support/types.h"

struct UIDoc;

// Keeps a copy. Returns false when there is no memory; what was there is gone then.
bool PlugSupDocDataSet(UIDoc* doc, RTAtom first, RTAtom second, const void* data, int32_t length);
void* PlugSupDocDataGet(UIDoc* doc, RTAtom first, RTAtom second); // valid until it is replaced or removed
bool PlugSupDocDataRemove(UIDoc* doc, RTAtom first, RTAtom second);
void PlugSupDocDataFreeAll();
