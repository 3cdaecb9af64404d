// The quantizers and Huffman codes that the JPEG encoder chooses from.
// Internal to filters.
#pragma once

#include "filters/dct.h"

#include <span>

namespace filters {

// As a DHT segment has it: how many codes have 1 to 16 bits, and what they stand for.
struct DCTHuffmanSpec {
    uint8_t counts[16];
    std::span<const uint8_t> symbols;
};

struct DCTTableChoice {
    bool isChrominance;
    bool isLarge;      // the image
    bool isSubsampled; // the chrominance
    Fixed qFactor;
};

// In the order in which coefficients are coded.
struct DCTQuantizers {
    uint8_t written[64];
    uint8_t threshold[64]; // smaller coefficients after the last one that reaches it are dropped
};
DCTQuantizers ChooseQuantizers(const DCTTableChoice& choice);

const DCTHuffmanSpec& ChooseDCCodes(const DCTTableChoice& choice);
const DCTHuffmanSpec& ChooseACCodes(const DCTTableChoice& choice);

} // namespace filters
