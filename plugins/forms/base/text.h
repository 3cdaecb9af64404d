// Functions for texts. The plug-in's texts are in PDFDocEncoding. A comment says "host text" if a text is in
// the code page of the process instead, as the user interface needs it.
#pragma once

#include "objects/object.h"

#include <string>
#include <string_view>

namespace forms {

std::string StringBytes(LumObj string); // as they are stored; empty if it is not a string

// Returns the text of a string object in PDFDocEncoding, even if the string is stored in Unicode. A character
// that this encoding lacks becomes one that looks like it, or a question mark.
std::string StringText(LumObj string);
bool FitsDocEncoding(LumObj string); // also true if it is not a string

// Returns the string object of a name in PDFDocEncoding. Characters that this encoding lacks are escaped, not
// replaced. So different names stay different, and NameAsString can restore the string.
std::string StringAsName(LumObj string);
std::string NameAsString(std::string_view name); // returns the bytes for a string object
// Corrects a name from a file of an earlier version, which wrote "#" in place of the escape character.
std::string NameFromOldData(std::string name);
size_t NameLength(std::string_view name);     // an escaped character counts as one
std::string ShownName(std::string_view name); // returns host text

bool IsUnicode(std::string_view bytes); // whether the bytes are those of a string in Unicode

LumObj NewString(LumDoc* doc, std::string_view text); // returns a direct string object

// ToHost converts a text from PDFDocEncoding to host text, and FromHost converts it back. A character that
// the other encoding lacks becomes one that looks like it, or a question mark. A ligature becomes its
// letters.
std::string ToHost(std::string text);
std::string FromHost(std::string text);

// Returns the new bytes of a string object after the user has changed its text in an editor. `string` has the
// old bytes, and `text` is the changed text. An editor shows host text, which lacks some characters. Those
// outside the change are taken from the old string, so that they are not lost.
std::string EditedString(const std::string& string, const std::string& text);

// Removes the line feeds with which the editor marks the places where it has wrapped a line. These follow a
// blank or a carriage return. Any other line feed separates two words, and is kept.
std::string WithoutSoftBreaks(const std::string& text);

// NumberText and NameToken return a number or a name as it is written in a content stream.
std::string NumberText(Fixed number, int16_t decimals = 4);
std::string NameToken(RTAtom name);

// Returns a value as text: a number, a name or a string as it reads, and a boolean as "Yes" or "No" in the
// user's language. Returns an empty text for any other object.
std::string FormsValueToText(LumObj value);

// Returns one of the plug-in's texts in the user's language, as host text. `id` is its number in
// locale/strings.txt.
std::string LoadText(int id);

} // namespace forms
