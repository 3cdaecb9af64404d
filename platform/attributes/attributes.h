// Extended attributes: named values that belong to a file or folder.
//
// All extended attributes are in one database on the boot drive. The functions of file_operations.h copy,
// move and delete the attributes together with the files. Comparing the names of attributes ignores the case
// of the letters A to Z. The first 16-bit word of a value is its type.
#pragma once

#include "platform/control/return_codes.h"

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

// The types of attribute values. EAT_ICON, EAT_ASCII and EAT_BINARY have a length word before the data. The
// types with ASCIIZ in their names are zero-terminated texts. EAT_ASN1, EAT_MVST and EAT_MVMT contain several
// values.
enum : uint16_t { EAT_ICON = 0xFFF9, EAT_ASCII = 0xFFFD, EAT_BINARY = 0xFFFE };
enum : uint16_t { EAT_ASCIIZ_EA = 0xFFEE, EAT_ASCIIZ_FILE = 0xFFEF, EAT_ASCIIZ = 0xFFFC };
enum : uint16_t { EAT_ASN1 = 0xFFDD, EAT_MVST = 0xFFDE, EAT_MVMT = 0xFFDF };

namespace platform {

inline constexpr size_t kLongestAttribute = 0xFFFF;

// These functions return ERROR_FILE_NOT_FOUND if the file does not exist. An empty value means that the file
// has no such attribute.
VELX_TYPE APIRET QueryAttribute(std::string_view path, std::string_view name, std::string* value);
VELX_TYPE APIRET SetAttribute(std::string_view path, std::string_view name, std::string_view value);

// Returns the data of an attribute without its type and length words, or an empty string if there is no such
// attribute. Use this only for the types that have a length word.
VELX_TYPE std::string AttributeData(std::string_view path, std::string_view name);
// Like AttributeData, but also works for missing files. Their attributes are kept in case the files come
// back, for example when a drive is connected again.
VELX_TYPE std::string KeptAttributeData(std::string_view path, std::string_view name);
VELX_TYPE APIRET SetAttributeData(std::string_view path, std::string_view name, uint16_t type,
                                  std::string_view data);

// Returns the names of the files in `folder` that have extended attributes. This can include missing files.
// Their attributes are kept in case the files come back.
VELX_TYPE std::set<std::string> NamesWithAttributes(std::string_view folder);

// Returns the data of the attribute `name` for all files in `folder`, by the names of the files. This can
// include missing files. Their attributes are kept in case the files come back.
VELX_TYPE std::map<std::string, std::string> AttributeDataInFolder(std::string_view folder,
                                                                   std::string_view name);

// Returns the drive paths of all files in `folder`, and in the folders inside it, that have the attribute
// `name`. This can include missing files. Their attributes are kept in case the files come back.
//
// If a folder inside `folder` also has a drive letter of its own, the files in that folder may be missing
// from the result. Their attributes are stored under that drive letter.
VELX_TYPE std::vector<std::string> FilesWithAttribute(std::string_view folder, std::string_view name);

// Returns the drive paths of the files of the attribute database. Do not delete or move them: attributes that
// are not yet in the backup copy (KeepAttributes) would be lost.
VELX_TYPE std::vector<std::string> AttributeFiles();

// Updates the backup copy of the attribute database. A desktop shell calls this when it ends.
VELX_TYPE void KeepAttributes();

// Waits until all attributes are on the disk. Otherwise, those of the last half minute can be lost in a power
// failure.
VELX_TYPE void SyncAttributes();

// Writes a copy of the attribute database to the file with the drive path `path`. Returns
// ERROR_FILE_NOT_FOUND if there is no database.
//
// To restore the copy, first end all programs that use this data folder. Then delete the files whose paths
// AttributeFiles returns. Otherwise, SQLite would apply the log of the old database to the copy. Finally, put
// the copy at the first of these paths.
VELX_TYPE APIRET BackUpAttributes(const std::string& path);

// Copies the attributes of `from` to `to`, and those of each file inside `from` to the file at the same place
// inside `to`. Removes all attributes that `to` and the files inside it had before. The parameters are host
// paths.
APIRET CopyAttributes(const std::string& from, const std::string& to);
// Removes the attributes of a file or folder, and those of all files inside it.
APIRET DropAttributes(const std::string& hostPath);
// Gives the attributes of `from` to `to`, and those of each file inside `from` to the file at the same place
// inside `to`. This function does not move the files themselves. The parameters are host paths.
VELX_TYPE APIRET MoveAttributes(const std::string& from, const std::string& to);
// Whether the file or folder, or anything inside it, has extended attributes. Also returns true if the
// database cannot be read for the moment, because the disk is full or another process uses it.
VELX_TYPE bool HasAttributes(const std::string& hostPath);

} // namespace platform
