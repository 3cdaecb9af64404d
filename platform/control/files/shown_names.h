// Converts between the texts inside the system and the file names that the user sees.
//
// Inside the system, a name that the code page cannot express has an alias, such as "Rechnung~LAR8DIRR.pdf"
// (host_names.h). In every text that the user sees or copies to the clipboard, each alias is replaced by the
// name that it stands for.
#pragma once

#include "platform/control/api.h"

#include <set>
#include <string>
#include <string_view>

namespace platform {

VELX_TYPE std::u32string ShownText(std::string_view text);
VELX_TYPE std::string ShownUtf8(std::string_view text);

// Whether `first` comes before `second` in a list of file names. The order ignores the case of A to Z, and
// compares numbers by value: "page 2" and "page 007" come before "page 10".
VELX_TYPE bool IsListedBefore(const std::string& first, const std::string& second);

// Returns the length in bytes of the alias at the start of `text`, or 0 if there is none. An alias is a code
// such as "Rechnung~LAR8DIRR.pdf", which replaces a name that the code page cannot express.
VELX_TYPE size_t AliasLength(std::string_view text);

// NamesBehind returns the names that the aliases in `text` stand for, in UTF-8. A process knows an alias only
// if it has created or used it, for example because the name was passed to LearnName. Aliases of single
// characters are always known, except for private characters above U+FFFF.
VELX_TYPE std::set<std::string> NamesBehind(std::string_view text);
VELX_TYPE void LearnName(const std::string& utf8);

// Prepares a text for editing, so that it can be cut between any two characters that the user sees. An alias,
// which is a code for a whole name, is replaced by the characters of this name. Each of these characters that
// the code page lacks gets an alias of its own.
VELX_TYPE std::string Spelled(std::string_view text);

// Converts a file name that the user has edited in a field to the name for drive paths. `text` can contain
// aliases, which are first replaced by the characters that the user sees. If the code page cannot express the
// whole name, returns an alias for it: a code that stands for this name.
VELX_TYPE std::string NameTypedAs(const std::string& text);
// Like NameTypedAs, but for a whole path. `text` is a drive path, or a host path that begins with a slash.
// Returns a drive path.
VELX_TYPE std::string PathTypedAs(std::string_view text);
// Prepares a name or a path for a field in which the user edits it. An alias, which is a code for a whole
// name, is replaced by the characters of this name, as in Spelled. Otherwise the user could not change single
// characters. But if NameTypedAs could not convert the characters back to the same alias, the alias is kept.
VELX_TYPE std::string SpelledNames(std::string_view text);

// Returns the beginning of `text`, with a length of at most `most`. Never cuts inside a character, or inside
// an alias, which is a code that the user sees as a name. A character counts as its number of bytes. An alias
// counts as its number of bytes, or as the number of characters that the user sees for it if that is less.
VELX_TYPE std::string_view CutAsShown(std::string_view text, size_t most);

// Converts a drive path to the path that is shown to the user. Normally, this is the host path. Paths on the
// boot drive, on network shares of the LAN service and on missing drives are returned unchanged.
VELX_TYPE std::string ShownPath(std::string_view path);

// Converts the text `utf8` to the code page. If the code page lacks some of its characters, or if the text
// looks like an alias, the result is an alias: a code that is replaced by `utf8` when it is shown to the
// user.
VELX_TYPE std::string TextShownAs(const std::string& utf8);

// Converts a text from the code page to the bytes that a program of the host gets, which are normally UTF-8.
// An alias from TextShownAs is replaced by the original text if `text` consists only of this alias, or if the
// alias stands for a host path.
std::string HostText(std::string_view text);

} // namespace platform
