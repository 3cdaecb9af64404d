#include "rexx/speech/arguments.h"

#include <cstdlib>

namespace speech {

std::string Arguments::Text(size_t index) const {
    const std::string_view text = Data(index).substr(0, Data(index).find('\0'));
    if (text.size() >= PIPESIZE) throw WrongArgument();
    return std::string(text);
}

int64_t Arguments::Parse(size_t index) const {
    const std::string text = Text(index);
    char* end = nullptr;
    const long long number = strtoll(text.c_str(), &end, 10);
    if (end == text.c_str() || number < INT32_MIN || number > UINT32_MAX) throw WrongArgument();
    return number;
}

int32_t Arguments::Number(size_t index) const { return int32_t(Parse(index)); }

uint32_t Arguments::NotNegative(size_t index) const {
    const int64_t number = Parse(index);
    if (number < 0) throw WrongArgument();
    return uint32_t(number);
}

APIRET Arguments::Set(size_t index, std::string_view value) const {
    using enum platform::RexxVariable;
    const auto answer = platform::SetRexxVariable(platform::RexxName::Symbolic, Data(index), value);
    return answer == Known || answer == New ? APIRET(NO_ERROR) : kVariableNotSet;
}

} // namespace speech
