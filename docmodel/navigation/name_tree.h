// Name trees: values by byte strings.
//
// A node has either Kids, each with the smallest and largest key below it (Limits), or Names: keys
// and values by turns, the keys in ascending order.
#pragma once

#include "objects/object.h"

// Null when there is no such key.
VELX_API LumObj PDNameTreeLookup(LumObj tree, const void* key, int32_t length);
