// Creates unique identifiers for objects, such as <WP_PROGRAM_FI>.
#pragma once

#include <map>
#include <set>
#include <string>

// The identifiers that MakeObjectID has returned so far.
struct NewObjectIDs {
    std::set<std::string> ids;
    std::map<std::string, int> next; // the next number for each prefix, such as <WP_PROGRAM_FI
};

// Returns an identifier that no object has. It is made from `text`, which is a title or a path. For example,
// C:\Program Files gives <WP_PROGRAM_FI>, and if that is in use, <WP_PROGRAM_FI1>. Blanks, control
// characters, and characters with a special meaning in setup strings become "_". Identifiers that were
// returned earlier with the same `made` are not returned again, even if no object has them yet.
std::string MakeObjectID(const std::string& text, NewObjectIDs* made);
