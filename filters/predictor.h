// Row predictors: rows compress better when each sample is replaced by its difference
// from the value that its neighbors predict. TIFF's predictor 2 looks to the left; the PNG
// predictors choose one of five ways for each row and say which in a byte before it.
// Internal to filters.
#pragma once

#include "support/memory.h"

#include <memory>

namespace filters {

struct PredictorParams {
    bool encode = false;
    int32_t predictor = 1; // 0, 1: none; 2: TIFF; 10 to 15: PNG
    int32_t columns = 1;
    int32_t colors = 1;
    int32_t bitsPerComponent = 8;
};

struct Predictor : RTAllocated {
    virtual ~Predictor() = default;

    // Transforms the next piece of data, which may begin and end anywhere in a row.
    // Sets where the result lies and how long it is. False when a PNG row is of no known
    // kind: the result ends before it.
    virtual bool Apply(uint8_t** data, int32_t* length) = 0;
};

// Null when there can be no such rows. No piece will be longer than `largestPiece`.
std::unique_ptr<Predictor> PredictorNew(const PredictorParams& params, int32_t largestPiece);

} // namespace filters
