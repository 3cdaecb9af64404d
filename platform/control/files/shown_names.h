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

// Returns a key that sorts a list of file names in UTF-8: a name comes first if its key is less. The order is
// that of the system's language, ignores the case, and compares numbers by value: "page 2" and "page 007"
// come before "page 10".
VELX_TYPE std::string SortKey(const std::string& name);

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

// Prepares a text so that it can be cut between any two characters that the user sees. An alias such as
// "Rechnung~LAR8DIRR.pdf" stands for a whole name, and cannot be cut. So it is replaced by the name itself.
// If the code page lacks a character of this name, the character gets an alias of its own, such as
// "~OJ0OGRU0" for "ř".
VELX_TYPE std::string Spelled(std::string_view text);

// Converts a file name that the user has edited to a name for drive paths. A name without aliases is returned
// unchanged.
//
// In a name that the user edits, each character that the code page lacks has an alias. For example,
// "Dvořák.pdf" is "Dvo~OJ0OGRU0ák.pdf" if the code page lacks the "ř". In a drive path, the whole name has
// one alias instead: "Dvok~01R97DAE.pdf".
VELX_TYPE std::string NameTypedAs(const std::string& text);
// Converts a path that the user has edited to a drive path. `text` is a drive path, or a host path that
// begins with a slash. An alias in `text` can stand for a single character that drive paths cannot contain,
// such as "~OJ0OGRU0" for "ř".
VELX_TYPE std::string PathTypedAs(std::string_view text);
// Prepares a name or a path for a field in which the user edits it. An alias for a whole name is replaced by
// the name itself, so that the user can change each character. A character that drive paths cannot contain
// gets an alias of its own. For example, "Dvok~01R97DAE.pdf" stands for "Dvořák.pdf". If the code page lacks
// the "ř", the result is "Dvo~OJ0OGRU0ák.pdf".
//
// An alias is not replaced if NameTypedAs could not convert the name back to this alias.
VELX_TYPE std::string SpelledNames(std::string_view text);

// Returns the beginning of `text`, with up to `most` bytes. Never cuts inside a character or an alias (see
// AliasLength).
//
// If an alias is longer than the text that the user sees instead, each character of that text counts as one
// byte. So a result with aliases can have more than `most` bytes.
VELX_TYPE std::string_view CutAsShown(std::string_view text, size_t most);

// Converts a drive path to the path that is shown to the user. Normally, this is the host path. Paths on the
// boot drive, on network shares of the LAN service and on missing drives are returned unchanged.
VELX_TYPE std::string ShownPath(std::string_view path);

// Converts the text `utf8` to the code page. If the code page lacks some of its characters, returns an alias
// instead: a code such as "Rechnung~LAR8DIRR.pdf", which stands for the whole text. When the alias is shown
// to the user, it is replaced by `utf8`. A text that looks like an alias gets an alias, too.
VELX_TYPE std::string TextShownAs(const std::string& utf8);

// Converts `text` from the code page to UTF-8. Use this for the arguments and environment variables of a
// program that is being started. If the whole `text` is an alias that TextShownAs has returned, the result is
// the text for which the alias stands. An alias inside a longer text is replaced only if it stands for a host
// path.
std::string HostText(std::string_view text);

} // namespace platform
