// Script functions, such as NetAdd, whose first argument is the code of an object or operation. Each has a
// table of codes.
// Internal to rexx/lan.
#pragma once

#include "rexx/lan/elements.h"

namespace lan {

// The argument of a script function that contains the name of a stem variable. The function reads the
// elements of this variable, or sets them.
//
// `Second` and `SecondAfterCount` both mean the second argument. They differ if this argument is empty, and
// the number of arguments is also wrong: `Second` reports the missing name, and `SecondAfterCount` the wrong
// number.
enum class Stem { Absent, Second, SecondAfterCount, Last };
// Whether a script function stores StemState::counter in element 0 of its stem variable. This is usually the
// number of elements or records that the function has written. It is stored at the end, even if the function
// has failed.
enum class Count { Unset, Set };

struct Operation {
    int32_t code;       // rows with the same code have different numbers of arguments
    size_t least, most; // numbers of arguments, including the code
    Message failure;
    void (*run)(Call& call);
    Stem stem = Stem::Absent;
    Count count = Count::Unset;
};

// Throws IncorrectCall if the script has passed fewer than two arguments, or if the first one, the code, is
// empty.
void RequireCode(const Call& call);

std::string Dispatch(Call& call, std::span<const Operation> operations, Message invalidCode);

// An entry in the tables of the script functions NetGetInfo and NetEnumerate. It tells what the function does
// if its first argument is `code`. The second argument is always the name of the stem variable for the
// result.
struct Query {
    int32_t code;
    size_t least, most;
    Message failure;
    void (*run)(Call& call);
    Count count = Count::Set;
};
std::string Dispatch(Call& call, std::span<const Query> queries, Message invalidCode);

} // namespace lan
