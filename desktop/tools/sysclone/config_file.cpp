/*
 * Reads a CONFIG.SYS into cleaned lines and writes a new one. The writers share one open file and
 * its path, so CreateConfig must come before Config_Print, and CloseConfig after the last line.
 */
#include "desktop/tools/sysclone/config_file.h"

#include "desktop/tools/sysclone/copying.h"

namespace sysclone {

namespace {

TextFile config;
std::string configPath;

void Check(APIRET code) {
    if (code) CopyFailed(code, configPath, configPath);
}

} // namespace

std::vector<std::string> ReadConfig(const std::string& path, const char* remark) {
    std::vector<std::string> all, lines;
    if (ReadLines(path, &all) != NO_ERROR) Error_Msg("Could not access file " + Quoted(path));
    for (const std::string& raw : all) {
        const std::string line = SkipBlanks(Upper(raw));
        if (line.empty() || line.starts_with(remark)) continue;
        Write_Trace("%sCONFIG.SYS : %s\n", path.substr(0, path.rfind('\\') + 1).c_str(), line.c_str());
        lines.push_back(line);
    }
    return lines;
}

// The path is stored before Create runs, so that Check can name it even if the file cannot be
// created.
void CreateConfig(const std::string& path) { Check(config.Create(configPath = path)); }

void Config_Print(const std::string& line) {
    Write_Trace("%c:\\CONFIG.SYS : %s\n", run.Target_Drive, line.c_str());
    Check(config.Write(line + '\n'));
}

void CloseConfig() { Check(config.Close()); }

} // namespace sysclone
