// New identifiers for objects that have none.
#pragma once

#include <map>
#include <set>
#include <string>

struct NewObjectIDs {
    std::set<std::string> ids;
    std::map<std::string, int> next; // the number to try, by what comes before it
};

// An identifier that no object has, from a title or from the last name of a path: <WP_PROGRAM_FI>,
// then <WP_PROGRAM_FI1> and so on. Blanks, and what has a meaning in a setup string, become "_".
// Those that were made with the same `made` are skipped too.
std::string MakeObjectID(const std::string& text, NewObjectIDs* made);
