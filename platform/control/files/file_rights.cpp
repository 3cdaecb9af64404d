#include "platform/control/files/file_rights.h"

#include <string_view>
#include <sys/xattr.h>
#include <unistd.h>

namespace platform {

namespace {

// The extended attribute with the access control list of a file. With such a list, the group bits of the mode
// are the upper limit for all its entries.
constexpr std::string_view kAccessList = "system.posix_acl_access";

// Copies the extended attributes of the file `from` to the open file `to`. Security labels and capabilities
// are not copied. They were given to the contents of `from`, and `to` can have other contents. Returns false
// if the access control list could not be copied.
bool CopyAttributes(const std::string& from, int to) {
    std::string names(size_t(std::max<ssize_t>(listxattr(from.c_str(), nullptr, 0), 0)), '\0');
    names.resize(size_t(std::max<ssize_t>(listxattr(from.c_str(), names.data(), names.size()), 0)));
    bool hasAccessList = true;
    for (size_t at = 0; at < names.size(); at = names.find('\0', at) + 1) {
        const std::string_view name = &names[at];
        if (name.starts_with("security.")) continue;
        std::string value(size_t(std::max<ssize_t>(getxattr(from.c_str(), &names[at], nullptr, 0), 0)), '\0');
        const bool isCopied =
            getxattr(from.c_str(), &names[at], value.data(), value.size()) == ssize_t(value.size()) &&
            fsetxattr(to, &names[at], value.data(), value.size(), 0) == 0;
        hasAccessList &= isCopied || name != kAccessList;
    }
    return hasAccessList;
}

} // namespace

void TakeOverRights(int file, const std::string& original, const struct stat& status) {
    const bool hasGroup =
        fchown(file, status.st_uid, status.st_gid) == 0 || fchown(file, uid_t(-1), status.st_gid) == 0;
    mode_t mode = status.st_mode & 0777;
    // If the group or the access control list could not be copied, the group gets only the rights that
    // everybody has. Otherwise the wrong people could read the file.
    if (!CopyAttributes(original, file) || !hasGroup) mode &= ~S_IRWXG | (mode & S_IRWXO) << 3;
    fchmod(file, mode);
}

} // namespace platform
