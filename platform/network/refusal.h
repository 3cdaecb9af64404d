// Return codes as exceptions, for work with many steps that ends at the first failure. The functions of the
// service catch these exceptions, and return the code to their caller.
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
