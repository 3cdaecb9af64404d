// Extended attributes: named values that belong to a file or folder.
//
// They are kept in one database on the boot drive, by the place of the file on its drive, so nothing
// is written beside the user's files, and the folder of a drive can be moved. The calls of file_operations.h
// carry them along. A name is compared without regard to case. A value begins with its type word.
#pragma once

#include "platform/control/return_codes.h"

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

// The types: with a length before the data, terminated texts, and those with several values.
enum : uint16_t { EAT_ICON = 0xFFF9, EAT_ASCII = 0xFFFD, EAT_BINARY = 0xFFFE };
enum : uint16_t { EAT_ASCIIZ_EA = 0xFFEE, EAT_ASCIIZ_FILE = 0xFFEF, EAT_ASCIIZ = 0xFFFC };
enum : uint16_t { EAT_ASN1 = 0xFFDD, EAT_MVST = 0xFFDE, EAT_MVMT = 0xFFDF };

namespace platform {

inline constexpr size_t kLongestAttribute = 0xFFFF;

// All return ERROR_FILE_NOT_FOUND if the file does not exist. An empty value means no attribute.
VELX_TYPE APIRET QueryAttribute(std::string_view path, std::string_view name, std::string* value);
VELX_TYPE APIRET SetAttribute(std::string_view path, std::string_view name, std::string_view value);

// The same for the types that have a length word before their data. Empty data is none.
VELX_TYPE std::string AttributeData(std::string_view path, std::string_view name);
// Also of a file that is missing now: its attributes are kept, because it may return.
VELX_TYPE std::string KeptAttributeData(std::string_view path, std::string_view name);
VELX_TYPE APIRET SetAttributeData(std::string_view path, std::string_view name, uint16_t type,
                                  std::string_view data);

// The names in a folder that have any attribute.
VELX_TYPE std::set<std::string> NamesWithAttributes(std::string_view folder);

// The data of one attribute of all the files in a folder, by their names.
VELX_TYPE std::map<std::string, std::string> AttributeDataInFolder(std::string_view folder,
                                                                   std::string_view name);

// The paths of the files in a folder, at any depth, that have an attribute.
VELX_TYPE std::vector<std::string> FilesWithAttribute(std::string_view folder, std::string_view name);

// The files of the database. It is lost with them, even if they only move.
VELX_TYPE std::vector<std::string> AttributeFiles();

// Brings the good copy of the database up to date, for the end of a desktop shell.
VELX_TYPE void KeepAttributes();

// Writes the database as it is now into another file. It can take the place of the first of those files while
// no program of the machine runs.
VELX_TYPE APIRET BackUpAttributes(const std::string& path);

// For the inside of this folder, by host paths: the attributes of a file, and of all inside it, take
// the place of those of another; or they go.
APIRET CopyAttributes(const std::string& from, const std::string& to);
APIRET DropAttributes(const std::string& hostPath);
// The first two steps in one. Also for a folder that something else has moved.
VELX_TYPE APIRET MoveAttributes(const std::string& from, const std::string& to);
VELX_TYPE bool HasAttributes(const std::string& hostPath); // or anything inside it

} // namespace platform
