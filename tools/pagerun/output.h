// What pagerun prints, on either output. Texts of documents are untrusted: a control character in them could
// change the terminal's settings, or what the user believes to read there.
#pragma once

#include <string>

// From now on, each control character that is printed becomes a replacement character, and so does each byte
// that is not UTF-8. Only line ends and tabs remain.
void GuardOutput();

// A text of a document without any line ends or tabs of its own.
std::string OneLine(std::string utf8);
