// The state of the shell: the objects in memory, the table of handles, and the profile changes made
// by the current request or message.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/attributes/file_operations.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/pmwp/classes/files.h"
#include "platform/desktop/pmwp/classes/references.h"
#include "platform/desktop/pmwp/workplace/seen_files.h"

#include <functional>
#include <set>

namespace platform::desktop {

inline constexpr char kDesktopId[] = "<WP_DESKTOP>", kNowhereId[] = "<WP_NOWHERE>",
                      kTemplatesId[] = "<WP_TEMPS>";
inline constexpr char kRecordAttribute[] = ".CLASSINFO", kTitleAttribute[] = ".LONGNAME",
                      kTypeAttribute[] = ".TYPE", kIconAttribute[] = ".ICON", kOpenIconAttribute[] = ".ICON1",
                      kPositionsAttribute[] = ".ICONPOS";
inline constexpr const char* kObjectAttributes[] = {kRecordAttribute,   kTitleAttribute,
                                                    kTypeAttribute,     kIconAttribute,
                                                    kOpenIconAttribute, kPositionsAttribute};
inline constexpr char kRootFile[] = "\\WP ROOT. SF";
inline constexpr size_t kMaxIcon = 65000;

class Workplace {
public:
    WPObject* ByHandle(HOBJECT handle);
    WPFileSystem* ByPath(const std::string& path);         // spelled in any way
    WPFileSystem* InMemory(const std::string& path) const; // spelled as the object has it. Null if it is not
    // Also an object whose file is away: then its handle and its title are all that can be queried.
    WPObject* Known(HOBJECT handle);
    WPObject* KnownTarget(WPObject* object); // what a shadow leads to, or the object itself
    WPFileSystem* Away(const std::string& path);
    std::vector<WPObject*> Content(WPFolder* folder);
    std::vector<WPAbstract*> AbstractContent(uint16_t folder);
    std::vector<WPAbstract*> AbstractObjectsIn(const std::string& path); // at any depth
    std::vector<WPAbstract*> AbstractObjects();

    // `record` is what a copy begins with. A failure sets the last error.
    WPObject* Create(M_WPObject* objectClass, const std::string& title, const SetupString& setup,
                     WPFolder* folder, const SavedData* record = nullptr);

    uint16_t FolderOf(WPAbstract* object);
    void PutInto(WPAbstract* object, uint16_t folder);            // 0 for none
    void Renamed(const std::string& from, const std::string& to); // with all inside it
    // For a file that the user has deleted: deletes all that was inside it, and its handles.
    void Removed(const std::string& path);
    // For a file that is another one now, or is missing. Its records stay, because it may return.
    void Reread(const std::string& path);
    // An object in a folder, at any depth, that may not be deleted. Null if there is none.
    WPObject* FindProtectedIn(WPObject* folder, const std::function<bool(WPObject*)>& mayGo);
    // Whether a shadow outside it leads to the object, or to a file in that folder. It is deleted with them.
    bool HasShadowsElsewhere(WPObject* object);
    // The file becomes an object of another class, and keeps its handle and its settings.
    WPFileSystem* ChangeClass(WPFileSystem* file, M_WPObject* objectClass);
    // Shadows, buttons and associations that lead to the old object lead to the new one from now on.
    void Succeed(WPObject* old, WPObject* successor);
    // Commit takes out what refers to it: identifier, associations, shadows.
    void Forget(WPObject* object, HOBJECT handle);
    // To be called when an object gets an identifier, and when a shadow is linked to it.
    void NoteIdentifier(HOBJECT object, const std::string& identifier);
    void NoteLink(HOBJECT object, WPShadow* shadow);

    // Writes the handles first, so that a crash in between leaves no dangling references.
    bool Commit();
    // Returns false if that loses an object or a setting. The paths of files are not lost: they are written
    // when there is room again.
    bool CommitLosesNothing();

