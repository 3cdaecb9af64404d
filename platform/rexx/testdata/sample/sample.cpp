// A small function library for the tests, and an example.
#include "platform/rexx/rexx.h"

#include <stdexcept>

using namespace platform;

namespace {

RexxStatus Join(RexxCall& call) {
    std::string text;
    for (size_t i = 0; i < call.Count(); i++) text += call.Given(i) ? call.Text(i) : "-";
    return text.empty() ? kRexxIncorrectCall : call.Return(text);
}

// Copies a variable of the script. The first argument is a direct name, the second a symbolic one.
RexxStatus Copy(RexxCall& call) {
    std::string value;
    const RexxVariable from = FetchRexxVariable(RexxName::Direct, call.Text(0), &value);
    const RexxVariable to = SetRexxVariable(RexxName::Symbolic, call.Text(1), value);
    return call.Return(std::to_string(int(from)) + std::to_string(int(to)));
}

RexxStatus Throw(RexxCall&) { throw std::length_error("too long"); }

RexxStatus Drop(RexxCall& call) {
    return call.Return(std::to_string(DeregisterRexxFunction(std::string(call.Text(0)).c_str())));
}

RexxStatus LoadSample(RexxCall&) {
    RegisterRexxFunction("Join", "REXXSAMPLE", "Join");
    RegisterRexxFunction("Copy", RexxEntry<Copy>);
    RegisterRexxFunction("Throw", RexxEntry<Throw>);
    RegisterRexxFunction("Forget", RexxEntry<Drop>);
    return kRexxDone;
}

} // namespace

REXX_EXPORT(LOADSAMPLE, LoadSample)
REXX_EXPORT(JOIN, Join)
