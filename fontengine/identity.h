// Which fonts are the same.
//
// A font is known by its XUID, its UniqueID, or a number that the font services derive,
// always together with its format. Equal keys get one small number, an id, under which
// everything about the font is cached; the number lives as long as somebody holds it and is
// never given again.
// Internal to fontengine.
#pragma once

#include "support/types.h"

#include <cstdint>
#include <vector>

enum FEFontType : uint8_t { kFEComposed = 0, kFEType1 = 1, kFECIDType1 = 9, kFETrueType = 42 };

struct FEKey {
    enum Kind { kNone, kXUID, kUniqueID, kClient };

    Kind kind = kNone;
    FEFontType type = kFEComposed;
    std::vector<int32_t> values; // the XUID's, or one

    bool operator==(const FEKey&) const = default;
};

// The id of a key, with its reference count incremented. `name` is kept for FEInstExists.
int32_t FEFontLookup(const FEKey& key, RTAtom name);
void FEKeyRetain(int32_t id);
void FEKeyRelease(int32_t id);

// The key of an id that somebody holds, else null.
const FEKey* FEInstGetKey(int32_t id);

// False when a font of another name has this UniqueID already, which happens: the font
// services then identify the new one by its name.
bool FEInstExists(FEFontType type, int32_t uniqueID, RTAtom name);
