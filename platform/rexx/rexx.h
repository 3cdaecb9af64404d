// Function libraries for REXX scripts. The interpreter is Regina; its own header stays in this folder,
// because its type names clash with the platform's.
//
//     RexxStatus Greet(RexxCall& call) {
//         return call.Count() == 1 ? call.Return("Hello, " + std::string(call.Text(0))) : kRexxIncorrectCall;
//     }
//     REXX_EXPORT(GREET, Greet)
//
// A script loads that with `call RxFuncAdd 'Greet', 'SAMPLE', 'Greet'`. The library's line in
// CMakeLists.txt is rexx_library(sample FOLDER path); test_rexx.h runs scripts in tests.
// Texts are counted bytes in the process code page, and may hold zeros.
#pragma once

#include "platform/control/api.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

// The interpreter's RXSTRING. An omitted argument has no pointer.
struct RexxString {
    unsigned long length;
    char* data;
};

enum RexxStatus { kRexxDone = 0, kRexxIncorrectCall = 40 }; // the second raises the script's error 40

// One call of an external function. Its result is the empty text until one is set.
class VELX_TYPE RexxCall {
public:
    RexxCall(const char* name, size_t count, const RexxString* arguments, RexxString* result);

    std::string_view Name() const { return name_; } // in upper case
    size_t Count() const { return count_; }
    bool Given(size_t index) const { return index < count_ && arguments_[index].data; }
    std::string_view Text(size_t index) const; // empty if it is not given

    // Sets the result, of any length. Returns kRexxDone unless memory is short.
    RexxStatus Return(std::string_view text);

private:
    const char* name_;
    size_t count_;
    const RexxString* arguments_;
    RexxString* result_;
    RexxString area_; // what the interpreter offered for the result
};

using RexxFunction = RexxStatus (*)(RexxCall& call);
using RexxHandler = unsigned long (*)(const char* name, unsigned long count, RexxString* arguments,
                                      const char* queue, RexxString* result);

// Calls a function for the interpreter. An exception becomes an incorrect call.
VELX_TYPE unsigned long CallRexxFunction(RexxFunction function, RexxCall call) noexcept;

template <RexxFunction function>
unsigned long RexxEntry(const char* name, unsigned long count, RexxString* arguments, const char*,
                        RexxString* result) {
    return CallRexxFunction(function, RexxCall(name, count, arguments, result));
}

// Exports a function from its library, under a name in upper case.
#define REXX_EXPORT(NAME, function)                                                                          \
    VELX_API unsigned long NAME(const char* name, unsigned long count, platform::RexxString* arguments,      \
                                const char* queue, platform::RexxString* result) {                           \
        return platform::RexxEntry<function>(name, count, arguments, queue, result);                         \
    }

// These return the interpreter's code, 0 for success. Case matters in none of the names.
VELX_TYPE int RegisterRexxFunction(const char* name, RexxHandler handler); // RexxEntry<function>
VELX_TYPE int RegisterRexxFunction(const char* name, const char* module, const char* entry);
VELX_TYPE int DeregisterRexxFunction(const char* name);

// The variables of the script that is calling. A direct name is taken as it stands, and must be in
// upper case up to its first period. A symbolic one is read as the script would: folded to upper
// case, and with the values of its tails.
enum class RexxName { kDirect, kSymbolic };
enum class RexxVariable { kKnown, kNew, kBadName, kFailed }; // kNew: it had no value

VELX_TYPE RexxVariable SetRexxVariable(RexxName kind, std::string_view name, std::string_view value);
// The value is empty unless the answer is kKnown.
VELX_TYPE RexxVariable FetchRexxVariable(RexxName kind, std::string_view name, std::string* value);

// In a script, a character from outside that the code page lacks is "?". KeepOriginal remembers a text that
// has lost characters. For a part of one, OriginalOf returns a text that is shown with all of them
// (shown_names.h), for any other text the same.
VELX_TYPE void KeepOriginal(std::string_view utf8, std::string_view text);
VELX_TYPE std::string OriginalOf(const std::string& text);

// For a function of a script: the wait ends early if the user halts the script.
VELX_TYPE void WaitUnlessHalted(uint32_t milliseconds);

struct RexxOutcome {
    int error = 0;                     // the number of the error that ended the script, or 0
    std::optional<std::string> result; // of its EXIT or RETURN
};

// Runs a script as a command. What it says and pulls is UTF-8 on the standard streams; errors are reported on
// standard error under `name`. A function that is not registered is error 43, never a command of the host.
VELX_TYPE RexxOutcome RunRexx(const std::string& name, std::string_view source, std::string_view arguments);

} // namespace platform
