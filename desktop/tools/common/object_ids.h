// New identifiers for objects that have none.
#pragma once

#include <set>
#include <string>

// An identifier that no object has, from a title or from the last name of a path: <WP_PROGRAM_FI>,
// then <WP_PROGRAM_FI1> and so on. Blanks, and what has a meaning in a setup string, become "_".
// Those in `reserved` are skipped too.
std::string MakeObjectID(const std::string& text, const std::set<std::string>& reserved = {});
