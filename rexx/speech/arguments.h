// Converts the arguments of a script function to the types of the platform.
#pragma once

#include "platform/control/return_codes.h"
#include "platform/rexx/rexx.h"

namespace speech {

// Return codes of the script functions, in addition to those of the platform.
inline constexpr APIRET kWrongArguments = 9991, kVariableNotSet = 9997;

// The most bytes that a script function reads at once. Text arguments must be shorter.
inline constexpr size_t PIPESIZE = 1024;

// The exception for a wrong argument, such as a text instead of a number.
struct WrongArgument {};

class Arguments {
public:
    explicit Arguments(const platform::RexxCall& call) : call_(call) {}

    size_t Count() const { return call_.Count(); }
    std::string_view Data(size_t index) const { return call_.Text(index); } // any bytes, any length
    std::string Text(size_t index) const;
    int32_t Number(size_t index) const; // of 32 bits, signed or unsigned
    uint32_t Unsigned(size_t index) const { return uint32_t(Number(index)); }
    uint32_t NotNegative(size_t index) const;

    // Sets a variable of the script to `value`. The argument with the number `index` contains the variable's
    // name. Returns 0 or kVariableNotSet.
    APIRET Set(size_t index, std::string_view value) const;
    APIRET Set(size_t index, uint32_t value) const { return Set(index, std::to_string(int32_t(value))); }

private:
    int64_t Parse(size_t index) const;

    const platform::RexxCall& call_;
};

} // namespace speech
