// Checks that the programs exist that are associated with file types and file name patterns.
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "desktop/tools/prfaudit/checks.h"
#include "desktop/tools/prfaudit/objects.h"
#include "desktop/tools/prfaudit/paths.h"
#include "desktop/tools/prfaudit/profiles.h"
#include "desktop/tools/prfaudit/report.h"
#include "platform/control/bytes.h"

#include <algorithm>

namespace prfaudit {
namespace {

// The value is a list of decimal handles, each followed by a zero byte. Entries that read as 0,
// such as an empty one, are skipped, so an empty result means that nothing is associated.
std::vector<HOBJECT> ProgramsIn(const std::string& value) {
    std::vector<HOBJECT> programs;
    // If no zero byte follows, find returns npos, and min turns that into the size. Otherwise npos
    // + 1 would wrap around to 0 and the loop would not end. With "123", zero, "456", zero, the
    // size is 8 and `at` takes the values 0, 4 and 8.
    for (size_t at = 0; at < value.size(); at = std::min(value.find('\0', at), value.size()) + 1) {
        if (const HOBJECT program = HOBJECT(strtoll(&value[at], nullptr, 10))) programs.push_back(program);
    }
    return programs;
}

// Decides whether the key keeps this program. A handle without an object is rejected here without
// a question. If the path of a file is missing, the user is asked whether to keep it, so here a
// yes means no change. Paths without a drive letter are not tested.
bool Stays(const std::string& key, HOBJECT program) {
    const OptionalText text = IsObjectAbstract(program) ? GetAbstractTitle(program) : DescribeHandle(program);
    if (!text) return LogMessage(kImportant, "Object %5X - DOES NOT EXIST!\n", program), false;
    const bool missing = IsObjectDisk(program) && HasDriveLetter(*text) && PathMissing(*text);
    LogMessage(missing, "Object %5X - %s%s\n", program, text->c_str(), missing ? kUnableToAccess : "");
    return !missing ||
           OfferCorrection("Keep " + key + " associated with (non-locateable) " + *text + " ?", kYes);
}

void CheckKey(const char* application, const std::string& key) {
    const std::vector<HOBJECT> programs = ProgramsIn(ReadEntry(application, key));
    LogMessage(kListing, "%s is associated with :\n", key.c_str());
    if (programs.empty()) LogMessage(kListing, " - NOTHING\n");
    std::vector<HOBJECT> missing;
    for (HOBJECT program : programs) {
        if (!Stays(key, program)) missing.push_back(program);
    }
    if (missing.empty()) return;
    ShowFinding("Error(s) in association(s) for " + key + " found!");
    if (!OfferCorrection(Format("Remove the not-existing reference(s) in / %s:%s?", application, key.c_str()),
                         kYes))
        return;
    // The desktop may have added programs to the list meanwhile, for example while a question was open.
    std::string kept;
    // Removes by handle, not by position: every occurrence of a missing program goes, the others
    // keep their order, and programs added meanwhile stay without having been tested.
    for (HOBJECT program : ProgramsIn(deskkit::ProfileValue(run.user, application, key))) {
        if (!std::ranges::count(missing, program)) kept += Terminated(std::to_string(program));
    }
    WriteProfileEntry(application, key, run.user, kept.empty() ? Terminated("") : kept);
}

} // namespace

void CheckAssociations(Associations which) {
    const bool byType = which == Associations::ByType;
    const char* application = byType ? kTypeAssociations : kFilterAssociations;
    if (!BeginCheck(application,
                    Format("The following routine checks the associations that are set/based on file %s.",
                           byType ? "types (e.g. Plain Text)" : "templates (e.g. *.TXT)")))
        return;
    const std::vector<std::string> keys = deskkit::ProfileKeys(run.user, application);
    if (keys.empty()) LogMessage(kListing, "No %s records found !\n", application);
    for (const std::string& key : keys) CheckKey(application, key);
}

} // namespace prfaudit
