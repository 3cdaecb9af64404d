// File names as people see them.
//
// Inside the system a name that the code page cannot express has an alias ("Rechnung~LAR8DIRR.pdf",
// host_names.h). Wherever a text leaves it, on the screen, in the host's title bar, on the clipboard and in a
// terminal, the alias is replaced by the name that it stands for.
#pragma once

#include "platform/control/api.h"

#include <set>
#include <string>
#include <string_view>

namespace platform {

VELX_TYPE std::u32string ShownText(std::string_view text);
VELX_TYPE std::string ShownUtf8(std::string_view text);

// The order in which people look for names, as they are shown: without regard to case, and with runs of
// digits by their value, so that "page 2" comes before "page 10".
VELX_TYPE bool IsListedBefore(const std::string& first, const std::string& second);

// The bytes of the alias at the start of a text; 0 if there is none.
VELX_TYPE size_t AliasLength(std::string_view text);

// What the aliases in a text stand for, in UTF-8. A process knows that only if it has met or learned the
// name.
VELX_TYPE std::set<std::string> NamesBehind(std::string_view text);
VELX_TYPE void LearnName(const std::string& utf8);

// The same text to the reader, but it can be cut between any two characters: those of an alias that the code
// page lacks have an alias each.
VELX_TYPE std::string Spelled(std::string_view text);

// For a name that the user has typed: what was added to an alias belongs to the name behind it.
VELX_TYPE std::string NameTypedAs(const std::string& text);
// The same for each name of a drive path, or for a path of the host.
VELX_TYPE std::string PathTypedAs(std::string_view text);
// A name or a path for a field in which the user edits it letter by letter: as Spelled returns it, but an
// alias that the two functions above would not return for that remains.
VELX_TYPE std::string SpelledNames(std::string_view text);

// The beginning of a text, never to the inside of a character. An alias counts as no more bytes than what it
// stands for has characters.
VELX_TYPE std::string_view CutAsShown(std::string_view text, size_t most);

// A drive path as people write it: outside the boot drive, the path that the host has.
VELX_TYPE std::string ShownPath(std::string_view path);

// The text that is shown as this one: itself, or an alias if the code page lacks some of its characters.
VELX_TYPE std::string TextShownAs(const std::string& utf8);

// The bytes that a program of the host gets for a text. If the text is what TextShownAs has returned, or
// contains what it has returned for a host path, those are the original bytes.
std::string HostText(std::string_view text);

} // namespace platform
