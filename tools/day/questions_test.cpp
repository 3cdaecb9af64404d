// Answers No to the questions of the suite, and checks that nothing has changed.
//
// The questions come from the resources of all modules. The test fails until each has a row here.
#include "platform/desktop/test_desktop.h"

#include <functional>
#include <map>
#include <set>

namespace {

namespace fs = std::filesystem;

// Fixture with one desktop of sample objects, on which the questions are provoked one after
// another. Prepare fills objects_ and places_, the helpers click and type to bring up a question,
// and State and Changes show whether anything differs afterwards.
class Questions : public DesktopFixture {
protected:
    using Key = std::pair<std::string, int>; // the resource file and the number of the text

    // Returns all texts that contain a question mark. A line of a resource file has the form `NUMBER "TEXT"`.
    static std::map<Key, std::string> InResources() {
        std::map<Key, std::string> questions;
        for (const char* top :
             {"companions", "desktop", "launcher", "platform", "plugins", "rexx", "shell", "viewer"})
            for (const fs::path& path : fs::recursive_directory_iterator(fs::path(TOP) / top)) {
                // The path relative to TOP is the first half of the key, so it must be spelled
                // exactly as in the tables of the test below.
                const std::string file = path.lexically_relative(TOP);
                // The word "strings" may stand anywhere in the path:
                // shell/locale/strings/viewer.txt qualifies by its folder,
                // companions/format/strings.txt by its own name.
                if (path.extension() != ".txt" || file.find("strings") == file.npos ||
                    file.find("testdata") != file.npos)
                    continue;
                std::ifstream in(path);
                // atoi gives 0 for a line that does not begin with a number, so such lines are
                // skipped. The text is kept from behind the first quotation mark to the end of the
                // line: `7 "Go on?"` becomes number 7 with `Go on?"`. The closing mark does no
                // harm, because the test cuts the text before the question mark. If a number
                // occurs twice in a file, emplace keeps the first text.
                for (std::string line; std::getline(in, line);)
                    if (const int number = atoi(line.c_str()); number && line.find('?') != line.npos)
                        questions.emplace(Key(file, number), line.substr(line.find('"') + 1));
            }
        return questions;
    }

    // Must run before the first call of State or of a helper that clicks on an object. The files
    // are written before Start, and Work gets a file inside so that it is a folder with content.
    void Prepare() {
        for (const char* name : {"Paper", "Work\\inside", "One", "Two"})
            Write(std::string("Desktop\\") + name, "text");
        Start();
        Play({"await OS/2 Dockline"});
        objects_["Tool"] = Create("WPProgram", "Tool", "EXENAME=C:\\NONE");
        objects_["Shadow"] = Create("WPShadow", "Shadow", "SHADOWID=<WP_DRIVES>");
        for (const char* name : {"Paper", "Work", "One", "Two"})
            objects_[name] = WinQueryObject(Desktop(name).c_str());
        ASSERT_TRUE(WinSetObjectData(WinQueryObject("<WP_TRAYDOCK>"), "ADDTRAY=Second,<WP_DRIVES>"));
        // The height is lowered before each call, so Tool stands at 75, Shadow at 60, Paper at 45
        // and Work at 30. One and Two get a column of their own at 80, where a lasso can enclose
        // them without the others.
        int height = 90;
        for (const char* name : {"Tool", "Shadow", "Paper", "Work"})
            places_[name] = PutAt(objects_[name], 60, height -= 15);
        PutAt(objects_["One"], 80, 60);
        PutAt(objects_["Two"], 80, 40);
    }
    static std::string Desktop(const std::string& name) { return "C:\\Desktop\\" + name; }
    // With CO_FAILIFEXISTS the creation fails if the object exists already, instead of replacing
    // or updating it.
    static HOBJECT Create(const char* className, const char* title, const std::string& setup) {
        return WinCreateObject(className, title, setup.c_str(), "<WP_DESKTOP>", CO_FAILIFEXISTS);
    }

