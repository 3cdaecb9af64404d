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

// Whether `first` comes before `second` in a list of file names. The order ignores case. A number with more
// digits comes after one with fewer digits, so that "page 2" comes before "page 10".
VELX_TYPE bool IsListedBefore(const std::string& first, const std::string& second);

// An alias replaces a name that the code page cannot express. Returns the length in bytes of the alias at the
// start of `text`, or 0 if there is none.
VELX_TYPE size_t AliasLength(std::string_view text);

// An alias replaces a name that the code page cannot express. NamesBehind returns the names that the aliases
// in `text` stand for, in UTF-8. A process knows the meaning of an alias only if it has used a file of that
// name, or if the name was passed to LearnName.
VELX_TYPE std::set<std::string> NamesBehind(std::string_view text);
VELX_TYPE void LearnName(const std::string& utf8);

// Replaces each alias in `text` by the characters of the name that it stands for. Each character that the
// code page lacks gets an alias of its own. The user sees the same text as before, but it can be edited and
// cut between any two characters.
VELX_TYPE std::string Spelled(std::string_view text);

// Converts a name that the user has edited to the name of a file in a drive path. The edited text may consist
// of an alias and characters that the user has added to it. The user saw this as one name, so the result is
// this name, or a new alias for all of it.
VELX_TYPE std::string NameTypedAs(const std::string& text);
// Like NameTypedAs, but for a whole path. `text` is a drive path, or a path of the host that begins with a
// slash. Returns a drive path.
VELX_TYPE std::string PathTypedAs(std::string_view text);
// Prepares a name or a path for a field in which the user can edit it. Like Spelled, this replaces aliases by
// single characters. But an alias remains if NameTypedAs could not convert these characters back to it.
VELX_TYPE std::string SpelledNames(std::string_view text);

// Returns the beginning of `text`, with at most `most` bytes. The text is never cut inside a character, nor
// inside an alias, which replaces a name that the code page cannot express. An alias counts as one byte for
// each character that is shown for it, but not as more bytes than it has.
VELX_TYPE std::string_view CutAsShown(std::string_view text, size_t most);

// Returns a drive path as it is shown to the user. This is the path on the host, except for files on the boot
// drive.
VELX_TYPE std::string ShownPath(std::string_view path);

// Returns a text in the code page that is shown as `utf8`. If the code page lacks some of its characters,
// this is an alias for the whole text.
VELX_TYPE std::string TextShownAs(const std::string& utf8);

// Converts a text to the bytes that are passed to a program of the host. If the text is a result of
// TextShownAs, the original bytes are returned. If the text contains such results for host paths, these are
// replaced by the original paths.
std::string HostText(std::string_view text);

} // namespace platform
