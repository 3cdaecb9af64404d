// The texts that the library returns and writes to variables of scripts. message_list.h lists them.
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
// Returns `text`, followed by a blank and the message.
std::string formatTextMessage(Message message, const std::string& text);

} // namespace lan
