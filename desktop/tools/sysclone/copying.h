// Copies single files to the drive that gets the new system. A source path without a drive letter is a file
// of the running system.
#pragma once

#include "desktop/tools/sysclone/screen.h"
#include "desktop/tools/sysclone/text.h"

namespace sysclone {

inline const std::string DIR_OS2 = "\\OS2", DIR_OS2_DLL = "\\OS2\\DLL", DIR_OS2_MDOS = "\\OS2\\MDOS";

bool IsFile(const std::string& path);
bool IsFolder(const std::string& path);
uint64_t File_Size(const std::string& path); // 0 if it cannot be read
void MakeFolder(const std::string& path);    // ends the program if that fails

// FindDriver and FindModule return the path of a file, or `name` itself if the file is not found.
std::string FindDriver(const std::string& name); // in the folders \, \OS2 and \OS2\BOOT of the boot drive
std::string FindModule(const std::string& name); // in the LIBPATH of the running system

// These functions find a file of SYSCLONE in the folder where it was started, in the folders of DPATH, or in
// the folder boot_files beside the program.
std::string FindAuxiliary(const std::string& name); // empty if it is not found
std::string NeedAuxiliary(const std::string& name); // ends the program if it is not found

// With the option LX, SYSCLONE compresses all programs and modules, and the files with the mark kCompress.
enum Mark { kPlain, kCompress };

// Copies a file to `target`, which is a folder or ends with the new name of the file. Ends the program if
// that fails.
void Copy_IT(const std::string& source, const std::string& target, Mark mark = kPlain);
[[noreturn]] void CopyFailed(APIRET code, const std::string& source, const std::string& target);

// Copies a file to `folder`, which has no drive letter, on the target drive. If the system is written to two
// diskettes in two drives, a file that does not fit on the first one is copied to the second one, and so are
// all later files for this folder. Returns false if the file is missing or does not fit.
bool Copy_If_Room(const std::string& file, const std::string& folder, Mark mark = kCompress);
// Copies a file to `folder` on the target drive. Returns false if the file is missing or does not fit. Unlike
// Copy_If_Room, never uses the second drive if there are two diskettes in two drives. This is for files that
// CONFIG.SYS names without a drive letter, because the new system looks for them only on its boot drive.
bool CopyToTargetIfRoom(const std::string& file, const std::string& folder);

enum Need { kRequired, kOptional };
void Copy_DLL(const std::string& module, Need need = kRequired);

// Deletes the file `path`, which has no drive letter, from the target drive. If that fails, and the system is
// written to two diskettes in two drives, tries the second drive.
void Delete_IT(const std::string& path);

} // namespace sysclone
