// What pagerun prints, on either output.
#pragma once

#include <string>

// From now on, no text of a document gives orders to the terminal (platform/control/text/terminal_text.h).
void GuardOutput();

// A text of a document without any line ends or tabs of its own.
std::string OneLine(std::string utf8);
