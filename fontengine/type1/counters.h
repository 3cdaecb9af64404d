// Keeps the white space between parallel strokes even.
//
// An ideograph may have ten strokes above each other. Placing each one separately would leave
// gaps of one, two and one pixel where the design has three equal ones. Here a chain of strokes
// is placed as a whole: gaps that are nearly equal get the same number of pixels, as long as
// the chain keeps about its length.
// Internal to fontengine/type1.
#pragma once

#include "support/fixed.h"

#include <utility>
#include <vector>

// A stem of one direction, on the device. The stems run across the axis on which they are
// placed; `from` and `to` say how far the outline follows each of them.
struct FECounterStem {
    Fixed low, high;             // as designed
    Fixed from, to;              // in character units
    Fixed placedLow, placedHigh; // in whole pixels: by itself, then with its counters
    bool placed;                 // where it has to be, from an alignment zone
};

// Two stems that a font has declared to be next to each other, the lower one first.
using FENeighbors = std::pair<int, int>;

// The stems in rising order. `similar`: gaps that differ by less are made equal. `expansion`: how much longer
// a chain may become for it, as a fraction. Counters are between the declared neighbors, or with null between
// all stems that face each other.
void FECounterControl(std::vector<FECounterStem>& stems, Fixed similar, Fixed expansion,
                      const std::vector<FENeighbors>* declared = nullptr);
