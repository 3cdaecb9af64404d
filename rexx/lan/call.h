// One call of a function: its arguments, its stem, and the ways in which it can end.
//
// A function returns its result text. It may also end early, by throwing a Refusal with a return code
// (Check, Require), an Answer with the whole result, or IncorrectCall. Nothing is kept between calls.
// Internal to rexx/lan.
#pragma once

#include "platform/control/text/code_page.h"
#include "platform/network/network.h"
#include "platform/network/refusal.h"
#include "platform/rexx/rexx.h"
#include "rexx/lan/catalog.h"

#include <tuple>

namespace lan {

using namespace platform::network;
using platform::OriginalOf; // for passwords
using platform::Upper;

struct IncorrectCall {}; // the script's error 40
struct Answer {
    std::string text;
};

[[noreturn]] inline void setWrongParms() { throw Answer{getMessage(kWrongParameters)}; }
[[noreturn]] inline void setNoStem() { throw Answer{getMessage(kNoStem)}; }

inline constexpr char kSuccess[] = "0";

// White space, a sign, and digits up to the first other character. A text without any is 0.
int32_t NumberOf(Text text);
std::string Cut(Text text, size_t longest); // never inside a character

// A stem variable. Tails are folded to upper case; a name that the interpreter refuses is an incorrect call.
class StemState {
public:
    void initStem(Text name);

    std::string getStemData(Text tail) const;  // empty if it is not set
    std::string getStemValue(Text tail) const; // the same, up to a zero byte
    int32_t Number(Text tail, int32_t otherwise) const;
    // How many entries the stem says it has; a negative number stands for `most`. More than that are refused,
    // because a list is never cut.
    size_t Entries(Text tail, size_t most) const;

    // Values are cut to 4,095 bytes.
    void setStemNext(Text value);                 // counts, and sets the element of that number
    void setStemNamed(Text value, Text name);     // counts, and sets the named element
    void setStemField(Text value, Text name);     // sets COUNTER.NAME
    void setStemFieldData(Text value, Text name); // the same with any bytes
    void setStemCount();                          // sets element 0 to the counter
    void Set(Text tail, Text value);

    int counter = 0;

private:
    std::string NameOf(Text tail) const;

    std::string name_;
};

class Call {
public:
    explicit Call(const platform::RexxCall& call) : call_(call) {}

    size_t Count() const { return call_.Count(); }
    std::string operator[](size_t index) const; // empty if it is left out
    int32_t Number(size_t index) const { return NumberOf((*this)[index]); }

    StemState stem;

private:
    const platform::RexxCall& call_;
};

// Calls a platform function that returns its result through its last parameter, and returns that result.
template <class Code, class... Parameters, class... Arguments>
auto Get(Code (*function)(Parameters...), const Arguments&... arguments) {
    std::remove_pointer_t<std::tuple_element_t<sizeof...(Arguments), std::tuple<Parameters...>>> result = {};
    Check(function(arguments..., &result));
    return result;
}

// The code with which `work` was refused, or 0.
template <class Work> APIRET CodeOf(Work work) {
    try {
        work();
        return NO_ERROR;
    } catch (const Refusal& refusal) {
        return refusal.code;
    } catch (const std::bad_alloc&) {
        return ERROR_NOT_ENOUGH_MEMORY;
    }
}

// The same, and element 0 gets the counter whatever the code.
template <class Work> APIRET Counted(StemState& stem, Work work) {
    const APIRET code = CodeOf(work);
    stem.setStemCount();
    return code;
}

inline std::string ResultOf(APIRET code, Message failure) {
    return code ? formatCodeMessage(failure, code) : kSuccess;
}

// Ends the call with that message unless the code is 0.
inline void Insist(APIRET code, Message failure) {
    if (code) throw Answer{formatCodeMessage(failure, code)};
}

// For read-modify-write operations: no change by another script is lost in between.
inline void Together(const std::function<void()>& work) { Check(NetChangeTogether(work)); }

#define FUNCTION(name, exported, ordinal, signature) std::string name(Call& call);
#include "rexx/lan/function_list.h"
#undef FUNCTION

} // namespace lan
