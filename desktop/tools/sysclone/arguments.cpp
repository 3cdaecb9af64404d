// Reads the command line of SYSCLONE, whose keywords can be in any order.
#include "desktop/tools/sysclone/screen.h"
#include "desktop/tools/sysclone/text.h"
#include "platform/control/files/drives.h"

namespace sysclone {

namespace {

using desktools::Argument;

// Take compares these words with the whole argument, so TRACE and 2DISK match here only without a
// value; with one they are handled further down in Take. Two words may set the same option, as
// FORMAT and FORMAT:FAT do.
const struct {
    const char* word;
    bool Run::*sets;
} kKeywords[] = {
    {"TYPE=PM", &Run::PM_Install},
    {"TYPE=WPS", &Run::WPS_Install},
    {"2DISK", &Run::Two_Disk},
    {"REXX", &Run::REXX_Install},
    {"TRACE", &Run::Trace},
    {"VDM", &Run::VDM_Install},
    {"HELP", &Run::Help},
    {"SYSED", &Run::SYSED_Install},
    {"QUIET", &Run::Quiet},
    {"FORMAT", &Run::Format_FAT},
    {"FORMAT:FAT", &Run::Format_FAT},
    {"FORMAT:HPFS", &Run::Format_HPFS},
    {"FORMAT:NONE", &Run::Format_NONE},
    {"VGA", &Run::VGA_Video},
    {"LX", &Run::LX},
    {"ABIOS", &Run::ABIOS},
    {"GA200", &Run::GA200},
    {"GA210", &Run::GA210},
    {"SP200", &Run::SP211},
    {"SP211", &Run::SP211},
    {"MR211", &Run::MR211},
    {"GA300", &Run::GA300},
    {"GA400", &Run::GA400},
    {"GA450", &Run::GA450},
};

const struct {
    const char* prefix;
    std::string Run::*path;
} kPaths[] = {{"SOURCE=", &Run::Source_Path},
              {"TEMP=", &Run::ALT_TEMP_Dir},
              {"TRACE=", &Run::Trace_File},
              {"FILE=", &Run::File_List}};

bool TakeDrive(const std::string& text, char* drive) {
    if (text.empty() || text[0] < 'A' || text[0] > 'Z' || (text.size() > 1 && text.substr(1) != ":"))
        return false;
    *drive = text[0];
    return true;
}

// Gets the text after NLS( and cuts one value off the front in each round: 049,GR,850) gives
// Country 049, KBD GR and CodePage 850. An empty or missing value ends the run, and a fourth one
// is ignored.
void TakeLanguage(std::string values) {
    values = UpTo(values, ")");
    for (std::string* value : {&run.Country, &run.KBD, &run.CodePage}) {
        *value = UpTo(values, ",");
        values = After(values, ",");
        if (!value->empty()) continue;
        desktools::Print("Invalid NLS Statement : NLS(Country,KBD,CodePage\n");
        throw Stop{kDone};
    }
    // Set last, because Process_Config writes the three values without a check once this option is
    // on.
    run.ALT_NLS = true;
}

bool Take(const Argument& argument) {
    const std::string word = argument.Upper(), value = After(word, "=");
    for (const auto& keyword : kKeywords)
        if (word == keyword.word) return run.*keyword.sets = true;
    for (const auto& [prefix, path] : kPaths) {
        // A prefix without a value is not taken here and finds no match below, so Parse_Args
        // reports SOURCE= as invalid.
        if (!word.starts_with(prefix) || value.empty()) continue;
        // The path is made absolute, because the current drive changes later.
        run.*path = platform::FullPath(argument.After('=').UpperPath());
        return true;
    }
    if (word.starts_with("TARGET=")) return TakeDrive(value, &run.Target_Drive);
    // 2DISK=B sets both the option and the second drive. With a bad drive the assignment yields
    // false, so the argument is rejected.
    if (word.starts_with("2DISK=")) return run.Two_Disk = TakeDrive(value, &run.Target_Drive2);
    // The path is kept as given, in upper case, and not resolved here, because it goes into the
    // SWAPPATH line of the new system.
    if (word.starts_with("SWAP=")) return !(run.Swap_Path = value).empty();
    if (word.starts_with("NLS(")) return TakeLanguage(After(word, "(")), true;
    return false;
}

constexpr const char* kUsage[] = {
    "",
    " Usage : SYSCLONE  <SOURCE=drive:\\path\\>  <TARGET=drive>  <TYPE=PM|WPS>",
    "                   <NLS(Country,KBD,CodePage)>  <2DISK<=drive>>  <REXX>",
    "                   <SWAP=drive:\\path\\>  <TRACE=<drive:\\path\\>>  <VDM>",
    "                   <HELP> <SYSED> <QUIET> <FORMAT<:FAT|HPFS|NONE>> <VGA>",
    "                   <LX>",
    "",
    " Where : <SOURCE> = OS/2 CID Redirected Install directory structure",
    "         <TARGET> = Target Drive (A .. Z) for Installed BOOT System",
    "       <TYPE=PM>  = BOOT System supports PM via a single OS/2 WIndow",
    "       <TYPE=WPS> = BOOT System supports the OS/2 WPS",
    "             NLS  = Defines the NLS Environment - Hard Disk Install Only",
    "            REXX  = Add REXX support",
    "           2DISK  = Create a 2-Disk BOOT System (optional 2nd target)",
    "            HELP  = Add Basic OS/2 HELP Support",
    "           SYSED  = Add support for OS/2 System Editor (PM or WPS only)",
    "            SWAP  = Alternate SWAP File Destitnation",
    "           TRACE  = Output Install record to SYSCLONE.LOG (optional path)",
    "           QUIET  = Suppress all output to STDOUT",
    "          FORMAT  = Force a format of the Target Drive",
    "             VDM  = Add support for Virtual DOS Machines",
    "             VGA  = Force Install of VGA video support (PM or WPS only)",
    "              LX  = Use LXLITE compression",
};

} // namespace

void Parse_Args(const std::vector<Argument>& arguments) {
    for (const Argument& argument : arguments)
        if (!Take(argument)) Error_Msg("Invalid Invocation Parameter " + Quoted(argument.Upper()));
    // Options that follow from others are derived after the loop, since the keywords come in any
    // order.
    run.Help |= run.Graphical() || run.SYSED_Install;
    run.Trace |= !run.Trace_File.empty();
    // QUIET alone implies formatting with FAT; FORMAT:HPFS or FORMAT:NONE beside it prevents this.
    run.Format_FAT |= run.Quiet && !run.Format_HPFS && !run.Format_NONE;
    run.Alt_Source = !run.Source_Path.empty();
    if (run.Alt_Source) run.Source_Path = AsFolder(run.Source_Path);
}

void PrintUsage() {
    constexpr size_t kWidth = 77;
    for (const std::string& row : TitledBox({std::begin(kUsage), std::end(kUsage)}, kWidth))
        desktools::Print(" %s\n", row.c_str());
}

} // namespace sysclone
