// Ids for fonts, so that equal fonts share their cached data.
//
// The key of a font is its XUID, its UniqueID, or some numbers that the font services choose, together with a
// font type. Fonts with equal keys have the same id, except for keys of the kind kNone. An id is valid as
// long as there are references to it. It is never used again afterwards.
#pragma once

#include "support/types.h"

#include <cstdint>
#include <vector>

enum FEFontType : uint8_t { kFEComposed = 0, kFEType1 = 1, kFECIDType1 = 9, kFETrueType = 42 };

struct FEKey {
    enum Kind { kNone, kXUID, kUniqueID, kClient };

    Kind kind = kNone;
    FEFontType type = kFEComposed;
    std::vector<int32_t> values; // the XUID, the UniqueID, or the font services' numbers

    auto operator<=>(const FEKey&) const = default;
};

// Returns the id of `key`, and increments its reference count. For a new key, `name` is stored, too. A key of
// the kind kNone gets a new id at each call.
int32_t FEFontLookup(const FEKey& key, RTAtom name);
void FEKeyRetain(int32_t id);
void FEKeyRelease(int32_t id);

// The id of a font's key (FEKey). The id remains valid as long as this object exists.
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

// Returns the key that belongs to an id, or null if the id is not in use.
const FEKey* FEInstGetKey(int32_t id);

// Whether a font can be identified by this UniqueID. Returns false if a font with another name has the same
// UniqueID, which happens in practice.
bool FEInstExists(FEFontType type, int32_t uniqueID, RTAtom name);
