// The user's preference for the fonts that replace missing ones.
#pragma once

#include <cstdint>

enum class FSSubstitutes : uint8_t { SansAndSerif, SansOnly, SerifOnly };

// Sets which kinds of fonts may replace missing ones from now on. Standard fonts, fonts with a fixed pitch
// and symbol fonts are not affected.
void FSSetSubstitutes(FSSubstitutes choice);
