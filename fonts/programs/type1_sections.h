// The three parts of a Type 1 program: clear text, the encrypted part in binary, and a trailer of zeros.
// Internal to fonts.
#pragma once

#include "support/memory.h"

#include <cstdint>
#include <span>
#include <vector>

struct FSType1Sections {
    std::vector<uint8_t> text, secret, rest;
};

// Splits a Type 1 program into its parts. The program can be plain or in segments (PFB), and its encrypted
// part can be binary or hexadecimal. If there is no encrypted part, the whole program is in `text`.
FSType1Sections FSSplitType1(std::span<const uint8_t> program);

using FSPlainBytes = std::vector<uint8_t, RTAllocator<uint8_t>>;
inline constexpr uint16_t kFSSecretKey = 55665, kFSGlyphKey = 4330;
// Decrypts a part of a Type 1 program. `key` is kFSSecretKey for the encrypted part of the program, and
// kFSGlyphKey for a glyph or subroutine. The first `skip` bytes are random and left out.
FSPlainBytes FSDecrypt(std::span<const uint8_t> bytes, uint16_t key, size_t skip);
