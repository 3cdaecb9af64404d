// Copying single files to the target. A source without a drive is one of the running system.
#pragma once

#include "desktop/tools/sysclone/screen.h"
#include "desktop/tools/sysclone/text.h"

namespace sysclone {

inline const std::string DIR_OS2 = "\\OS2", DIR_OS2_DLL = "\\OS2\\DLL", DIR_OS2_MDOS = "\\OS2\\MDOS";

bool IsFile(const std::string& path);
bool IsFolder(const std::string& path);
uint64_t File_Size(const std::string& path); // 0 if it cannot be read
void MakeFolder(const std::string& path);    // ends the run if it cannot

// These return the name as it is when they find nothing.
std::string FindDriver(const std::string& name); // at the boot drive's top, in \OS2 and in \OS2\BOOT
std::string FindModule(const std::string& name); // along the running system's LIBPATH

// A file that SYSCLONE brings along: where it was started, along DPATH, or beside it.
std::string FindAuxiliary(const std::string& name); // empty if it is nowhere
std::string NeedAuxiliary(const std::string& name); // ends the run then

// With LX, programs and modules are compressed in any case, and other files if they are marked.
enum Mark { kPlain, kCompress };

// To a folder or under a new name. Ends the run if it fails.
void Copy_IT(const std::string& source, const std::string& target, Mark mark = kPlain);
[[noreturn]] void CopyFailed(APIRET code, const std::string& source, const std::string& target);

// To a folder, given without a drive; returns false if the file is missing or does not fit. A file
// that does not fit on the target goes to the second drive, as do later files for the same folder.
bool Copy_If_Room(const std::string& file, const std::string& folder, Mark mark = kCompress);
// The same for a file that CONFIG.SYS names without a drive, and which must therefore be on the target.
bool CopyToTargetIfRoom(const std::string& file, const std::string& folder);

enum Need { kRequired, kOptional };
void Copy_DLL(const std::string& module, Need need = kRequired);

// A path without a drive, on the target or else on the second drive.
void Delete_IT(const std::string& path);

} // namespace sysclone
