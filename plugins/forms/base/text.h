// Texts. Within the plug-in they are in PDFDocEncoding, unless a comment calls them host text.
#pragma once

#include "objects/object.h"

#include <string>
#include <string_view>

namespace forms {

std::string StringBytes(LumObj string); // as they are stored; empty for other objects

// A string in PDFDocEncoding, even if it is stored in Unicode. A character that this encoding lacks becomes
// one that looks like it, or a question mark.
std::string StringText(LumObj string);
bool FitsDocEncoding(LumObj string); // true for other objects

// The same for a name, but there such a character is escaped, so that different names stay different, and the
// string can be written again.
std::string StringAsName(LumObj string);
std::string NameAsString(std::string_view name); // the bytes
std::string NameFromOldData(std::string name);   // earlier versions have written "#" for the escape
size_t NameLength(std::string_view name);        // in characters
std::string ShownName(std::string_view name);    // as host text

bool IsUnicode(std::string_view bytes); // of a string

LumObj NewString(LumDoc* doc, std::string_view text); // a direct one

// Character by character, those that are lacking as above; a ligature becomes its letters.
std::string ToHost(std::string text);
std::string FromHost(std::string text);

// The bytes of a string that is shown as host text, once one change there has made that `text`. The
// characters that host text lacks are kept.
std::string EditedString(const std::string& string, const std::string& text);

// The editor marks the places where it has wrapped with line feeds, which this takes out. A line feed that
// follows neither a blank nor a carriage return separates two words, and is kept.
std::string WithoutSoftBreaks(const std::string& text);

// As they are written in content.
std::string NumberText(Fixed number, int16_t decimals = 4);
std::string NameToken(RTAtom name);

// Numbers, names and strings as they read; booleans as "Yes" and "No"; all else is empty.
std::string FormsValueToText(LumObj value);

// Host text from the plug-in's strings, in the user's language. The numbers are those of
// locale/strings.txt.
std::string LoadText(int id);

} // namespace forms
