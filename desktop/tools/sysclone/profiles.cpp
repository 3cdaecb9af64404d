// Creates the profiles of the new system from templates, in which drive letters are replaced by that of the
// target drive. Colors and national settings are copied from the running system, and so is the display
// driver, unless the option VGA is set.
#include "desktop/tools/sysclone/copying.h"
#include "desktop/tools/sysclone/steps.h"
#include "platform/attributes/file_operations.h"
#include "platform/profile/profile.h"

namespace sysclone {

namespace {

constexpr char kDisplay[] = "PM_DISPLAYDRIVERS", kVgaDriver[] = "QVXVGA32";

class Profile {
public:
    explicit Profile(const std::string& path) : path_(path), handle_(PrfOpenProfile(path.c_str())) {
        if (!handle_) CopyFailed(ERROR_ACCESS_DENIED, path, path);
    }
    Profile(const Profile&) = delete;
    ~Profile() { PrfCloseProfile(handle_); }

    HINI Handle() const { return handle_; }
    void Write(const std::string& application, const std::vector<PrfEntry>& entries) const {
        if (!entries.empty() && !PrfWriteProfileEntries(handle_, application.c_str(), entries))
            CopyFailed(ERROR_DISK_FULL, path_, path_);
    }

private:
    std::string path_;
    HINI handle_;
};

std::optional<std::string> ValueOf(HINI profile, const char* application, const char* key) {
    uint32_t size = 0;
    if (!PrfQueryProfileSize(profile, application, key, &size)) return std::nullopt;
    std::string value(size, '\0');
    if (size && !PrfQueryProfileData(profile, application, key, value.data(), &size)) return std::nullopt;
    return value.substr(0, size);
}

std::vector<std::string> NamesIn(HINI profile, const char* application) {
    const std::string list = ValueOf(profile, application, nullptr).value_or("");
    std::vector<std::string> names;
    for (size_t at = 0; at < list.size() && list[at]; at += names.back().size() + 1)
        names.push_back(&list[at]);
    return names;
}

std::string WithTargetLetter(std::string text) {
    for (size_t at = 0; (at = text.find("C:", at)) != text.npos; at += 2) text[at] = run.Target_Drive;
    return text;
}

// Creates a profile from a template, and replaces the drive "C:" by the target drive in each entry. The bytes
// "C:" must not be replaced in the template file itself, because they can also be part of an offset there.
void InstallTemplate(char kind, const std::string& target) {
    const int level = run.GA400 ? 400 : run.GA300 ? 300 : run.GA200 ? 200 : 210;
    const std::string source = NeedAuxiliary(Format("SYCL%c%d.INI", kind, level));
    const Profile from(source);
    if (kind == 'U')
        Write_Trace("Source User INI file \"%s\" opened (Handle=%08X)\n%lu bytes read from Source INI\n",
                    source.c_str(), from.Handle(), File_Size(source));
    DosDelete(target.c_str());
    const Profile to(target);
    for (const std::string& application : NamesIn(from.Handle(), nullptr)) {
        std::vector<PrfEntry> entries;
        for (const std::string& key : NamesIn(from.Handle(), application.c_str()))
            entries.push_back(
                {WithTargetLetter(key),
                 WithTargetLetter(ValueOf(from.Handle(), application.c_str(), key.c_str()).value_or(""))});
        to.Write(WithTargetLetter(application), entries);
    }
}

void CopyKeys(const Profile& to, const char* application, const std::vector<std::string>& keys) {
    std::vector<PrfEntry> entries;
    for (const std::string& key : keys)
        if (const auto value = ValueOf(HINI_PROFILE, application, key.c_str()))
            entries.push_back({key, value});
    to.Write(application, entries);
}

void Copy_INI_APP(const Profile& to, const char* application) {
    CopyKeys(to, application, NamesIn(HINI_PROFILE, application));
}

std::string DisplaySetting(const std::string& key) {
    const std::string text =
        run.VGA_Video ? "" : ValueOf(HINI_PROFILE, kDisplay, key.c_str()).value_or("").c_str();
    return text.empty() ? kVgaDriver : text;
}

void Modify_INI(const std::string& path) {
    const std::string driver = DisplaySetting("CURRENTDRIVER"), module = DisplaySetting(driver);
    Copy_DLL(module);
    const Profile user(path);
    user.Write(kDisplay,
               {{"CURRENTDRIVER", driver + '\0'}, {"DEFAULTDRIVER", driver + '\0'}, {driver, module + '\0'}});
    if (!run.VGA_Video) CopyKeys(user, kDisplay, {"DEFAULTSYSTEMRESOLUTION", "RESOLUTION_CHANGED"});
    for (const char* application : {"PM_Colors", "PM_ControlPanel", "PM_Default_Colors", "PM_National"})
        Copy_INI_APP(user, application);
}

} // namespace

void Install_INI_Files() {
    const std::string user = OnTarget("\\OS2\\SYCLUSER.INI");
    InstallTemplate('U', user);
    InstallTemplate('S', OnTarget("\\OS2\\SYCLSYS.INI"));
    Modify_INI(user);
}

} // namespace sysclone
