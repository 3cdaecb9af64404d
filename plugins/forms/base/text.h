// Functions for texts. The plug-in's texts are in PDFDocEncoding. "Host text" is text in the platform's
// encoding instead, as the user interface needs it.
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

// Returns the text of a string object as a name in PDFDocEncoding. Characters that this encoding lacks are
// escaped, not replaced. So different names stay different, and NameAsString can restore the string.
std::string StringAsName(LumObj string);
std::string NameAsString(std::string_view name); // returns the bytes for a string object
// Corrects a name from a file that an earlier version of this program has written. That version used "#" as
// the escape character.
std::string NameFromOldData(std::string name);
size_t NameLength(std::string_view name);     // an escaped character counts as one
std::string ShownName(std::string_view name); // returns text in the platform's encoding

bool IsUnicode(std::string_view bytes); // whether the bytes are those of a string in Unicode

LumObj NewString(LumDoc* doc, std::string_view text); // returns a direct string object

// ToHost converts a text from PDFDocEncoding to the platform's encoding, and FromHost converts it back. A
// character that the other encoding lacks becomes one that looks like it, or a question mark. A ligature
// becomes its letters.
std::string ToHost(std::string text);
std::string FromHost(std::string text);

// Returns the new bytes of a string object after the user has changed its text in an editor. `string` has the
// old bytes, and `text` is the changed text. The editor uses the platform's encoding, which lacks some
// characters. Where the user has changed nothing, the characters of the old string are kept, so that none of
// them is lost.
std::string EditedString(const std::string& string, const std::string& text);

// Removes each line feed behind a blank, with which the editor marks the place where it has wrapped a line,
// and each line feed behind a carriage return. Any other line feed separates two words, and is kept.
std::string WithoutSoftBreaks(const std::string& text);

// NumberText and NameToken return a number or a name as it is written in a content stream.
std::string NumberText(Fixed number, int16_t decimals = 4);
std::string NameToken(RTAtom name);

// Returns a value as text: a number, a string without its parentheses, a name without its slash, or a boolean
// as "Yes" or "No" in the user's language. Returns an empty text for any other object.
std::string FormsValueToText(LumObj value);

// Returns one of the plug-in's texts in the user's language and the platform's encoding. `id` is its number
// in locale/strings.txt.
std::string LoadText(int id);

} // namespace forms
