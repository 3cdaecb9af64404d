// Converts between the texts inside the system and the file names that the user sees.
//
// Inside the system, a name that the code page cannot express is replaced by an alias, such as
// "Rechnung~LAR8DIRR.pdf" (host_names.h). The user must never see an alias. So when a text is shown on the
// screen, in a title bar of the host or in a terminal, or is copied to the clipboard, each alias is replaced
// by the name that it stands for.
#pragma once

#include "platform/control/api.h"

#include <set>
#include <string>
#include <string_view>

namespace platform {

VELX_TYPE std::u32string ShownText(std::string_view text);
VELX_TYPE std::string ShownUtf8(std::string_view text);

// Whether `first` comes before `second` in a list of file names. The order ignores the case of the letters A
// to Z. Numbers are compared by their values, so that "page 2" and "page 007" come before "page 10".
VELX_TYPE bool IsListedBefore(const std::string& first, const std::string& second);

// An alias replaces a name that the code page cannot express. Returns the length in bytes of the alias at the
// start of `text`, or 0 if there is none.
VELX_TYPE size_t AliasLength(std::string_view text);

// An alias replaces a name that the code page cannot express. NamesBehind returns the names that the aliases
// in `text` stand for, in UTF-8. A process knows the meaning of an alias only if it has created or used this
// alias, for example because the name was passed to LearnName. The alias of a single character is always
// known, unless Unicode reserves the character for private use above U+FFFF.
VELX_TYPE std::set<std::string> NamesBehind(std::string_view text);
VELX_TYPE void LearnName(const std::string& utf8);

// Prepares a text for editing. An alias in `text` stands for a whole name that the code page cannot express.
// This function replaces it by the characters of the name. Each character that the code page lacks gets an
// alias of its own. The user sees the same text as before, but it can be cut between any two characters.
VELX_TYPE std::string Spelled(std::string_view text);

// Converts a file name that the user has edited in a field to the form for drive paths. `text` can contain an
// alias, which the user sees as the name that it stands for. The user may have typed other characters before
// or after it. The result is the whole name that the user sees or, if the code page cannot express it, a
// single alias for the whole name.
VELX_TYPE std::string NameTypedAs(const std::string& text);
// Like NameTypedAs, but for a whole path. `text` is a drive path, or a path of the host that begins with a
// slash. Returns a drive path.
VELX_TYPE std::string PathTypedAs(std::string_view text);
// Prepares a name or a path for a field in which the user can edit it. An alias stands for a whole name,
// which the user could not change in part. So the alias is replaced by the characters of the name, as in
// Spelled. But it remains if NameTypedAs could not convert these characters back to the same alias.
VELX_TYPE std::string SpelledNames(std::string_view text);

// Returns the beginning of `text`, with a length of at most `most`. The text is never cut inside a character
// or inside an alias, which replaces a name that the code page cannot express. The length is counted in
// bytes. But an alias counts only as the number of characters that the user sees for it, if this is less than
// its bytes.
VELX_TYPE std::string_view CutAsShown(std::string_view text, size_t most);

// Returns a drive path as it is shown to the user. This is the path on the host. Only paths on the boot
// drive, on network shares of the LAN service and on missing drives are returned unchanged.
VELX_TYPE std::string ShownPath(std::string_view path);

// Returns a text in the code page for which the user sees the text `utf8`. Usually, this is the same text. If
// the code page lacks some of its characters, or if the text looks like an alias itself, the result is an
// alias: a short text that is replaced by `utf8` when it is shown.
VELX_TYPE std::string TextShownAs(const std::string& utf8);

// Converts a text from the code page to the bytes that a program of the host gets, which are normally UTF-8.
// If the whole text is an alias from TextShownAs, which stands for a text that the code page cannot express,
// the original text is returned. If such an alias for a host path is a part of the text, it is replaced by
// the original path.
std::string HostText(std::string_view text);

} // namespace platform
