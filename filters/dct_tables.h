// The quantizers and Huffman codes that the JPEG encoder chooses from.
// Internal to filters.
#pragma once

#include "filters/dct.h"

#include <span>

namespace filters {

// A Huffman table as in a DHT segment: the number of codes for each length from 1 to 16 bits, and the symbols
// of the codes.
struct DCTHuffmanSpec {
    uint8_t counts[16];
    std::span<const uint8_t> symbols;
};

struct DCTTableChoice {
    bool isChrominance;
    bool isLarge;
    bool isSubsampled; // whether any sampling factor is greater than 1
    Fixed qFactor;
};

// The quantizers for a block, in zigzag order.
struct DCTQuantizers {
    uint8_t written[64];
    uint8_t threshold[64]; // trailing coefficients below this are dropped
};
DCTQuantizers ChooseQuantizers(const DCTTableChoice& choice);

const DCTHuffmanSpec& ChooseDCCodes(const DCTTableChoice& choice);
const DCTHuffmanSpec& ChooseACCodes(const DCTTableChoice& choice);

} // namespace filters
