// Checks the keys in the profiles that refer to objects. Such a key can remain in the profile when its object
// is deleted.
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "desktop/tools/prfaudit/checks.h"
#include "desktop/tools/prfaudit/objects.h"
#include "desktop/tools/prfaudit/paths.h"
#include "desktop/tools/prfaudit/profiles.h"
#include "desktop/tools/prfaudit/report.h"

namespace prfaudit {
namespace {

// A key of a profile, whose name contains the handle, the number or the path of an object. The functions
// ByHandle, ByPath and so on look up this object, report it with LogMessage, and return whether it exists.
struct Key {
    // Neither string is owned. In CheckReferenceRecords, the name points into the list of keys, so
    // a report function must not keep it after it returns.
    const char *application, *name;
};

// Reading stops at the first character that is not a digit, and text without a leading number
// gives 0. The text "131072" gives 0x20000. Using strtoll keeps large handles from being clamped
// where long has only 32 bits.
HOBJECT Decimal(const char* text) { return HOBJECT(strtoll(text, nullptr, 10)); }

// Turns the result of a lookup into a verdict. No text means that the object is unknown, which
// gives Gone. A disk object that has a text but is missing gives Away, as it may come back.
// Anything else is There. The difference matters later, because CheckReferenceRecords never
// removes an Away key without asking.
Target ReportTarget(Key key, HOBJECT object, OptionalText text) {
    if (!text) {
        LogMessage(kImportant, "%s:%s\n  POINTS TO %X - NON-EXISTING OBJECT\n", key.application, key.name,
                   object);
        return Target::Gone;
    }
    // The test for a disk object comes first, so that the title of an abstract object is not
    // examined as if it were a path. NoteIfMissing receives a pointer to the text and may change
    // it, so it has to run before the text is logged.
    const bool missing = IsObjectDisk(object) && NoteIfMissing(&*text, kUnableToAccess);
    LogMessage(missing, "%s:%s\n  points to %X - %s\n", key.application, key.name, object, text->c_str());
    return missing ? Target::Away : Target::There;
}

Target ByAbstractNumber(Key key) {
    // The key is not used as a handle directly. It is reduced to its number, from which the handle
    // of an abstract object is built. ByHandle, in contrast, takes the key as a complete handle.
    const HOBJECT object = MakeAbstractHandle(NumberOf(Decimal(key.name)));
    return ReportTarget(key, object, GetAbstractTitle(object));
}

Target ByHandle(Key key) {
    return ReportTarget(key, Decimal(key.name), TitleOrDescription(Decimal(key.name)));
}

Target ByPrintHandle(Key key) {
    // The key "131072" has this value. It is accepted without a lookup or a log line, since a
    // lookup could report it as a missing object and lead to its removal.
    constexpr HOBJECT kNoPrinter = 0x20000;
    return Decimal(key.name) == kNoPrinter ? Target::There : ByHandle(key);
}

// Checks the key for the window position of a folder. If the folder is missing, but may come back, marks its
// handle as being in use. Otherwise, PRFAUDIT could offer to remove the handle, and the folder would lose its
// window position. The handle of an existing folder does not need this protection.
Target ByHandleWithoutUse(Key key) {
    const HOBJECT object = Decimal(key.name);
    // Only handles of disk objects can be resolved to a path and marked. Others are looked up by
    // title and are either There or Gone.
    if (!IsObjectDisk(object)) return ReportTarget(key, object, GetAbstractTitle(object));
    // The first lookup must not mark the handle, because it is not yet known whether the object is
    // missing. The second one below is made only for its mark, and its result is dropped.
    const Target target = ReportTarget(key, object, ResolveDiskHandle(Mark::No, run.system, object));
    if (target == Target::Away) ResolveDiskHandle(Mark::InUse, run.system, object);
    return target;
}

Target ByIconOwner(Key key) {
    // The names of these keys are not read with Decimal. NumberOfKey extracts the number of the
    // object from them.
    const HOBJECT object = MakeAbstractHandle(deskkit::NumberOfKey(key.name));
    const OptionalText title = GetAbstractTitle(object);
    // An icon whose owner exists is logged with the level false, a finding with true. The capital
    // TO makes findings stand out in the log.
    LogMessage(!title, "%s:%s\n  belongs %s %X - %s\n", key.application, key.name, title ? "to" : "TO",
               object, title.value_or("NON-EXISTING OBJECT").c_str());
    return title ? Target::There : Target::Gone;
}

Target ByTemplateHandle(Key key) {
    // The handle follows the first colon, so in a key such as "Name:131077" the number starts one
    // character after it. A key without a colon is logged but returns There, so it is never
    // offered for removal: without a handle, nothing shows that its object is gone.
    const size_t colon = std::string_view(key.name).find(':');
    if (colon == std::string_view::npos)
        return LogMessage(kImportant, "Corrupted record found: %s\n", key.name), Target::There;
    const HOBJECT object = Decimal(key.name + colon + 1);
    if (IsObjectDisk(object) || IsObjectAbstract(object))
        return ReportTarget(key, object, TitleOrDescription(object));
    // A handle that is neither a disk nor an abstract object cannot be looked up by title here. It
    // is listed with its base class and kept.
    LogMessage(kListing, "%s:%s\n  POINTS TO %X - OBJECT OF BASECLASS %s\n", key.application, key.name,
               object, GetBaseClassString(object));
    return Target::There;
}

// The key itself is the path. A missing path is Away and never Gone, because it may only be
// inaccessible at the moment.
Target ByPath(Key key) {
    const bool missing = PathMissing(key.name);
    LogMessage(missing, "%s:%s%s\n", key.application, key.name, missing ? " <-UNABLE TO ACCESS" : "");
    return missing ? Target::Away : Target::There;
}

// Says when the user sees noticeText. AtEnd shows it once after the loop, however many keys were
// found. ForEach shows it for each finding, even if the key has just been removed. ForEachKept
// shows it only for a key that stays in the profile.
enum class Notice { Never, AtEnd, ForEach, ForEachKept };

// Describes one section, so that a single loop can check all of them. The function in `report`
// must return There for each key that is to be left alone, since any other result leads to a
// removal or to an offer of one.
struct Member {
    const char* application;
    Target (*report)(Key);
    const char* explanation;
    const char* question;
    Notice notice = Notice::Never;
    // May stay null only with Notice::Never, since the other kinds pass it on to be displayed.
    const char* noticeText = nullptr;
    // Replaces the application name in the message that no records were found. If it is null, the
    // full name is used.
    const char* shortName = nullptr;
};

// The sections of the profiles that CheckReferenceRecords can check, in the order of the enum References.
constexpr Member kMembers[] = {
    {kAbstractIcons, ByIconOwner,
     "The workplace shell stores icons for some abstract objects in /"
     "separate record in the ini-file. This routine checks if the ojects/these icons belong to still exists!",
     "Remove this abstract icon ?", Notice::ForEach, "Icons found for non-existing abstract objects!"},
    {"PMWP_ASSOC_CHECKSUM", ByHandle,
     "This routine checks Checksum records that are in the ini-files. /"
     "These records refer to desktop-objects which could be non-existing.",
     "Remove checksum for a non-existing object?", Notice::ForEach,
     "Checksums for non-existing objects found!"},
    {kFolderPlaces, ByHandleWithoutUse,
     "The workplace shell continuously stores presentation parameters /"
     "(position, fonts, etc.) for desktop-objects in the ini-files but/"
     "apparantly never removes them. This routine checks the existence/"
     "of these objects. Removing them by mistake results in loosing their/position and some other values.",
     "Remove stored windowposition for non-existing object ?", Notice::AtEnd,
     "Stored windowpositions found for non-locateable/or non-existing objects!"},
    {"PM_PrintObject:JobCnrPos", ByAbstractNumber,
     "The workplace shell continuously stores presentation parameters /"
     "(position, fonts, etc.) for printer queue windows but apparantly/"
     "never removes them. This routine checks the existence of these objects.",
     "Remove stored JobCnrPos for non-existing object ?"},
    {"PM_Workplace:PalettePos", ByAbstractNumber,
     "The workplace shell stores positions for the various palettes in /"
     "the ini-files but apparantly never removes them when the palettes/"
     "are deleted. This routine checks the existence of these objects.",
     "Remove stored palettepos for non-existing object ?", Notice::AtEnd,
     "Stored palettepos records found for non-locateable/or non-existing objects!", "PalettePos"},
    {"PM_Workplace:StatusPos", ByAbstractNumber,
     "The workplace shell stores positions for Power objects in /"
     "the ini-files but apparantly never removes them when the power objects/"
     "are deleted. This routine checks the existence of these objects.",
     "Remove stored StatusPos for non-existing object ?", Notice::AtEnd,
     "Stored statuspos records found for non-locateable/or non-existing objects!", "StatusPos"},
    {"PM_PrintObject", ByPrintHandle,
     "The workplace shell stores a list of print objects in /"
     "the ini-files but apparantly sometimes fails to remove them when these/"
     "objects are deleted. This routine checks the existence of these objects.",
     "Remove stored printobject record for non-existing object ?", Notice::AtEnd,
     "Stored printobjects records found for non-locateable/or non-existing objects!"},
    {"PM_Workplace:Templates", ByTemplateHandle,
     "For some existing object classes template-objects can be created./"
     "The workplace shell keeps a list of these templates in the ini-files./"
     "Sometimes this list keeps a template when the object it refers to no/longer exist.",
     "Remove this template that is based on a non-existing object ?", Notice::ForEach,
     "Template found based on non-existing objects!"},
    {"FolderWorkareaRunningObjects", ByPath,
     "The workplace shell keeps a list of all open workarea's in the ini/"
     "files. This routine checks the existence of the location these/references point to.",
     "Remove non-existing workarea?", Notice::ForEachKept, "Non-existing workarea found!"},
};

} // namespace

void CheckReferenceRecords(References which) {
    // The enum value is the index, without a range check. A new section must therefore be inserted
    // at the same position in the enum and in the table.
    const Member& member = kMembers[size_t(which)];
    // The profile chosen here is used both for reading the keys and for deleting them. Only the
    // work areas are kept in the system profile.
    const HINI profile = which == References::WorkAreas ? run.system : run.user;
    if (!BeginCheck(member.application, member.explanation)) return;
    // The names are collected before the loop, so deleting entries does not disturb the iteration.
    const std::vector<std::string> keys = deskkit::ProfileKeys(profile, member.application);
    if (keys.empty())
        return void(LogMessage(kListing, "No %s records found !\n",
                               member.shortName ? member.shortName : member.application));

    // There are many window positions, and losing one does little harm. So the user can have all removed at
    // once.
    const bool unasked =
        which == References::FolderPlaces && settings.correct &&
        !AskCorrection(Format("Confirm all removals for non-existing %s records?", member.application), kNo);
    // The question above asks whether to confirm each removal, so the answer no is what turns
    // `unasked` on. It is asked only for window positions and only if corrections are enabled.
    bool found = false, corrected = false;
    for (const std::string& key : keys) {
        const Target target = member.report({member.application, key.c_str()});
        if (target == Target::There) continue;
        found = true;
        const bool isGone = target == Target::Gone;
        // Even with `unasked`, only Gone keys are removed silently. With three Gone and two Away
        // keys, three are deleted at once and the user is still asked about the other two.
        // OfferCorrection also learns whether the object is gone. The empty data makes
        // WriteProfileEntry delete the key, and each deletion is a write of its own.
        if ((unasked && isGone) || OfferCorrection(member.question, isGone))
            WriteProfileEntry(member.application, key, profile, ""), corrected = true;
        else if (member.notice == Notice::ForEachKept && !settings.silent && !settings.AnswersItself())
            ShowBox(member.noticeText);
        if (member.notice == Notice::ForEach) ShowFinding(member.noticeText);
    }
    if (found && member.notice == Notice::AtEnd) ShowFinding(member.noticeText);
    // Silent removals show no question for each key, so this box tells the user that something was
    // changed. In the other cases, the user has already dealt with each key.
    if (corrected && unasked && !settings.AnswersItself()) ShowBox("Error(s) found and corrected!");
}

} // namespace prfaudit
