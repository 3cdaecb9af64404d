// The state of the shell: the objects in memory, the table of handles, and changes of the profiles that are
// not written yet.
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
    WPFileSystem* ByPath(const std::string& path); // in any spelling
    // Returns the object of a file if it is in memory, otherwise null. `path` must be spelled as in the
    // object.
    WPFileSystem* InMemory(const std::string& path) const;
    // Returns the object with this handle, even if its file is missing for now. Then only the handle and the
    // title of the object can be queried.
    WPObject* Known(HOBJECT handle);
    WPObject* KnownTarget(WPObject* object); // the object to which a shadow leads, or `object` itself
    WPFileSystem* Away(const std::string& path);
    std::vector<WPObject*> Content(WPFolder* folder);
    std::vector<WPAbstract*> AbstractContent(uint16_t folder);
    std::vector<WPAbstract*> AbstractObjectsIn(const std::string& path); // at any depth
    std::vector<WPAbstract*> AbstractObjects();

    // Creates an object in `folder`. If it is a copy, `record` has the settings of the original. Returns null
    // and sets the last error if this fails.
    WPObject* Create(M_WPObject* objectClass, const std::string& title, const SetupString& setup,
                     WPFolder* folder, const SavedData* record = nullptr);

    uint16_t FolderOf(WPAbstract* object);
    void PutInto(WPAbstract* object, uint16_t folder); // 0: into no folder
    // Updates what is stored about a file or folder that has been renamed or moved, and about everything
    // inside it.
    void Renamed(const std::string& from, const std::string& to);
    // Removes the handle of a file or folder that the shell has deleted, and all objects and handles that
    // were inside it.
    void Removed(const std::string& path);
    // Frees the object of a file or folder, and those of all files inside it, so that the files are read
    // again. What is stored about the files, such as their handles and attributes, is kept.
    void Reread(const std::string& path);
    // Returns an object inside `folder`, at any depth, for which `mayGo` returns false. Returns null if there
    // is none.
    WPObject* FindProtectedIn(WPObject* folder, const std::function<bool(WPObject*)>& mayGo);
    // Whether a shadow outside `object` leads to it or to a file inside it.
    bool HasShadowsElsewhere(WPObject* object);
    // Makes a file an object of another class. It keeps its handle and its settings.
    WPFileSystem* ChangeClass(WPFileSystem* file, M_WPObject* objectClass);
    // Makes all shadows and launch pad buttons that lead to `old` lead to `successor`. If both are associated
    // with the same files, `successor` gets the position of `old` in the list of programs.
    void Succeed(WPObject* old, WPObject* successor);
    // Closes the views of an object and marks it as freed. The next commit removes everything that refers to
    // `handle`: identifiers, associations and shadows. `object` can be null, and `handle` can be 0.
    void Forget(WPObject* object, HOBJECT handle);
    // These functions must be called when an object gets an identifier, and when a shadow is linked to an
    // object.
    void NoteIdentifier(HOBJECT object, const std::string& identifier);
    void NoteLink(HOBJECT object, WPShadow* shadow);

    // Writes all changes to the profiles. The handles are written first, so that a crash in between leaves no
    // reference to a handle that does not exist.
    bool Commit();
    // Writes all changes to the profiles, like Commit. Returns false only if objects or settings were lost
    // because of an error. New handles of files are not lost, because they stay in memory for the next
    // commit.
    bool CommitLosesNothing();

    Profile user{HINI_USERPROFILE, PRF_SYNC_LATER}, system{HINI_SYSTEMPROFILE, PRF_SYNC_LATER};
    HandleTable handles{system};
    bool hasWindows = false;
    uint32_t renames = 0;
    // Updates the views. If `moved` is true, they find out again which objects they must show, because
    // objects may have been created, deleted, renamed or moved. Otherwise they are only drawn again, for
    // example because an icon has changed.
    std::function<void(bool moved)> onChange = [](bool) {};

private:
    template <class Base> Base* Awaken(M_WPObject* objectClass, SavedData record);
    WPAbstract* ByNumber(uint16_t number);
    using AttributeReader = std::function<std::string(const char* name)>;
    WPFileSystem* File(const std::string& path, FileKind kind,
                       const AttributeReader& read, // empty if the file has none
                       const SeenFile* seen = nullptr);
    WPFileSystem* File(const SeenFile& seen);
    WPObject* CreateFile(M_WPObject* objectClass, const std::string& title, WPFolder* folder);
    WPObject* CreateAbstract(M_WPObject* objectClass, const std::string& title, WPFolder* folder,
                             SavedData record);
    uint16_t NewNumber();
    void FindReferences();
    void DropReferences();
    // Removes the objects of the file or folder `path`, and of everything inside it, from `files_`, and
    // returns them.
    std::vector<WPFileSystem*> TakeFiles(const std::string& path);

    std::vector<std::unique_ptr<WPObject>> all_;
    std::map<uint16_t, WPAbstract*> abstract_;
    std::map<std::string, WPFileSystem*> files_, away_;
    std::vector<WPAbstract*> transient_, unconfirmed_;
    // The identifiers and shadows of each object. Some of them may no longer lead to the object.
    std::map<HOBJECT, std::set<std::string>> identifiers_;
    std::map<HOBJECT, std::set<WPShadow*>> shadows_;
    // The number of changes that other programs had made to the user profile when `identifiers_` and
    // `shadows_` were read.
    uint64_t foreignChanges_ = 0;
    std::set<HOBJECT> deleted_;
    std::set<uint16_t> foldersOfDeleted_;
};

