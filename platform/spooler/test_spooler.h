// For the tests: the files that the spooler's folder port has written.
#pragma once

#include "platform/control/files/drives.h"

#include <filesystem>
#include <fstream>
#include <map>

// By name, with their contents.
inline std::map<std::string, std::string> PrintedFiles() {
    std::map<std::string, std::string> files;
    std::error_code missing;
    for (const auto& file :
         std::filesystem::directory_iterator(*platform::HostPath("C:\\PRINTED"), missing)) {
        std::ifstream in(file.path(), std::ios::binary);
        files[file.path().filename()] = std::string(std::istreambuf_iterator<char>(in), {});
    }
    return files;
}
