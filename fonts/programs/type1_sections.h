// The three parts of a Type 1 program as printers take it: clear text, an encrypted part in binary, and a
// trailer of zeros.
// Internal to fonts.
#pragma once

#include "support/memory.h"

#include <cstdint>
#include <span>
#include <vector>

struct FSType1Sections {
    std::vector<uint8_t> text, secret, rest;
};

// Finds them in a program of any form: plain or in segments, the encrypted part binary or in
// hexadecimal. Without an encrypted part all is text.
FSType1Sections FSSplitType1(std::span<const uint8_t> program);

// Decrypts and drops the first `skip` bytes, which are random.
using FSPlainBytes = std::vector<uint8_t, RTAllocator<uint8_t>>;
inline constexpr uint16_t kFSSecretKey = 55665, kFSGlyphKey = 4330;
FSPlainBytes FSDecrypt(std::span<const uint8_t> bytes, uint16_t key, size_t skip);
