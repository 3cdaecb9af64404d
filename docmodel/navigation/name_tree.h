// Name trees: maps from byte strings to values.
//
// A node has either Kids, each with the smallest and largest key below it (Limits), or Names: alternating
// keys and values, in ascending order.
#pragma once

#include "objects/object.h"

// Returns the value that `tree` has for `key`, or null if it does not have the key.
VELX_API LumObj PDNameTreeLookup(LumObj tree, const void* key, int32_t length);