    // Works only for the objects that Prepare enters in places_. For One and Two, which have no
    // entry, at() would throw.
    void Delete(const char* name) {
        Click(places_.at(name));
        Keys({"Delete"});
    }
    void DeleteOneAndTwo() {
        Drag({1000, 250}, {800, 500}); // selects both with a lasso
        Keys({"Delete"});
    }
    // The argument is the shortcut that is pressed last and brings up the question. The settings
    // stay open behind it, so the caller has to close them too.
    void OpenTrays(const char* button) {
        ASSERT_TRUE(WinSetObjectData(WinQueryObject("<WP_TRAYDOCK>"), "OPEN=SETTINGS"));
        Play({"await OS/2 Dockline - Properties"});
        Keys({"Alt+t", "Tab", button});
    }

    // Takes a snapshot that Changes can compare: the content of each file under its path, and the
    // fate of each object under its name. The dock is told to save first, so that the files
    // reflect its present state.
    std::map<std::string, std::string> State() const {
        WinSetObjectData(WinQueryObject("<WP_TRAYDOCK>"), "SAVENOW=YES");
        std::map<std::string, std::string> state;
        for (const char* folder : {"Desktop", "OS2\\DLL"})
            for (const auto& entry : fs::recursive_directory_iterator(Host(folder)))
                // Omits TRAYBAR.CFG, because it records which buttons were clicked.
                if (entry.is_regular_file() && entry.path().string().find("TRAYBAR.CFG") == std::string::npos)
                    state[entry.path()] = (std::ostringstream() << std::ifstream(entry.path()).rdbuf()).str();
        // A successful save serves as the proof that the handle still belongs to an object.
        for (const auto& [name, object] : objects_)
            state[name] = WinSaveObject(object) ? "exists" : "is gone";
        return state;
    }
    // Returns names instead of contents, so that a failed expectation prints a short list.
    std::set<std::string> Changes(const std::map<std::string, std::string>& before) const {
        const auto now = State();
        std::set<std::string> names;
        // Both snapshots are walked, because a deleted file is found only in the old one and a new
        // file only in the new one. The two contains() checks come first, so at() cannot throw.
        for (const auto& state : {before, now})
            for (const auto& [name, content] : state)
                if (!now.contains(name) || !before.contains(name) || now.at(name) != before.at(name))
                    names.insert(name);
        return names;
    }