    Profile user{HINI_USERPROFILE, PRF_SYNC_LATER}, system{HINI_SYSTEMPROFILE, PRF_SYNC_LATER};
    HandleTable handles{system};
    bool hasWindows = false;
    uint32_t renames = 0; // of files and folders, in this process
    // Tells the views that an object looks different or, with `moved`, that some have come or gone.
    std::function<void(bool moved)> onChange = [](bool) {};

private:
    template <class Base> Base* Awaken(M_WPObject* objectClass, SavedData record);
    WPAbstract* ByNumber(uint16_t number);
    using AttributeReader = std::function<std::string(const char* name)>;
    WPFileSystem* File(const std::string& path, FileKind kind,
                       const AttributeReader& read, // empty if it has none
                       const SeenFile* seen = nullptr);
    WPFileSystem* File(const SeenFile& seen);
    WPObject* CreateFile(M_WPObject* objectClass, const std::string& title, WPFolder* folder);
    WPObject* CreateAbstract(M_WPObject* objectClass, const std::string& title, WPFolder* folder,
                             SavedData record);
    uint16_t NewNumber();
    void FindReferences();
    void DropReferences();
    std::vector<WPFileSystem*> TakeFiles(const std::string& path); // out of the list, with all inside it

    std::vector<std::unique_ptr<WPObject>> all_;
    std::map<uint16_t, WPAbstract*> abstract_;
    std::map<std::string, WPFileSystem*> files_, away_;
    std::vector<WPAbstract*> transient_, unconfirmed_;
    // All references of these kinds, and some that no longer hold.
    std::map<HOBJECT, std::set<std::string>> identifiers_;
    std::map<HOBJECT, std::set<WPShadow*>> shadows_;
    uint64_t foreignChanges_ = 0; // to the user profile, when these were read
    // Since the last commit:
    std::set<HOBJECT> deleted_;
    std::set<uint16_t> foldersOfDeleted_;
};

Workplace& TheWorkplace();
WPFolder* FolderNamed(const std::string& identifierOrPath); // a drive or a shadow leads to its folder
bool LeadsToFolder(WPObject* object);                       // without asking a drive whether it is ready

// Carries out a setup string, saves what it changed, and then opens what it asks for.
bool ApplySetup(WPObject* object, const SetupString& setup);
bool LocksUpAtStart();
void MakeStandardObjects(); // those that were never made
void InstallLibraries();    // the class libraries that come with the desktop
// If the folder with this identifier is missing, but the one around it is there, puts an empty one in its
// place. All that is stored about the old one then applies to this one, and to the old one again when it is
// back. `place` is the only path that is wanted; empty for any. Returns the path of a folder that was
// missing.
std::string ReplaceIfMissing(const std::string& identifier, const std::string& place = "");

inline bool IsIdentifier(const std::string& text) {
    return text.size() > 2 && text.size() < 256 && text.front() == '<' && text.back() == '>';
}
// The drives whose tops are in a folder, by their names there. Such a top goes by the name of its drive only,
// or all in it would get two handles.
std::map<std::string, std::string> DrivesIn(const std::string& path);
std::string RecordAtTop(const std::string& path); // that the top of a drive keeps in a file
std::string FileNameFor(const std::string& title);
std::string FreePath(WPFolder* folder, const std::string& name); // with a number, if the name is taken
// Tells a file from a later one of the same name, which can even get its number. Empty if it is missing.
std::vector<int64_t> IdentityOfFile(const std::string& path);
// While files are being moved to another drive, the user may give their old name to something new. What is
// stored about them follows them as soon as the name is free.
void FollowMovedFiles();
bool Matches(const std::string& pattern, const std::string& name);
bool MatchesAny(const std::string& patterns, const std::string& name); // with commas between them
// The file that the keywords for an icon name, or the resource: its number and module. Empty if they name
// none.
std::string IconOfSetup(const std::optional<std::string>& file, const std::vector<std::string>& resource);
HPOINTER IconFrom(const std::string& png); // the same one for the same picture

// --- Classes ---
M_WPObject* ClassOfFile(const std::string& name, const std::string& type); // null if no class claims it
std::vector<OBJCLASS> AllClasses();
uint32_t RegisterClass(const std::string& name, const std::string& module); // 0 or WPERR_
uint32_t DeregisterClass(const std::string& name);

// --- Associations ---
std::vector<HOBJECT> AssociatedHandles(const char* application, const std::string& key);
std::string AssociationsOf(const char* application, HOBJECT program); // with commas between them
void Associate(const char* application, HOBJECT program,
               std::vector<std::string> keys);                              // and no others
void PassOnAssociations(const char* application, HOBJECT from, HOBJECT to); // those that both have
void EndAssociations(const char* application, const std::function<bool(HOBJECT program)>& which);

} // namespace platform::desktop
