// prfdelta: writes all entries of one profile, the delta, to another profile. Special markers in the delta
// remove entries instead. See docs/desktop-tools.md.
#include "desktop/tools/common/whole_profile.h"
#include "platform/control/bytes.h"
#include "platform/control/last_error.h"

using namespace desktools;
using platform::Terminated;
using platform::Texts;

namespace {

constexpr char kRemoveApplication[] = "**** REMOVE APP ****"; // as a key: removes the application
constexpr char kRemoveKey[] = "**** REMOVE KEY ****";         // as a value with a zero byte: removes the key

// Merges the profile `delta` into the profile `target`. Each function returns false if the merge must stop.
class Merge {
public:
    Merge(HINI target, HINI delta) : target_(target), delta_(delta) {}

    bool Applications() {
        std::string list;
        if (!Read(nullptr, nullptr, &list)) return false;
        if (Texts(list).empty()) Print("No APPs in delta ini file to process\n");
        for (const std::string& application : Texts(list))
            if (!Keys(application.c_str())) return false;
        return true;
    }

private:
    bool Read(const char* application, const char* key, std::string* value) {
        uint32_t size = 0;
        if (!PrfQueryProfileSize(delta_, application, key, &size))
            return Print("PrfQueryProfileSize fails [0x%X]\n", platform::TakeLastError()), false;
        value->resize(size);
        if (PrfQueryProfileData(delta_, application, key, value->data(), &size))
            return value->resize(size), true;
        Print("\aERROR: PrfQureyProfileData fails for all %s [0x%X]\n", application ? "keys" : "apps",
              platform::TakeLastError());
        return false;
    }

    bool Keys(const char* application) {
        std::string list;
        if (!Read(application, nullptr, &list)) return false;
        if (Texts(list).empty()) Print("No KEYs in delta ini file to process.  Should never happen.\n");
        for (const std::string& key : Texts(list))
            if (!(key == kRemoveApplication ? RemoveApplication(application)
                                            : Value(application, key.c_str())))
                return false;
        return true;
    }

    bool RemoveApplication(const char* application) {
        Print("Found APP to remove [%s]\n", application);
        if (PrfWriteProfileData(target_, application, nullptr, nullptr, 0)) return true;
        return Print("\aERROR: Unable to remove APP [%s]\n", application), false;
    }

    bool Value(const char* application, const char* key) {
        std::string value;
        if (!Read(application, key, &value)) return false;
        if (value.empty())
            return Print("No DATA in delta ini file to process.  Should never happen.\n"), true;
        const bool removes = value == Terminated(kRemoveKey);
        Print(removes ? "Found an APP-KEY to remove [%s-%s]\n" : "Found an APP-KEY-DATA to write [%s-%s]\n",
              application, key);
        if (PrfWriteProfileData(target_, application, key, removes ? nullptr : value.data(), value.size()))
            return true;
        return Print("\aERROR: Unable to %s APP-KEY [%s-%s]\n", removes ? "delete" : "write", application,
                     key),
               false;
    }

    HINI target_, delta_;
};

class OpenProfile {
public:
    OpenProfile(HINI opened, const std::string& path) : handle(opened), path_(path) {
        if (!handle) Print("\aERROR: Unable to open INI file [%s]\n", path.c_str());
    }
    OpenProfile(const OpenProfile&) = delete;
    ~OpenProfile() {
        if (handle && !PrfCloseProfile(handle))
            Print("\aERROR: PrfCloseProfile for [%s] fails\n", path_.c_str());
    }

    const HINI handle;

private:
    std::string path_;
};

bool MergeFiles(const std::string& targetPath, const std::string& deltaPath) {
    // PrfOpenProfile would create a missing target profile, even if the user had only mistyped its name.
    const OpenProfile target(platform::FileExists(targetPath) ? PrfOpenProfile(targetPath.c_str()) : 0,
                             targetPath);
    if (!target.handle) return false;
    const OpenProfile delta(OpenWholeProfile(deltaPath), deltaPath);
    return delta.handle && AnnounceForeignObjects() && Merge(target.handle, delta.handle).Applications();
}

} // namespace

int main(int count, char** words) {
    const std::vector<Argument> arguments = Arguments(count, words);
    if (arguments.size() < 2) return Fail("\aSyntax Error\n  PRFDELTA ini_file delta_ini_file\n");
    if (MergeFiles(arguments[0].Path(), arguments[1].Path())) return kExitDone;
    return Fail("\aERROR: %s\n", "Unable to create delta INI changes");
}
