// NETRXFN, the library of REXX functions for the LAN service and the spooler. docs/lan.md describes them.
#include "platform/control/modules/modules.h"
#include "rexx/lan/call.h"

namespace lan {

namespace {

// How the arguments of a function are checked. `arguments` has a character for each argument: '*' if it must
// not be empty, '-' if it can be, and 'S' for the name of a stem, which must not be empty. 's' is like 'S',
// but an empty name is reported with the message kNoStem.
struct Signature {
    const char* arguments;
    bool isStrict; // wrong arguments raise an error instead of returning a message
};
constexpr Signature kChecksItself = {};
constexpr Signature Strict(const char* arguments) { return {arguments, true}; }
constexpr Signature Spooler(const char* arguments) { return {arguments, false}; }

void CheckArguments(Call& call, const Signature& signature) {
    const std::string_view kinds = signature.arguments;
    bool fits = call.Count() == kinds.size();
    for (size_t i = 0; i < kinds.size(); i++) fits &= kinds[i] == '-' || kinds[i] == 's' || !call[i].empty();
    if (!fits && signature.isStrict) throw IncorrectCall();
    if (!fits) setWrongParms();
    if (const size_t stem = kinds.find_first_of("Ss"); stem != kinds.npos) {
        if (call[stem].empty()) setNoStem();
        call.stem.initStem(call[stem]);
    }
}

// Calls a function for a script, and returns its result to the script. If the function throws a Refusal, the
// result is the return code of the Refusal.
platform::RexxStatus Run(platform::RexxCall& rexx, std::string (*function)(Call&),
                         const Signature& signature) {
    Call call(rexx);
    std::string result;
    try {
        if (signature.arguments) CheckArguments(call, signature);
        if (const APIRET code = CodeOf([&] { result = function(call); })) result = std::to_string(code);
    } catch (const Answer& answer) {
        result = answer.text;
    } catch (IncorrectCall) {
        return platform::kRexxIncorrectCall;
    }
    return rexx.Return(result);
}

constexpr const char* kNames[] = {
#define FUNCTION(name, exported, ordinal, signature) #name,
#include "rexx/lan/function_list.h"
#undef FUNCTION
};

} // namespace

std::string LoadNetRxFnFuncs(Call&) {
    for (const char* name : kNames) platform::RegisterRexxFunction(name, "NETRXFN", name);
    return "";
}

std::string DropNetRxFnFuncs(Call&) {
    for (const char* name : kNames) platform::DeregisterRexxFunction(name);
    return "";
}

std::string NetRxFnVer(Call&) { return "2.00.07"; }

#define FUNCTION(name, exported, ordinal, signature)                                                         \
    static platform::RexxStatus Run##name(platform::RexxCall& call) { return Run(call, name, signature); }   \
    REXX_EXPORT(exported, Run##name)
#include "rexx/lan/function_list.h"
#undef FUNCTION

} // namespace lan

VELX_ORDINALS = {
#define FUNCTION(name, exported, ordinal, signature) {ordinal, (void*)lan::exported},
#include "rexx/lan/function_list.h"
#undef FUNCTION
    {}};
