// Functions for texts, which are in PDFDocEncoding. "Host text" is in the platform's encoding, as the user
// interface needs it.
#pragma once

#include "objects/object.h"

#include <string>
#include <string_view>

namespace forms {

std::string StringBytes(LumObj string); // as they are stored; empty if it is not a string

// Returns the text of a string object in PDFDocEncoding. A character that this encoding lacks becomes a
// similar one or a question mark.
std::string StringText(LumObj string);
bool FitsDocEncoding(LumObj string); // also true if it is not a string

// Returns the text of a string object as a name in PDFDocEncoding. Characters that this encoding lacks are
// escaped, so that NameAsString can restore the string.
std::string StringAsName(LumObj string);
std::string NameAsString(std::string_view name); // returns the bytes for a string object
// Corrects a name from a file of an earlier version, which used "#" as the escape character.
std::string NameFromOldData(std::string name);
size_t NameLength(std::string_view name);     // an escaped character counts as one
std::string ShownName(std::string_view name); // returns text in the platform's encoding

bool IsUnicode(std::string_view bytes); // whether the bytes are those of a string in Unicode

LumObj NewString(LumDoc* doc, std::string_view text); // returns a direct string object

// ToHost converts a text from PDFDocEncoding to the platform's encoding, and FromHost does the opposite.
// Characters that the other encoding lacks are replaced by similar ones or question marks, and ligatures by
// letters.
std::string ToHost(std::string text);
std::string FromHost(std::string text);

// Returns the bytes of a string object after the user has changed its text to `text`. `string` has the old
// bytes. Unchanged characters are taken from `string`, because the editor's encoding lacks some of them.
//
// `changedAt` is the number of characters in front of the change, if this is known. Without it, a new
// character is taken for the old one next to it if the editor shows both in the same way.
std::string EditedString(const std::string& string, const std::string& text,
                         size_t changedAt = std::string::npos);

// Removes each line feed that follows a blank or a carriage return. After a blank, it only marks where an
// editor has wrapped a line. Other line feeds separate words, and are kept.
std::string WithoutSoftBreaks(const std::string& text);
// Returns `text` without the blanks and empty lines at its end.
std::string_view WithoutBlankEnd(std::string_view text);

// These functions write a number or a name in the syntax of content streams, such as "0.5" or "/Helv".
std::string NumberText(Fixed number, int16_t decimals = 4);
std::string NameToken(RTAtom name);

// Returns the text of a number, a string, a name (without its slash) or a boolean ("Yes" or "No" in the
// user's language). The text of any other object is empty.
std::string FormsValueToText(LumObj value);

// Returns the text with the number `id` in locale/strings.txt, in the user's language and the platform's
// encoding.
std::string LoadText(int id);

} // namespace forms
