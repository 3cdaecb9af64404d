// Converts between the texts inside the system and the file names that the user sees.
//
// Inside the system, a name that the code page cannot express has an alias, such as "Rechnung~LAR8DIRR.pdf"
// (host_names.h). In every text that the user sees or copies to the clipboard, each alias is replaced by the
// name that it stands for. A single character can have an alias, too: "~OJ0OGRU0" stands for "ř".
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
// such as "Rechnung~LAR8DIRR.pdf". It stands for a name, a single character or another text, usually because
// the code page cannot express this text.
VELX_TYPE size_t AliasLength(std::string_view text);

// NamesBehind returns the names and characters for which the aliases in `text` stand, in UTF-8. An alias such
// as "Rechnung~LAR8DIRR.pdf" replaces a name that the code page cannot express. A process knows such an alias
// only if it has created or used it, for example because the name was passed to LearnName.
//
// An alias can also stand for a single character. Every process knows these aliases, except those of private
// characters above U+FFFF.
VELX_TYPE std::set<std::string> NamesBehind(std::string_view text);
VELX_TYPE void LearnName(const std::string& utf8);

// Prepares a text for editing, so that it can be cut between any two characters that the user sees. An alias
// for a whole name, such as "Rechnung~LAR8DIRR.pdf", is replaced by the characters of this name. Each of them
// that the code page lacks becomes an alias for a single character, such as "~OJ0OGRU0" for "ř".
VELX_TYPE std::string Spelled(std::string_view text);

// Converts a file name that the user has edited to the name that drive paths contain. A name without aliases
// is returned unchanged. But an edited name can have an alias for each character that the code page lacks,
// such as "~OJ0OGRU0" for "ř". Drive paths have a single alias for the whole name instead, such as
// "Rechnung~LAR8DIRR.pdf".
VELX_TYPE std::string NameTypedAs(const std::string& text);
// Converts a path that the user has edited to a drive path. `text` is a drive path, or a host path that
// begins with a slash. As in NameTypedAs, its names can contain aliases for single characters.
VELX_TYPE std::string PathTypedAs(std::string_view text);
// Prepares a name or a path for a field in which the user edits it. An alias for a whole name, such as
// "Rechnung~LAR8DIRR.pdf", is replaced by the characters of this name, so that the user can change each of
// them. A character that drive paths cannot contain becomes an alias for this character, such as "~OJ0OGRU0"
// for "ř".
//
// Some aliases are not replaced, because NameTypedAs could not restore them from the characters.
VELX_TYPE std::string SpelledNames(std::string_view text);

// Returns the beginning of `text`, with a length of at most `most` bytes. Never cuts inside a character or an
// alias (see AliasLength). An alias can be longer than the text that the user sees for it. It then counts
// only as one byte for each character of this text.
VELX_TYPE std::string_view CutAsShown(std::string_view text, size_t most);

// Converts a drive path to the path that is shown to the user. Normally, this is the host path. Paths on the
// boot drive, on network shares of the LAN service and on missing drives are returned unchanged.
VELX_TYPE std::string ShownPath(std::string_view path);

// Converts the text `utf8` to the code page. If the code page lacks some of its characters, or if the text
// looks like an alias, the result is a single alias for the whole text. It is replaced by `utf8` when it is
// shown to the user.
VELX_TYPE std::string TextShownAs(const std::string& utf8);

// Converts an argument or an environment variable for a program of the host from the code page to UTF-8. If
// the whole `text` is an alias from TextShownAs, returns the original text. An alias inside a longer text is
// replaced only if it stands for a host path.
std::string HostText(std::string_view text);

} // namespace platform
