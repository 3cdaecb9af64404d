// The texts that scripts get from the library NETRXFN. They are listed in message_list.h.
// Internal to rexx/lan.
#pragma once

#include <cstdint>
#include <string>

namespace lan {

enum Message {
#define MESSAGE(number, name, text) name = number,
#include "rexx/lan/message_list.h"
#undef MESSAGE
};

std::string getMessage(Message message);
std::string formatCodeMessage(Message message, uint32_t code);
std::string formatTextMessage(Message message, const std::string& text); // `text` and the message

} // namespace lan
