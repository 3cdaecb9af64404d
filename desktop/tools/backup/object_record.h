// Reads and writes the records of DESKSAVE.DAT. This file is a text in the process code page, except that the
// comments from NameComments are in UTF-8:
//
//     * a comment
//     OBJECT "WPProgram" "Title" "<WP_DESKTOP>"
//                  "TITLE=Title;
//                   OBJECTID=<WP_TITLE>;"
//
// A record contains the class, title and location of an object, and its setup string with each key on its own
// line. In the first three fields, carets have the same meaning as in the title of a setup string.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace desktools {

struct ObjectRecord {
    std::string className, title, location, setup; // as written in the file, with escaping carets
};

std::string RecordText(const ObjectRecord& record);

// Returns the keys of a setup string with their values, each with its semicolon.
std::vector<std::string> SplitKeys(std::string_view setup);

struct JoinedRecord {
    std::string text; // the lines of the record, without blanks at their ends
    size_t line = 0;  // the number of its first line, counted from 1
};

class RecordReader {
public:
    explicit RecordReader(std::string_view file) : rest_(file) {}

    // Returns the next record, or nullopt at the end of the file. A line outside a record is returned as a
    // record, which ParseObjectRecord refuses.
    std::optional<JoinedRecord> ReadObjectRecord();

private:
    std::string_view rest_;
    size_t line_ = 0;
};

std::optional<ObjectRecord> ParseObjectRecord(std::string_view text); // nullopt if it is damaged

// A backup contains an alias for each file name that the code page cannot express. NameComments returns
// comment lines with the real names in UTF-8. LearnNames reads these lines, so that the aliases can be
// converted back.
std::string NameComments(std::string_view backup);
void LearnNames(std::string_view file);

} // namespace desktools
