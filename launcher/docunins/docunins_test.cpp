// Runs DOCUNINS as an installer does.
#include "platform/control/processes/test_process.h"
#include "platform/desktop/objects.h"
#include "platform/profile/profile.h"

#include <fstream>

namespace fs = std::filesystem;

namespace {

constexpr char kPreferences[] = "C:\\OS2\\NOVAPAGE.INI";

std::string Host(const char* path) { return *platform::HostPath(path); }

// Runs the program through the shell, with a script that waits for the question and then presses
// the key in `answer`. PKGIOWNER=12x is not a whole number, so OwnerWindow() returns 0. If the
// program hangs, timeout ends it with a nonzero status and the check fails.
void Uninstall(const std::string& arguments, const std::string& answer) {
    std::ofstream(Host("C:\\script")) << "await Remove Preferences File?\nkey " << answer << '\n';
    const std::string command =
        "env -u PM_SESSION PM_SCREEN=800x600 PKGIOWNER=12x VELLIXA_DATA=" + Host("C:\\") +
        " PM_SCRIPT=" + Host("C:\\script") + " timeout 100 " SHELL_PROGRAMS "/docunins " + arguments;
    EXPECT_EQ(std::system(command.c_str()), 0);
}

// A key that is not there leaves the 0 from the first line, so 0 means "absent". For texts the
// size includes the terminator.
uint32_t SizeOf(const char* application, const char* key, HINI profile = HINI_USERPROFILE) {
    uint32_t size = 0;
    PrfQueryProfileSize(profile, application, key, &size);
    return size;
}

TEST(Docunins, WritesDefaultsAndRemovesOnlyWhatIsTheViewers) {
    const HOBJECT folder =
        WinCreateObject("WPFolder", "Viewer", "OBJECTID=<VELLIXA>", "<WP_DESKTOP>", CO_FAILIFEXISTS);
    // This file makes HoldsFiles() true for the folder, so the folder must survive the second run.
    std::ofstream(Host("C:\\Desktop\\Viewer\\mine.pdf")) << "the user's";
    fs::create_directory(Host("C:\\Desktop\\Vellixa")); // has the same title as the viewer's program object
    std::ofstream(Host("C:\\Desktop\\Vellixa\\mine.pdf")) << "the user's";
    // This program keeps the list for the type in use, so only the *PDF list below counts as
    // empty.
    ASSERT_TRUE(
        WinCreateObject("WPProgram", "Other", "ASSOCTYPE=Vellixa Document", "<WP_DESKTOP>", CO_FAILIFEXISTS));
    // One zero byte is what RemoveEmptyAssociations() takes for an empty list.
    PrfWriteProfileData(HINI_USERPROFILE, "PMWP_ASSOC_FILTER", "*PDF", "", 1);
    PrfWriteProfileString(HINI_USERPROFILE, "Tarvo Vellixa", "WindowParams", "place");

    Uninstall("Quelvar", "Enter");
    const HINI preferences = PrfOpenProfile(kPreferences);
    // The sizes include the zero that ends each value: "\1\0" has 2 bytes.
    for (const auto& [key, size] : {std::pair("PageUnits", 2u), {"oem1", 59}, {"oem2", 65}, {"oem3", 2}})
        EXPECT_EQ(SizeOf("TarvoViewer", key, preferences), size) << key;
    PrfCloseProfile(preferences);
    constexpr const char* kOfTheViewer[] = {"<VELLIXA_PERUSA>", "<VELLIXA_PERUSA_README>",
                                            "<VELLIXA_PERUSA_KEYS>"};
    for (const char* identifier : kOfTheViewer) EXPECT_TRUE(WinQueryObject(identifier)) << identifier;

    // The install word is compared with its case, so "quelvar" starts a removal.
    Uninstall("quelvar", "Enter"); // the default button is "No"
    for (const char* identifier : kOfTheViewer) EXPECT_FALSE(WinQueryObject(identifier)) << identifier;
    EXPECT_EQ(WinQueryObject("<VELLIXA>"), folder);
    EXPECT_EQ(SizeOf("PMWP_ASSOC_FILTER", "*PDF"), 0u);
    EXPECT_GT(SizeOf("PMWP_ASSOC_TYPE", "Vellixa Document"), 1u);
    EXPECT_TRUE(fs::exists(Host(kPreferences)) && SizeOf("Tarvo Vellixa", "WindowParams"));

    // Without its last file the folder may be destroyed, and Alt+y now answers "Yes".
    EXPECT_TRUE(fs::remove(Host("C:\\Desktop\\Viewer\\mine.pdf")));
    Uninstall("", "Alt+y");
    EXPECT_FALSE(WinQueryObject("<VELLIXA>"));
    EXPECT_FALSE(fs::exists(Host(kPreferences)) || SizeOf("Tarvo Vellixa", "WindowParams"));
    // A deleted profile must not be restored from its hidden copy when it is opened.
    const HINI deleted = PrfOpenProfile(kPreferences);
    EXPECT_FALSE(SizeOf("TarvoViewer", "PageUnits", deleted));
    PrfCloseProfile(deleted);
    platform::LeaveDesktop();
}

} // namespace
