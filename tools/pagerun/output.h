// Makes the text that pagerun prints safe for the terminal.
#pragma once

#include <string>

// Filters everything that is printed from now on. Otherwise control characters in the text of a document
// could give commands to the terminal (platform/control/text/terminal_text.h).
void GuardOutput();

// Returns a text with blanks instead of its control characters, such as line ends and tabs.
std::string OneLine(std::string utf8);
