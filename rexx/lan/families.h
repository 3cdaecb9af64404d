// The six functions whose first argument is the code of an object or operation. Each is a table of rows.
// Internal to rexx/lan.
#pragma once

#include "rexx/lan/elements.h"

namespace lan {

// Where the stem is, and whether its absence or a wrong number of arguments is reported first.
enum class Stem { kAbsent, kSecond, kSecondAfterCount, kLast };
// Whether element 0 gets the counter at the end, after a failure too.
enum class Count { kUnset, kSet };

struct Operation {
    int32_t code;       // rows with one code differ in their numbers of arguments
    size_t least, most; // the code included
    Message failure;
    void (*run)(Call& call);
    Stem stem = Stem::kAbsent;
    Count count = Count::kUnset;
};

// An incorrect call unless there are a code and one more argument.
void RequireCode(const Call& call);

std::string Dispatch(Call& call, std::span<const Operation> operations, Message invalidCode);

// For NetEnumerate and NetGetInfo, where every code has a stem.
struct Query {
    int32_t code;
    size_t least, most;
    Message failure;
    void (*run)(Call& call);
    Count count = Count::kSet;
};
std::string Dispatch(Call& call, std::span<const Query> queries, Message invalidCode);

} // namespace lan
