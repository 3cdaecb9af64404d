// Function libraries for REXX scripts. The header of the interpreter, Regina, is used only in this folder,
// because some of its type names are also those of the platform.
//
//     RexxStatus Greet(RexxCall& call) {
//         return call.Count() == 1 ? call.Return("Hello, " + std::string(call.Text(0))) : kRexxIncorrectCall;
//     }
//     REXX_EXPORT(GREET, Greet)
//
// A script loads this function with `call RxFuncAdd 'Greet', 'SAMPLE', 'Greet'`. The line rexx_library(sample
// FOLDER path) in CMakeLists.txt builds the library. Texts are in the process code page, and may contain zero
// bytes.
#pragma once

#include "platform/control/api.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

// A text in the layout of the interpreter's type RXSTRING. `data` is null for an omitted argument.
struct RexxString {
    unsigned long length;
    char* data;
};

enum RexxStatus { kRexxDone = 0, kRexxIncorrectCall = 40 }; // 40 raises error 40 in the script

// One call of an external function. Its result is empty until Return is called.
class VELX_TYPE RexxCall {
public:
    RexxCall(const char* name, size_t count, const RexxString* arguments, RexxString* result);

    std::string_view Name() const { return name_; } // in upper case
    size_t Count() const { return count_; }
    bool Given(size_t index) const { return index < count_ && arguments_[index].data; }
    std::string_view Text(size_t index) const; // empty if it is not given

    // Sets the result of the function. Returns kRexxDone, or kRexxIncorrectCall if there is not enough
    // memory.
    RexxStatus Return(std::string_view text);

private:
    const char* name_;
    size_t count_;
    const RexxString* arguments_;
    RexxString* result_;
    RexxString area_; // the buffer that the interpreter provides for the result
};

using RexxFunction = RexxStatus (*)(RexxCall& call);
using RexxHandler = unsigned long (*)(const char* name, unsigned long count, RexxString* arguments,
                                      const char* queue, RexxString* result);

// Calls `function` and returns its status, or kRexxIncorrectCall if it throws an exception.
VELX_TYPE unsigned long CallRexxFunction(RexxFunction function, RexxCall call) noexcept;

template <RexxFunction function>
unsigned long RexxEntry(const char* name, unsigned long count, RexxString* arguments, const char*,
                        RexxString* result) {
    return CallRexxFunction(function, RexxCall(name, count, arguments, result));
}

// Exports a function from its library under the name NAME, which must be in upper case.
#define REXX_EXPORT(NAME, function)                                                                          \
    VELX_API unsigned long NAME(const char* name, unsigned long count, platform::RexxString* arguments,      \
                                const char* queue, platform::RexxString* result) {                           \
        return platform::RexxEntry<function>(name, count, arguments, queue, result);                         \
    }

// These functions make a function known to scripts, or remove it again. They return the interpreter's return
// code, 0 for success. Names are not case-sensitive.
VELX_TYPE int RegisterRexxFunction(const char* name, RexxHandler handler); // pass RexxEntry<function>
VELX_TYPE int RegisterRexxFunction(const char* name, const char* module, const char* entry);
VELX_TYPE int DeregisterRexxFunction(const char* name);

// How the name of a variable in the calling script is read. A `Direct` name is used unchanged, so it must be
// in upper case up to its first period. A `Symbolic` name is converted as in a script: letters become upper
// case, and each variable behind a period is replaced by its value.
enum class RexxName { Direct, Symbolic };
enum class RexxVariable { Known, New, BadName, Failed }; // New: the variable had no value

VELX_TYPE RexxVariable SetRexxVariable(RexxName kind, std::string_view name, std::string_view value);
// Reads a variable of the calling script. `*value` is empty unless the result is Known.
VELX_TYPE RexxVariable FetchRexxVariable(RexxName kind, std::string_view name, std::string* value);

// A script sees "?" instead of each character that the code page lacks. These functions find the original
// characters again. KeepOriginal remembers the original `utf8` if its conversion to the code page, `text`,
// has lost characters. OriginalOf gets a text from the script, and looks for its original.
//
// If OriginalOf finds the original, it returns an alias: a code that stands for the original (shown_names.h).
// It returns `text` unchanged if no character was replaced by "?", or if the original is not found.
VELX_TYPE void KeepOriginal(std::string_view utf8, std::string_view text);
VELX_TYPE std::string OriginalOf(const std::string& text);

// Waits for the given time, or until the user halts the script. For functions that scripts call.
VELX_TYPE void WaitUnlessHalted(uint32_t milliseconds);

struct RexxOutcome {
    int error = 0;                     // the number of the error that ended the script, or 0
    std::optional<std::string> result; // the value of the script's EXIT or RETURN
};

// Runs a script, which reads and prints UTF-8 on the standard streams. `name` is the name of the script in
// error messages. A call of an unregistered function causes error 43, unless REGINA_OPTIONS allows such calls
// to start programs of the host.
VELX_TYPE RexxOutcome RunRexx(const std::string& name, std::string_view source, std::string_view arguments);

} // namespace platform
