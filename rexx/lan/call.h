// One call of a function by a script: the arguments, the stem variable, and the ways in which the call can
// end.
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
using platform::OriginalOf; // for passwords with characters that the code page lacks
using platform::Upper;

struct IncorrectCall {}; // raises error 40 in the script
struct Answer {
    std::string text;
};

[[noreturn]] inline void setWrongParms() { throw Answer{getMessage(kWrongParameters)}; }
[[noreturn]] inline void setNoStem() { throw Answer{getMessage(kNoStem)}; }

inline constexpr char kSuccess[] = "0";

// Returns the integer at the beginning of a text, or 0 if there is none.
int32_t NumberOf(Text text);
std::string Cut(Text text, size_t longest); // at most `longest` bytes; never splits a character

// A stem variable of the script. `tail` is the part of an element's name after the period. Its case does not
// matter. Throws IncorrectCall if the interpreter refuses a name.
class StemState {
public:
    void initStem(Text name);

    std::string getStemData(Text tail) const;  // the value, or "" if it is not set
    std::string getStemValue(Text tail) const; // the value up to its first zero byte
    int32_t Number(Text tail, int32_t otherwise) const;
    // Returns the number of entries in a list that a script passes. The script stores this number in the
    // element `tail`. A negative number stands for `most`. If the number is above `most`, throws a Refusal,
    // because a list is never truncated.
    size_t Entries(Text tail, size_t most) const;

    // These functions set elements of the stem. Values are truncated to 4095 bytes.
    void setStemNext(Text value);             // increases the counter, and sets the element with that number
    void setStemNamed(Text value, Text name); // increases the counter, and sets the element `name`
    void setStemField(Text value, Text name); // sets the element COUNTER.NAME
    void setStemFieldData(Text value, Text name); // like setStemField, but `value` can contain zero bytes
    void setStemCount();                          // sets the element 0 to the counter
    void Set(Text tail, Text value);

    int counter = 0; // the number of elements that were set so far, which element 0 usually gets

private:
    std::string NameOf(Text tail) const;

    std::string name_;
};

class Call {
public:
    explicit Call(const platform::RexxCall& call) : call_(call) {}

    size_t Count() const { return call_.Count(); }
    std::string operator[](size_t index) const; // empty if the argument is omitted
    int32_t Number(size_t index) const { return NumberOf((*this)[index]); }

    StemState stem;

private:
    const platform::RexxCall& call_;
};

// Calls a platform function, and returns the result that it stores through its last parameter.
template <class Code, class... Parameters, class... Arguments>
auto Get(Code (*function)(Parameters...), const Arguments&... arguments) {
    std::remove_pointer_t<std::tuple_element_t<sizeof...(Arguments), std::tuple<Parameters...>>> result = {};
    Check(function(arguments..., &result));
    return result;
}

// Calls `work` and returns 0. If `work` throws a Refusal, returns its return code. If memory is short,
// returns ERROR_NOT_ENOUGH_MEMORY.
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

// Calls CodeOf with `work`, and returns its result. Also stores StemState::counter in element 0 of the stem,
// even after a failure.
template <class Work> APIRET Counted(StemState& stem, Work work) {
    const APIRET code = CodeOf(work);
    stem.setStemCount();
    return code;
}

inline std::string ResultOf(APIRET code, Message failure) {
    return code ? formatCodeMessage(failure, code) : kSuccess;
}

// Unless `code` is 0, ends the script's call with the message `failure`.
inline void Insist(APIRET code, Message failure) {
    if (code) throw Answer{formatCodeMessage(failure, code)};
}

// Calls `work`, which reads data of the LAN service, changes them, and writes them back. No other process can
// change the data meanwhile.
inline void Together(const std::function<void()>& work) { Check(NetChangeTogether(work)); }

#define FUNCTION(name, exported, ordinal, signature) std::string name(Call& call);
#include "rexx/lan/function_list.h"
#undef FUNCTION

} // namespace lan
