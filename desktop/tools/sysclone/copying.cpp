/*
 * Copies files of the running system or of the installation files to the drives of the new one,
 * and looks up their source paths. The copy functions lead to Copy_IT, which settles both paths,
 * shows them on the screen and then copies directly or by way of a compressed draft. Copy_If_Room
 * and CopyToTargetIfRoom first choose a drive with enough space and report a missing or oversized
 * file to the caller, whereas a failure inside Copy_IT ends the program through CopyFailed. The
 * set of overflowed folders is kept between calls, so the order of copies affects where later
 * files go.
 */
#include "desktop/tools/sysclone/copying.h"

#include "desktop/tools/sysclone/target.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/files/drives.h"
#include "platform/control/processes/processes.h"
#include "platform/control/text/messages.h"

#include <set>

namespace sysclone {

namespace {

constexpr int kSourceRow = 13, kArrowRow = 14, kTargetRow = 15, kCompressingRow = 17;

// Folders of which a file has gone to the second drive. An entry is not removed, and the text must
// match exactly, so callers need one spelling for each folder.
std::set<std::string> overflowedFolders;

std::string FindAlong(const std::string& folders, const std::string& name, const std::string& otherwise) {
    const std::string path = platform::SearchPath(folders, name);
    return path.empty() ? otherwise : path;
}

// Returns the full path of a file. From release 3.0 on, many files of \OS2 are in \OS2\BOOT, so a missing
// file is looked up there.
std::string Locate(const std::string& source) {
    const std::string full = platform::FullPath(source), name = NameOf(full);
    const std::string moved = OnDrive(full.c_str()[0], "\\OS2\\BOOT\\" + name);
    // Applies only to files directly in \OS2: a missing C:\OS2\X.SYS becomes C:\OS2\BOOT\X.SYS if
    // that exists. Otherwise the first path is returned, so that an error names the file that was
    // asked for.
    return !IsFile(full) && Upper(full).substr(1) == ":\\OS2\\" + Upper(name) && IsFile(moved) ? moved : full;
}

bool IsCompressed(const std::string& name, Mark mark) {
    if (!run.LX) return false;
    return mark == kCompress || name.ends_with(".DLL") || name.ends_with(".EXE") ||
           (name.ends_with(".COM") && !Contains(name, "SYSINSTX")) || Contains(name, "QVXKBD") ||
           Contains(name, "QVX1") || Contains(name, "QVX2");
}

void Copy(const std::string& source, const std::string& target) {
    // DosCopy would copy a folder with its contents, so a folder as source is turned into an
    // error.
    const APIRET code = IsFolder(source) ? APIRET(ERROR_ACCESS_DENIED)
                                         : DosCopy(source.c_str(), target.c_str(), DCPY_EXISTING);
    if (code) CopyFailed(code, source, target);
}

void CopyCompressed(const std::string& source, const std::string& target) {
    // LXLITE changes the file in place, so it works on a draft and the source stays as it is.
    const std::string draft = run.TMP_Dir + NameOf(source);
    Copy(source, draft);
    Show_Line("**Compressing File**", kCompressingRow);
    Run_IT(run.SYCLDIR + "LXLITE.EXE", platform::QuotedArgument(draft) + " /CS /N /B-");
    Copy(draft, target);
    Show_Line("", kCompressingRow);
    DosDelete(draft.c_str());
}

// Copies a file to the first of `drives` with enough space. Returns the letter of this drive, or 0 if the
// file is missing or does not fit.
char CopyToFirstWithRoom(const std::string& file, const std::string& drives, const std::string& folder,
                         Mark mark) {
    const std::string source = Locate(file);
    if (!IsFile(source)) {
        Write_Trace("Copy Failed for \"%s\" - %s (RC=%u)\n", file.c_str(),
                    Get_Message(ERROR_FILE_NOT_FOUND).c_str(), ERROR_FILE_NOT_FOUND);
        return 0;
    }
    const uint64_t size = File_Size(source);
    // The order of `drives` is the order of preference, and the size is that before compression.
    // Copy_IT does not return after a failure, so a returned letter means that the file was
    // copied.
    for (char drive : drives)
        if (size <= Disk_Space_Avail(drive)) return Copy_IT(source, OnDrive(drive, folder), mark), drive;
    Write_Trace("No room to Copy \"%s\" (%-7.7lu / %-8.8lu)\n", file.c_str(), size,
                Disk_Space_Avail(run.Target_Drive));
    return 0;
}

} // namespace

bool IsFile(const std::string& path) {
    const platform::FileKind kind = platform::KindOfFile(path);
    return kind == platform::FileKind::Data || kind == platform::FileKind::Program;
}

bool IsFolder(const std::string& path) { return platform::KindOfFile(path) == platform::FileKind::Folder; }

uint64_t File_Size(const std::string& path) {
    platform::FileHandle file = 0;
    int64_t length = 0;
    if (platform::OpenFile(path, platform::Access::Read, &file) != 0) return 0;
    platform::FileLength(file, &length);
    platform::CloseFile(file);
    return uint64_t(length);
}

void MakeFolder(const std::string& path) {
    // DosCreateDir makes one level, so the parent folder must exist.
    if (const APIRET code = IsFolder(path) ? APIRET(NO_ERROR) : DosCreateDir(path.c_str()))
        CopyFailed(code, path, path);
}

std::string FindDriver(const std::string& name) {
    return FindAlong(OnBoot("\\;") + OnBoot("\\OS2;") + OnBoot("\\OS2\\BOOT"), name, name);
}

std::string FindModule(const std::string& name) { return FindAlong(run.LIB_Path, name, name); }

std::string FindAuxiliary(const std::string& name) {
    if (IsFile(run.startFolder + name)) return run.startFolder + name;
    const std::string beside = run.SYCLDIR + "boot_files\\" + name;
    return FindAlong(platform::DataPath(), name, IsFile(beside) ? beside : "");
}

std::string NeedAuxiliary(const std::string& name) {
    const std::string path = FindAuxiliary(name);
    if (path.empty()) Error_Msg("File " + name + " Could Not Be found on DPATH");
    return path;
}

void Copy_IT(const std::string& source, const std::string& target, Mark mark) {
    // A target that is not an existing folder is taken as a file name, so folders must be created
    // before files are copied into them.
    const std::string from = Locate(source), to = IsFolder(target) ? AsFolder(target) + NameOf(from) : target;
    if (run.Trace)
        Write_Trace("Copying (%-7.7lu / %-8.8lu)\n%s\n%s\n", File_Size(from),
                    Disk_Space_Avail(run.Target_Drive), Quoted(from).c_str(), Quoted(to).c_str());
    Show_Line(Quoted(from), kSourceRow);
    Show_Line("\x19\x19  \x19\x19", kArrowRow);
    Show_Line(Quoted(to), kTargetRow);
    IsCompressed(Upper(NameOf(from)), mark) ? CopyCompressed(from, to) : Copy(from, to);
}

// `target` must begin with a drive letter, because its first two characters name the drive in the
// message.
void CopyFailed(APIRET code, const std::string& source, const std::string& target) {
    const std::string drive = "Target Drive " + Quoted(target.substr(0, 2));
    const std::string message = code == ERROR_FILE_NOT_FOUND   ? "File " + Quoted(source) + " not found"
                                : code == ERROR_PATH_NOT_FOUND ? "Path " + Quoted(source) + " not found"
                                : code == ERROR_ACCESS_DENIED  ? "Access Denied"
                                : code == ERROR_WRITE_PROTECT  ? drive + " is Write Protected"
                                : code == ERROR_DISK_FULL      ? drive + " is Full"
                                                               : Get_Message(code);
    Write_Trace("   Copy Failed - %s (RC=%u)\n", message.c_str(), code);
    Fail(kCopyFailed, message);
}

bool Copy_If_Room(const std::string& file, const std::string& folder, Mark mark) {
    std::string drives;
    // Once a folder has overflowed, the target drive is left out even for a small file that would
    // fit there.
    if (!overflowedFolders.contains(folder)) drives += run.Target_Drive;
    if (run.B_Install && IsFolder(OnLast(folder))) drives += run.Target_Drive2;
    const char drive = CopyToFirstWithRoom(file, drives, folder, mark);
    if (drive && drive != run.Target_Drive) overflowedFolders.insert(folder);
    return drive != 0;
}

bool CopyToTargetIfRoom(const std::string& file, const std::string& folder) {
    return CopyToFirstWithRoom(file, {run.Target_Drive}, folder, kPlain) != 0;
}

void Copy_DLL(const std::string& module, Need need) {
    const std::string file = FindModule(module + ".DLL");
    // FindModule returns the bare name if it finds nothing, so a missing required module makes
    // Copy_IT end the program, and an optional one is skipped.
    if (need == kRequired || IsFile(file)) Copy_IT(file, OnLast(DIR_OS2_DLL), kCompress);
}

void Delete_IT(const std::string& path) {
    std::string file = OnTarget(path);
    APIRET code = DosDelete(file.c_str());
    // `file` is replaced too, so that the trace names the path tried last.
    if (code && run.B_Install) code = DosDelete((file = OnLast(path)).c_str());
    if (code)
        Write_Trace("Deletion of \"%s\" Failed (RC=%u)\n", file.c_str(), code);
    else
        Write_Trace("File \"%s\" Deleted\n", file.c_str());
}

} // namespace sysclone
