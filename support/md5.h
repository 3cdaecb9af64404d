// The MD5 message digest of RFC 1321.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

struct MD5Context {
    uint32_t state[4];
    uint32_t count[2]; // number of bits so far, low word first
    uint8_t buffer[64];
};

VELX_API void MD5Init(MD5Context* context);
VELX_API void MD5Update(MD5Context* context, const void* bytes, uint32_t length);
VELX_API void MD5Final(uint8_t digest[16], MD5Context* context); // clears the context

// These functions do the same as MD5Init, MD5Update and MD5Final, but always have the context as the first
// parameter.
inline void MD5DigestInit(MD5Context* context) { MD5Init(context); }
inline void MD5DigestUpdate(MD5Context* context, const void* bytes, uint32_t length) {
    MD5Update(context, bytes, length);
}
inline void MD5DigestFinal(MD5Context* context, uint8_t digest[16]) { MD5Final(digest, context); }
