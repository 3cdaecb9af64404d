// The plain types that every layer shares.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

// A word that carries a number or an address: client data, server data, values
// of the view classes.
using RTWord = intptr_t;

// Booleans at the interface to plug-ins are 16 bits wide.
using RTBool = int16_t;

// A number that stands for a text; see support/atom.h.
using RTAtom = int16_t;
inline constexpr RTAtom kNoAtom = -1;

// Severity (bits 28-31), area (16-23) and code (0-15); 0 is success.
using RTErrorCode = uint32_t;

// A PDF value, whose words only the object layer looks at: see objects/object.h. It stands
// here because notifications carry it.
struct LumObj {
    uint32_t head = 0;
    uint32_t word = 0;
};

// Whether a record that begins with its own size has a field, and whether a
// procedure slot in it is filled:
//   if (RT_HAS(handler, unload)) handler->unload(...)
#define RT_COVERS(record, field)                                                                             \
    (size_t((record)->size) >=                                                                               \
     offsetof(std::remove_reference_t<decltype(*(record))>, field) + sizeof((record)->field))
#define RT_HAS(record, field) (RT_COVERS(record, field) && (record)->field != nullptr)
