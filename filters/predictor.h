// Row predictors. Images can be compressed better if each sample is replaced by its difference from a
// predicted value. TIFF's predictor 2 uses the sample to the left as the prediction. The PNG predictors have
// five methods, and a byte in front of each row says which one was used.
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

    // Transforms the next piece of data, which may begin and end anywhere in a row. Replaces `data` and
    // `length` by those of the result. Returns false if a PNG row has an unknown method. The result then ends
    // before this row.
    virtual bool Apply(uint8_t** data, int32_t* length) = 0;
};

// Creates a predictor for pieces of up to `largestPiece` bytes. Returns null if the parameters are invalid.
std::unique_ptr<Predictor> PredictorNew(const PredictorParams& params, int32_t largestPiece);

} // namespace filters
