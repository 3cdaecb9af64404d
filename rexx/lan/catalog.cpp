#include "rexx/lan/catalog.h"

namespace lan {

namespace {

constexpr const char* kTexts[] = {
    "",
#define MESSAGE(number, name, text) text,
#include "rexx/lan/message_list.h"
#undef MESSAGE
};

} // namespace

std::string getMessage(Message message) { return kTexts[message]; }

std::string formatCodeMessage(Message message, uint32_t code) {
    std::string text = getMessage(message);
    const size_t insert = text.find("%1");
    return insert == text.npos ? text : text.replace(insert, 2, std::to_string(int32_t(code)));
}

std::string formatTextMessage(Message message, const std::string& text) {
    return text + ' ' + getMessage(message);
}

} // namespace lan
