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

// Returns an identifier that no object has and that is not in `made`, and adds it to `made`. The identifier
// is made from the title or path `text`. For example, C:\Program Files gives <WP_PROGRAM_FI>, and if that is
// in use, <WP_PROGRAM_FI1>. Blanks and special characters become "_".
std::string MakeObjectID(const std::string& text, NewObjectIDs* made);
