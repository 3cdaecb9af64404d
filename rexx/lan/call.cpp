#include "rexx/lan/call.h"

#include "platform/control/text/code_page.h"

namespace lan {

namespace {

using platform::RexxName;
using platform::RexxVariable;

constexpr size_t kLongestName = 511, kLongestValue = 4095;

} // namespace

int32_t NumberOf(Text text) { return int32_t(strtoll(text.c_str(), nullptr, 10)); }

std::string Cut(Text text, size_t longest) {
    if (text.size() <= longest) return text;
    size_t end = 0;
    for (size_t next;
         (next = end + size_t(platform::CharLength(std::string_view(text).substr(end)))) <= longest;)
        end = next;
    return text.substr(0, end);
}

void StemState::initStem(Text name) {
    name_ = Upper(name) + (name.ends_with('.') ? "" : ".");
    counter = 0;
}

std::string StemState::NameOf(Text tail) const {
    if (name_.size() + tail.size() > kLongestName) throw IncorrectCall();
    return name_ + Upper(tail);
}

std::string StemState::getStemData(Text tail) const {
    std::string value;
    const RexxVariable found = FetchRexxVariable(RexxName::Direct, NameOf(tail), &value);
    if (found == RexxVariable::BadName || found == RexxVariable::Failed || value.size() > kLongestValue + 1)
        throw IncorrectCall();
    return value;
}

std::string StemState::getStemValue(Text tail) const { return getStemData(tail).c_str(); }

int32_t StemState::Number(Text tail, int32_t otherwise) const {
    const std::string value = getStemValue(tail);
    return value.empty() ? otherwise : NumberOf(value);
}

size_t StemState::Entries(Text tail, size_t most) const {
    const int32_t number = Number(tail, 0);
    Require(number < 0 || size_t(number) <= most, ERROR_INVALID_PARAMETER);
    return number < 0 ? most : size_t(number);
}

void StemState::Set(Text tail, Text value) {
    const std::string_view kept = std::string_view(value).substr(0, kLongestValue);
    if (SetRexxVariable(RexxName::Direct, NameOf(tail), kept) == RexxVariable::BadName) throw IncorrectCall();
}

void StemState::setStemNext(Text value) { Set(std::to_string(++counter), value); }

void StemState::setStemNamed(Text value, Text name) {
    counter++;
    Set(name, value);
}

void StemState::setStemField(Text value, Text name) { setStemFieldData(value.c_str(), name); }
void StemState::setStemFieldData(Text value, Text name) { Set(std::to_string(counter) + '.' + name, value); }
void StemState::setStemCount() { Set("0", std::to_string(counter)); }

std::string Call::operator[](size_t index) const { return std::string(call_.Text(index)).c_str(); }

} // namespace lan
