// The texts that the library puts into results and variables; message_list.h has them.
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
std::string formatTextMessage(Message message, const std::string& text); // the text, a blank, the message

} // namespace lan
