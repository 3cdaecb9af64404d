// Makes the text that pagerun prints safe for the terminal.
#pragma once

#include <string>

// Filters everything that is printed from now on. Otherwise control characters in a document could give
// commands to the terminal.
void GuardOutput();

// Returns a text with blanks instead of control characters, such as line ends.
std::string OneLine(std::string utf8);
