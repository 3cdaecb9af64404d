// Return codes as exceptions, which the functions of the service catch and return.
#pragma once

#include "platform/control/return_codes.h"

#include <optional>

namespace platform::network {

struct VELX_TYPE Refusal {
    APIRET code;
};

inline void Require(bool condition, APIRET otherwise) {
    if (!condition) throw Refusal{otherwise};
}
inline void Check(APIRET code) { Require(code == NO_ERROR, code); }

template <class Record> Record Existing(std::optional<Record> record, APIRET otherwise) {
    Require(record.has_value(), otherwise);
    return std::move(*record);
}

} // namespace platform::network
