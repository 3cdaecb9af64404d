// The arguments of a script function, as the platform calls want them.
#pragma once

#include "platform/control/return_codes.h"
#include "platform/rexx/rexx.h"

namespace speech {

// The return codes that functions add to those of the platform.
inline constexpr APIRET kWrongArguments = 9991, kVariableNotSet = 9997;

inline constexpr size_t PIPESIZE = 1024; // the most that is read at once; a text argument is shorter

// Thrown for a text that is too long and for a number that is none, before anything is done with them.
struct WrongArgument {};

class Arguments {
public:
    explicit Arguments(const platform::RexxCall& call) : call_(call) {}

    size_t Count() const { return call_.Count(); }
    std::string_view Data(size_t index) const { return call_.Text(index); } // any bytes, any length
    std::string Text(size_t index) const;
    int32_t Number(size_t index) const; // 32 bits, signed or not
    uint32_t Unsigned(size_t index) const { return uint32_t(Number(index)); }
    uint32_t NotNegative(size_t index) const;

    // Sets the variable that an argument names. Returns 0 or kVariableNotSet.
    APIRET Set(size_t index, std::string_view value) const;
    APIRET Set(size_t index, uint32_t value) const { return Set(index, std::to_string(int32_t(value))); }

private:
    int64_t Parse(size_t index) const;

    const platform::RexxCall& call_;
};

} // namespace speech
