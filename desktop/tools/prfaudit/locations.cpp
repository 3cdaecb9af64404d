// Checks the identifiers of objects, such as <WP_DESKTOP>. An identifier is stored twice: in the record of
// its object, and as a key in the user profile that leads to the object.
#include "desktop/tools/common/object_ids.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "desktop/tools/prfaudit/checks.h"
#include "desktop/tools/prfaudit/objects.h"
#include "desktop/tools/prfaudit/paths.h"
#include "desktop/tools/prfaudit/profiles.h"
#include "desktop/tools/prfaudit/report.h"
#include "platform/control/bytes.h"
#include "platform/control/files/files.h"

using namespace deskkit;

namespace prfaudit {
namespace {

constexpr char kConflict[] = "OBJECTID Conflict found!";

struct Claimant {
    std::string text, identifier;
    Target state = Target::There;
};

Claimant FindClaimant(const std::string& key, HOBJECT object) {
    const Claimant none = {Format("Object %5X - DOES NOT EXIST!", object), "", Target::Gone};
    SavedObjectData record;
    if (IsObjectAbstract(object)) {
        if (!GetClassInfo(run.user, object, &record)) return none;
        return {TitleOf(record).value_or(Format("Object %5X - no title specified!", object)),
                IdentifierOf(record)};
    }
    if (!IsObjectDisk(object))
        return {Format("OBJECT %5X - Object of baseclass %s\n", object, GetBaseClassString(object)), key};
    OptionalText path = DescribeHandle(object);
    if (!path) return none;
    if (HasDriveLetter(*path) && NoteIfMissing(&*path, kUnableToAccess)) return {*path, "", Target::Away};
    // The identifier cannot be read from the file, because the file is missing or belongs to another system.
    // So the identifier in the profile is assumed to be right.
    if (settings.alternateDirectory || !platform::FileExists(*path)) return {*path, key};
    GetClassInfo(run.system, object, &record);
    return {*path, IdentifierOf(record)};
}

void Remove(const std::string& key) { WriteProfileEntry(kIdentifiers, key, run.user, ""); }

void ReportRefusal(const std::string& description) {
    LogMessage(kImportant, "Unable to assign new OBJECTID to %s\n", description.c_str());
}

void OnOtherIdentifier(const std::string& key, HOBJECT object, const Claimant& target) {
    LogMessage(kImportant, "OBJECT %s (%X - %s) CLAIMS TO HAVE ID '%s'!\n", key.c_str(), object,
               target.text.c_str(), target.identifier.c_str());
    ShowFinding(kConflict);
    if (!OfferCorrection("Remove this incorrect location record?", kYes)) return;
    Remove(key);
    // According to its record, the object has the identifier `target.identifier`. If the profile has no entry
    // for this identifier, one is added. An existing entry does not change: it leads to this object already,
    // or to another one, which must keep its identifier.
    if (ProfileValue(run.user, kIdentifiers, target.identifier).empty())
        SetIdentifier(object, target.identifier);
}

void OnNoIdentifier(const std::string& key, HOBJECT object, const Claimant& target) {
    LogMessage(kImportant, "OBJECT %s (%s) CLAIMS TO HAVE NO ID!\n", key.c_str(), target.text.c_str());
    ShowFinding(kConflict);
    if (!OfferCorrection("Assign " + key + " to this object?", kYes)) return;
    if (!SetIdentifier(object, key)) return ReportRefusal(target.text);
    LogMessage(kImportant, "Setting ID %s for %s\n", key.c_str(), target.text.c_str());
}

void CheckRecord(const std::string& key) {
    const std::string value = ReadEntry(kIdentifiers, key);
    if (value.size() != sizeof(HOBJECT)) {
        LogMessage(kImportant, "%s CONTAINS AN INVALID VALUE!\n", key.c_str());
        if (OfferCorrection("Remove invalid location record?", kYes)) Remove(key);
        return;
    }
    const HOBJECT object = Numbers(value)[0];
    const Claimant target = FindClaimant(key, object);
    const bool missing = target.state != Target::There;
    LogMessage(missing, "%-15s points to %5X - %s\n", key.c_str(), object, target.text.c_str());
    if (missing) {
        ShowFinding("Non-existing location found!");
        if (OfferCorrection("Remove non-existing location record?", target.state == Target::Gone))
            Remove(key);
    } else if (!settings.alternateDirectory && target.identifier != key) {
        (target.identifier.empty() ? OnNoIdentifier : OnOtherIdentifier)(key, object, target);
    }
}

// Whether two handles lead to the same file. If so, CheckLocation accepts an identifier that leads to either
// of them. It does not report that the file has two handles, because CheckHandlesPaths does.
bool AreOneFile(HOBJECT object, HOBJECT other) {
    const OptionalText path = ResolveDiskHandle(Mark::No, run.system, object),
                       otherPath = ResolveDiskHandle(Mark::No, run.system, other);
    return path && otherPath && platform::SameFile(*path, *otherPath);
}

void OnNotRecorded(const std::string& identifier, HOBJECT object, const std::string& description) {
    LogMessage(kImportant, "  OBJECTID %s (from %s) NOT FOUND AT %s\n", identifier.c_str(),
               description.c_str(), kIdentifiers);
    if (!OfferCorrection("Assign " + identifier + " to " + description + "?", kYes)) return;
    if (!SetIdentifier(object, identifier)) return ReportRefusal(description);
    LogMessage(kImportant, "  Setting ID %s for this object\n", identifier.c_str());
}

void OnRecordedForAnother(const std::string& identifier, HOBJECT object, const std::string& description,
                          HOBJECT other) {
    const OptionalText text = TitleOrDescription(other);
    const std::string whom = text ? Format("ANOTHER OBJECT %5X - %s", other, text->c_str())
                                  : Format("A ANOTHER, NON-EXISTING OBJECT %5X!", other);
    LogMessage(kImportant, "  OBJECTID %s (from %5X - %s) POINTS TO %s\n", identifier.c_str(), object,
               description.c_str(), whom.c_str());
    if (!OfferCorrection("Assign a new OBJECTID to " + description + "?", kYes)) return;
    NewObjectIDs made;
    const std::string fresh = MakeObjectID(description, &made);
    if (!SetIdentifier(object, fresh)) return ReportRefusal(description);
    LogMessage(kImportant, "Setting OBJECTID %s for %5X - %s\n", fresh.c_str(), object, description.c_str());
}

} // namespace

void CheckLocation() {
    if (!BeginCheck(kIdentifiers, "The workplace shell keeps logical names for several locations./"
                                  "These are names as <WP_DESKTOP>. These names are not always/"
                                  "removed. This routine checks the existence of the locations these/"
                                  "logical names point to."))
        return;
    const std::vector<std::string> keys = ProfileKeys(run.user, kIdentifiers);
    if (keys.empty())
        LogMessage(kImportant, "No %s records found !\nThere should be %s records\n", kIdentifiers,
                   kIdentifiers);
    for (const std::string& key : keys) {
        // The key may no longer exist, because setting an identifier for an object can remove other keys.
        uint32_t size = 0;
        if (PrfQueryProfileSize(run.user, kIdentifiers, key.c_str(), &size)) CheckRecord(key);
    }
}

void CheckLocation(const std::string& identifier, HOBJECT object, const std::string& description) {
    if (settings.alternateDirectory) return;
    const std::vector<uint32_t> recorded = Numbers(ProfileValue(run.user, kIdentifiers, identifier));
    if (recorded.empty())
        OnNotRecorded(identifier, object, description);
    else if (recorded[0] != object && !AreOneFile(object, recorded[0]))
        OnRecordedForAnother(identifier, object, description, recorded[0]);
    else
        return;
    ShowFinding("Error found in OBJECTID setting!");
}

} // namespace prfaudit
