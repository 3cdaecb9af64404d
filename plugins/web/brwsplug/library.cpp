/*
 * Supplies what the instances share: texts in the user's language, error boxes and temporary
 * files. `ChooseLanguage` sets `gLibrary.languageBase`, which `Text` adds to each text number;
 * until then the first language in the string table applies. A temporary file is created with its
 * object, opened at the first write and deleted by the destructor.
 */
#include "plugins/web/brwsplug/library.h"

#include "platform/attributes/file_operations.h"
#include "platform/control/files/drives.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/string_table.h"
#include "platform/windows/window.h"

#include <cstdlib>
#include <dlfcn.h>
#include <utility>

namespace brwsplug {
namespace {

// Distance between the blocks of two languages in the string table, so it has to equal the number
// of values in `TextId`. In the third block, which starts at 22, the caption is text 22 + 7 = 29.
constexpr int kTextsPerLanguage = 11;

std::string WantedLanguage() {
    constexpr int kFirstWithLanguage = 7;
    constexpr std::pair<const char*, const char*> kLanguages[] = {
        {"[fr]", "FRA"}, {"[de]", "DEU"}, {"[es]", "ESP"}, {"[nl]", "NLD"},
        {"[sv]", "SVE"}, {"[it]", "ITA"}, {"[jp]", "JPN"}};
    const std::string agent = BrowserMinorVersion() >= kFirstWithLanguage ? UserAgent() : "";
    const size_t bracket = agent.find('[');
    // Only a mark at the first bracket counts: "Mozilla/4.61 [de]" gives "DEU". Without the test
    // for `npos`, an agent that has no bracket would match the first entry, because both searches
    // would return `npos`.
    for (const auto& [mark, code] : kLanguages)
        if (bracket != agent.npos && agent.find(mark) == bracket) return code;
    return "ENU";
}

// Returns the folder for temporary files. If an environment variable names the folder by a Unix path such as
// "/tmp", converts that to a path on a drive.
std::string TemporaryFolder() {
    constexpr char kOwnFolder[] = "c:\\VelxTemp.Dir";
    for (const char* name : {"TMP", "TMPDIR", "TEMP"})
        if (const char* value = std::getenv(name); value && *value)
            return *value == '/' ? platform::DrivePath(value) : value;
    DosCreateDir(kOwnFolder);
    return kOwnFolder;
}

} // namespace

std::string UserAgent() {
    const char* agent = Browser().NPN_UserAgent(nullptr);
    return agent ? agent : "";
}

platform::Module* OwnModule() {
    static platform::Module* const module = [] {
        // Any address inside this library would do for finding the file it was loaded from. The
        // result is kept, even if it is null.
        Dl_info self = {};
        return dladdr(&kTextsPerLanguage, &self) ? platform::FindModule(platform::DrivePath(self.dli_fname))
                                                 : nullptr;
    }();
    return module;
}

// --- Texts -----------------------------------------------------------------------------

void ChooseLanguage() {
    const std::string wanted = WantedLanguage();
    // `base` is a reference, so the loop moves the shared value itself through 0, 11, 22 and so
    // on. A block without a language code marks the end of the table, and the first language is
    // then used.
    for (int& base = gLibrary.languageBase = 0;; base += kTextsPerLanguage) {
        const std::string code = platform::LoadText(OwnModule(), base + kTextLanguage);
        if (code.empty()) base = 0;
        if (code.empty() || code == wanted) return;
    }
}

std::string Text(TextId id) {
    const std::string text = platform::LoadText(OwnModule(), gLibrary.languageBase + id);
    return text.empty() ? platform::LoadText(OwnModule(), id) : text;
}

void ShowError(int32_t error, HWND owner) {
    const TextId text = error == kEWHErrorNoViewer    ? kTextNoViewer
                        : error == kEWHErrorNoHandler ? kTextNoHandler
                        : error == kEWHErrorModal     ? kTextModal
                                                      : kTextInternalError;
    WinMessageBox(HWND_DESKTOP, WinIsWindow(owner) ? owner : WinQueryActiveWindow(), Text(text).c_str(),
                  Text(kTextCaption).c_str(), 0, MB_OK | MB_WARNING | MB_MOVEABLE);
}

// --- Temporary files ---------------------------------------------------------------------

// Creates an empty file, in the platform's default folder if the one from the environment can't be used.
TemporaryFile::TemporaryFile() {
    if (platform::MakeTemporaryFile(TemporaryFolder(), "EWH", &path_))
        platform::MakeTemporaryFile("", "EWH", &path_);
}

TemporaryFile::~TemporaryFile() {
    Close();
    if (!path_.empty()) platform::RemoveFile(path_);
}

// Opens the file at the first write and keeps it open for the next ones. A partial write, as on a
// full disk, counts as a failure.
bool TemporaryFile::Write(int32_t offset, std::string_view data) {
    if (!file_ && platform::OpenFile(path_, platform::Access::Write, &file_)) return false;
    size_t done = 0;
    return !platform::SeekFile(file_, offset) &&
           !platform::WriteFile(file_, data.data(), data.size(), &done) && done == data.size();
}

void TemporaryFile::Close() {
    if (file_) platform::CloseFile(std::exchange(file_, 0));
}

} // namespace brwsplug