Workplace& TheWorkplace();
WPFolder* FolderNamed(const std::string& identifierOrPath); // a drive or a shadow leads to its folder
bool LeadsToFolder(WPObject* object);                       // without asking a drive whether it is ready

// Carries out a setup string and saves the changes. Then opens the object if there is the keyword OPEN.
bool ApplySetup(WPObject* object, const SetupString& setup);
bool LocksUpAtStart();
void MakeStandardObjects(); // creates those that were never created before
void InstallLibraries();    // the class libraries that come with the desktop
// Creates the folder with this identifier again if it is missing. The new folder is empty and has the same
// path. Returns this path, or an empty string if no folder was created.
//
// Does nothing if the folder around the missing one does not exist, either. If `place` is not empty, does
// nothing unless `place` is the path of the missing folder.
//
// All data that is stored about the missing folder then applies to the new one. If somebody puts the old
// folder back, the data applies to that one again.
std::string ReplaceIfMissing(const std::string& identifier, const std::string& place = "");

inline bool IsIdentifier(const std::string& text) {
    return text.size() > 2 && text.size() < 256 && text.front() == '<' && text.back() == '>';
}
// Returns the drives whose root folders are directly inside the folder `path`. This is possible because a
// drive letter can stand for any folder of the host. The keys are the names of the root folders, and the
// values are the drives, such as "D:".
//
// The desktop shows such a root folder only as a drive. Otherwise everything inside it would have two paths
// and two handles.
std::map<std::string, std::string> DrivesIn(const std::string& path);
// Returns the record with the desktop's settings for the root folder of a drive (see saved_data.h). It is
// stored in a file in that folder. `path` is the path of the drive, such as "C:". Returns an empty string for
// any other path, or if there is no such file.
std::string RecordAtTop(const std::string& path);
std::string FileNameFor(const std::string& title);
std::string FreePath(WPFolder* folder, const std::string& name); // adds a number if the name is taken
// Returns numbers that identify a file. A later file of the same name has other numbers, even if it has the
// same inode number. Returns an empty list if the file is missing.
std::vector<int64_t> IdentityOfFile(const std::string& path);
// Updates what is stored about files that are being moved to another drive, such as their handles. As soon as
// an original has been deleted, its data must get the path of the copy. Otherwise a new file at the old path
// would get this data. So this function must be called before files are read again.
void FollowMovedFiles();
bool Matches(const std::string& pattern, const std::string& name);
bool MatchesAny(const std::string& patterns, const std::string& name); // `patterns` are separated by commas
// Returns the icon that a setup string names, as the contents of an icon file or a PNG file. The setup string
// names a file, or the number and the module of a resource. Returns an empty string if it names none, or if
// there is no such icon.
std::string IconOfSetup(const std::optional<std::string>& file, const std::vector<std::string>& resource);
HPOINTER IconFrom(const std::string& png); // the same handle for the same picture

// --- Classes ---
M_WPObject* ClassOfFile(const std::string& name, const std::string& type); // null if no class claims it
std::vector<OBJCLASS> AllClasses();
// These functions return 0 or an error code (WPERR_...).
uint32_t RegisterClass(const std::string& name, const std::string& module);
uint32_t DeregisterClass(const std::string& name);

// --- Associations ---
std::vector<HOBJECT> AssociatedHandles(const char* application, const std::string& key);
std::string AssociationsOf(const char* application, HOBJECT program); // separated by commas
// Associates `program` with the file types or name patterns in `keys`, and ends its associations with all
// others. `application` is kTypeAssociations for file types, and kFilterAssociations for name patterns.
void Associate(const char* application, HOBJECT program, std::vector<std::string> keys);
// In each list of programs that contains both `from` and `to`, puts `to` in the place of `from`, and removes
// `from`. Each file type or name pattern has such a list. The first program in a list is the default.
void PassOnAssociations(const char* application, HOBJECT from, HOBJECT to);
void EndAssociations(const char* application, const std::function<bool(HOBJECT program)>& which);

} // namespace platform::desktop
