// External functions of scripts, and their access to the script's variables.
#include "platform/rexx/halt.h"
#include "platform/rexx/regina.h"

#include <algorithm>
#include <cctype>

namespace platform {
namespace {

std::string Folded(std::string name, int (*fold)(int)) {
    // The parameter is unsigned because tolower and toupper are undefined for negative values,
    // which a plain char can have for bytes from 0x80.
    std::ranges::transform(name, name.begin(), [&](unsigned char c) { return char(fold(c)); });
    return name;
}

// Expects that the caller has already set the request code and, for setting, the value. An answer
// that combines several flags counts as Failed.
RexxVariable Ask(SHVBLOCK& request, std::string_view name) {
    request.shvname = Lend(name);
    request.shvnamelen = name.size();
    switch (RexxVariablePool(&request)) {
    case RXSHV_OK: return RexxVariable::Known;
    case RXSHV_NEWV: return RexxVariable::New;
    case RXSHV_BADN: return RexxVariable::BadName;
    default: return RexxVariable::Failed;
    }
}

} // namespace

// `area_` keeps the interpreter's buffer with its full length, because the length in `result` is
// set to 0 right afterwards.
RexxCall::RexxCall(const char* name, size_t count, const RexxString* arguments, RexxString* result)
    : name_(name), count_(count), arguments_(arguments), result_(result), area_(*result) {
    result->length = 0;
}

std::string_view RexxCall::Text(size_t index) const {
    return Given(index) ? std::string_view(arguments_[index].data, arguments_[index].length) : "";
}

// Can be called repeatedly, as each call starts again from the interpreter's buffer. An earlier
// result is freed only if it is not that buffer, and only after Give has succeeded, so a failure
// leaves it unchanged.
RexxStatus RexxCall::Return(std::string_view text) {
    RexxString next = area_;
    if (!Give(text, next.data, next.length)) return kRexxIncorrectCall;
    if (result_->data != area_.data) RexxFreeMemory(result_->data);
    *result_ = next;
    return kRexxDone;
}

unsigned long CallRexxFunction(RexxFunction function, RexxCall call) noexcept {
    const HaltableCall running;
    RexxStatus status = kRexxIncorrectCall;
    try {
        status = function(call);
    } catch (...) { // the interpreter is written in C, and no exception may pass through it
    }
    // Replaces a result that the function may have set before it failed.
    if (status != kRexxDone) call.Return("");
    return status;
}

int RegisterRexxFunction(const char* name, RexxHandler handler) {
    return int(RexxRegisterFunctionExe(name, reinterpret_cast<RexxFunctionHandler*>(handler)));
}

// Folds the module to lower case and the entry to upper case, so callers can use any case.
int RegisterRexxFunction(const char* name, const char* module, const char* entry) {
    return int(
        RexxRegisterFunctionDll(name, Folded(module, tolower).c_str(), Folded(entry, toupper).c_str()));
}

int DeregisterRexxFunction(const char* name) { return int(RexxDeregisterFunction(name)); }

RexxVariable SetRexxVariable(RexxName kind, std::string_view name, std::string_view value) {
    SHVBLOCK request = {};
    request.shvcode = kind == RexxName::Direct ? RXSHV_SET : RXSHV_SYSET;
    request.shvvalue = Lend(value);
    request.shvvaluelen = value.size();
    return Ask(request, name);
}

RexxVariable FetchRexxVariable(RexxName kind, std::string_view name, std::string* value) {
    SHVBLOCK request = {};
    request.shvcode = kind == RexxName::Direct ? RXSHV_FETCH : RXSHV_SYFET;
    const RexxVariable answer = Ask(request, name);
    *value = Take(request.shvvalue);
    if (answer != RexxVariable::Known) value->clear();
    return answer;
}

} // namespace platform
