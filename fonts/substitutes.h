// The user's preference for the fonts that replace missing ones.
#pragma once

#include <cstdint>

enum class FSSubstitutes : uint8_t { SansAndSerif, SansOnly, SerifOnly };

// Sets which kinds of fonts replace missing fonts from now on. This has no effect on missing fonts that are
// standard fonts, symbol fonts or fonts with a fixed pitch.
void FSSetSubstitutes(FSSubstitutes choice);
