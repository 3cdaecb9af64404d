// The plain types that every layer shares.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

// An integer that can also hold an address, for data that is only passed on, such as the client data of a
// callback.
using RTWord = intptr_t;

// Booleans at the interface to plug-ins are 16 bits wide.
using RTBool = int16_t;

// A number that stands for a text; see support/atom.h.
using RTAtom = int16_t;
inline constexpr RTAtom kNoAtom = -1;

// An error code. Bits 28 to 31 are the severity, bits 16 to 23 the area of the system, and bits 0 to 15 the
// number of the error. 0 means success.
using RTErrorCode = uint32_t;

// Any PDF value, such as a number or a dictionary. Only the object layer interprets its two words (see
// objects/object.h).
struct LumObj {
    uint32_t head = 0;
    uint32_t word = 0;
};

// Some records begin with their own size, because a plug-in may have been built with an older and shorter
// definition. RT_COVERS tells whether such a record has a field. RT_HAS also checks that the field, a
// procedure, is not null:
//   if (RT_HAS(handler, unload)) handler->unload(...)
#define RT_COVERS(record, field)                                                                             \
    (size_t((record)->size) >=                                                                               \
     offsetof(std::remove_reference_t<decltype(*(record))>, field) + sizeof((record)->field))
#define RT_HAS(record, field) (RT_COVERS(record, field) && (record)->field != nullptr)