    std::map<std::string, HOBJECT> objects_;
    // Where PutAt has placed the objects, for the clicks of Delete.
    std::map<std::string, POINTL> places_;
};

// First checks that each question of the resources has a row in one of the three tables, then asks
// those of the first table and answers No.
TEST_F(Questions, ChangeNothingWhenTheAnswerIsNo) {
    const std::string desktop = "platform/desktop/pmwp/resources/strings.txt",
                      bar = "desktop/traybar/resources/strings.txt",
                      system = "platform/resources/strings.txt", viewer = "shell/locale/strings/viewer.txt",
                      shell = "shell/locale/strings/shell.txt", forms = "plugins/forms/locale/strings.txt";
    // Each action must end with its question on the screen. The map runs them sorted by file and
    // number, not as written here: first the three of the bar, then 50, 51, 52, 53, 59 and 66 of
    // the desktop. They share one desktop, which works because No leaves every object in place for
    // the next action.
    const std::map<Key, std::function<void()>> asked = {
        {{desktop, 50}, [&] { Delete("Tool"); }},        {{desktop, 51}, [&] { Delete("Paper"); }},
        {{desktop, 52}, [&] { Delete("Work"); }},        {{desktop, 53}, [&] { DeleteOneAndTwo(); }},
        {{desktop, 66}, [&] { Delete("Shadow"); }},      {{desktop, 59}, [&] { Play({"close"}); }},
        {{bar, 16}, [&] { Play({"click 1 151 756"}); }}, {{bar, 20486}, [&] { OpenTrays("Alt+l"); }},
        {{bar, 20499}, [&] { OpenTrays("Alt+f"); }},
    };
    // Other tests answer No to these questions.
    const std::map<Key, std::pair<const char*, const char*>> askedElsewhere = {
        {{desktop, 90},
         {"platform/desktop/program/desktop_test.cpp", "QuestionsAboutLinksDoNotSpeakOfFilesThatStay"}},
        {{desktop, 91},
         {"platform/desktop/program/desktop_test.cpp", "QuestionsAboutLinksDoNotSpeakOfFilesThatStay"}},
        {{desktop, 310}, {"platform/desktop/program/desktop_test.cpp", "WorksWhileItCopiesAndCancels"}},
        {{desktop, 71},
         {"platform/desktop/program/desktop_test.cpp", "ProfilesThatDoNotBelongTogetherStartNothing"}},
        {{desktop, 72},
         {"platform/desktop/program/desktop_test.cpp", "AClassLibraryThatAProfileHasBroughtWaitsForAYes"}},
        {{desktop, 315},
         {"platform/desktop/program/desktop_test.cpp", "ManyObjectsAreOneTaskWithOneQuestionAndOneMessage"}},
        {{desktop, 317}, // like question 315, but for printing
         {"platform/desktop/program/desktop_test.cpp", "ManyObjectsAreOneTaskWithOneQuestionAndOneMessage"}},
        {{bar, 26}, {"desktop/traybar/class/trays_test.cpp", "AProcessIsKilledOnlyAfterTheQuestion"}},
        {{system, 33}, {"platform/windows/controls/dialogs/dialog_test.cpp", "FileDialogWalksTheDrives"}},
        {{viewer, 129}, {"viewer/doc/opening/open_test.cpp", "OffersTheNewVersionOfAFileAtTheSamePage"}},
        {{viewer, 177}, {"viewer/doc/find_test.cpp", "StepsThroughTheHitsOfItsOptions"}},
        {{viewer, 178}, {"viewer/doc/find_test.cpp", "StepsThroughTheHitsOfItsOptions"}},
        {{forms, 1100}, {"tools/day/day_test.cpp", "ShutDown"}},
        {{forms, 1102}, {"companions/browser/forms_test.cpp", "DataFollowsARedirectionIfTheUserAgrees"}},
        {{forms, 1104},
         {"companions/browser/forms_test.cpp", "AReplyOpensAFormOfAnotherServerOnlyIfTheUserAgrees"}},
        {{"plugins/web/markplug/strings.txt", 8},
         {"plugins/web/markplug/markplug_test.cpp", "OfAnotherVersionNeedConsentInTheChosenLanguage"}},
        {{"companions/format/strings.txt", 1},
         {"desktop/tools/sysclone/sysclone_test.cpp", "OnlyAMediumOfOursIsEverErased"}},
        {{"launcher/docunins/strings.txt", 2},
         {"launcher/docunins/docunins_test.cpp", "WritesDefaultsAndRemovesOnlyWhatIsTheViewers"}},
    };
    // These questions need no test, because the user loses nothing by answering Yes.
    const std::set<Key> harmless = {{viewer, 131},
                                    {viewer, 283},
                                    {shell, 18202},
                                    {shell, 18249},
                                    {forms, 83},
                                    {forms, 84},
                                    {forms, 85},
                                    {forms, 138},
                                    {"plugins/web/urlplug/locale/strings.txt", 4},
                                    {"launcher/docunins/strings.txt", 1}}; // the title of question 2

    const std::map<Key, std::string> questions = InResources();
    for (const auto& [key, text] : questions) {
        // A row for another test is checked by searching the source file for the name of the test.
        // After a renaming, or if the file cannot be read and so yields an empty string, the
        // expectation fails.
        const auto elsewhere = askedElsewhere.find(key);
        if (elsewhere != askedElsewhere.end())
            EXPECT_NE((std::ostringstream() << std::ifstream(fs::path(TOP) / elsewhere->second.first).rdbuf())
                          .str()
                          .find(elsewhere->second.second),
                      std::string::npos);
        else
            EXPECT_TRUE(asked.contains(key) || harmless.contains(key))
                << key.first << " " << key.second << ": " << text;
    }

    // An ASSERT inside Prepare leaves only Prepare. This macro ends the test as well.
    ASSERT_NO_FATAL_FAILURE(Prepare());
    const auto before = State();
    for (const auto& [key, ask] : asked) {
        // Throws if a row of the table names a question that the resources no longer contain.
        const std::string& text = questions.at(key);
        SCOPED_TRACE(text);
        ask();
        // Waits only for the part before the first placeholder, escape or question mark, since the
        // rest may differ on the screen: "Erase %1?" would be awaited as "Erase ".
        Play({"await " + text.substr(0, text.find_first_of("%\\?"))});
        Keys({"Alt+n", "Esc"}); // Esc also closes the settings below the question
        // The snapshot is the one from before the first question, so a change that one question
        // causes is reported again for those after it.
        EXPECT_EQ(Changes(before), std::set<std::string>());
    }
}

} // namespace
