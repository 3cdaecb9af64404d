// The user's choice of fonts for text whose own font is neither embedded nor installed.
#pragma once

#include <cstdint>

enum class FSSubstitutes : uint8_t { kSansAndSerif, kSansOnly, kSerifOnly };

// Applies to fonts that are first drawn after the call. The standard fonts, fonts of fixed pitch
// and symbols keep their own substitutes.
void FSSetSubstitutes(FSSubstitutes choice);
