// Identifies fonts, so that equal fonts share their cached data.
//
// A font is known by its XUID, its UniqueID, or a number that the font services derive, always
// together with its format. Equal keys get one small number, an id, under which everything
// about the font is cached; the id is valid as long as it is referenced, and is never reused,
// not even as the serial number of a font record.
#pragma once

#include "support/types.h"

#include <cstdint>
#include <vector>

enum FEFontType : uint8_t { kFEComposed = 0, kFEType1 = 1, kFECIDType1 = 9, kFETrueType = 42 };

struct FEKey {
    enum Kind { kNone, kXUID, kUniqueID, kClient };

    Kind kind = kNone;
    FEFontType type = kFEComposed;
    std::vector<int32_t> values; // the XUID's, the UniqueID, or the client's

    auto operator<=>(const FEKey&) const = default;
};

// The id of a key, with its reference count incremented. `name` is kept for FEInstExists.
int32_t FEFontLookup(const FEKey& key, RTAtom name);
void FEKeyRetain(int32_t id);
void FEKeyRelease(int32_t id);

// The id of a key, for as long as this lives.
class FEHeldID {
public:
    explicit FEHeldID(const FEKey& key) : id_(FEFontLookup(key, kNoAtom)) {}
    ~FEHeldID() { FEKeyRelease(id_); }
    FEHeldID(const FEHeldID&) = delete;
    FEHeldID& operator=(const FEHeldID&) = delete;

    operator int32_t() const { return id_; }

private:
    const int32_t id_;
};

// The key of an id that is in use, otherwise null.
const FEKey* FEInstGetKey(int32_t id);

// False when a font of another name has this UniqueID already, which happens: the font
// services then identify the new one by its name.
bool FEInstExists(FEFontType type, int32_t uniqueID, RTAtom name);
