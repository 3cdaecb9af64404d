// The records of DESKSAVE.DAT, a text in the code page:
//
//     * a comment
//     OBJECT "WPProgram" "Title" "<WP_DESKTOP>"
//                  "TITLE=Title;
//                   OBJECTID=<WP_TITLE>;"
//
// Class, title and location, then the setup string with a key on each line. In the three fields carets
// work as in the title of a setup string.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace desktools {

struct ObjectRecord {
    std::string className, title, location, setup; // all as they are written, with their carets
};

std::string RecordText(const ObjectRecord& record);

// The keys of a setup string, each with its semicolon.
std::vector<std::string> SplitKeys(std::string_view setup);

struct JoinedRecord {
    std::string text; // its lines without the white space around them
    size_t line = 0;  // the first of them, counted from 1
};

class RecordReader {
public:
    explicit RecordReader(std::string_view file) : rest_(file) {}

    // Nothing at the end. A line that belongs to no record is one by itself, which cannot be parsed.
    std::optional<JoinedRecord> ReadObjectRecord();

private:
    std::string_view rest_;
    size_t line_ = 0;
};

std::optional<ObjectRecord> ParseObjectRecord(std::string_view text); // nullopt if a quote is missing

// Comments with the names, in UTF-8, that the aliases in a backup stand for; and the reading of them.
std::string NameComments(std::string_view backup);
void LearnNames(std::string_view file);

} // namespace desktools
