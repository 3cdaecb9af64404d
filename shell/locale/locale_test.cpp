// Checks that the language library contains everything that the programs need, and that its texts and dialogs
// fit.
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/string_table.h"
#include "shell/test_viewer.h"
#include "support/error.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"

#include <filesystem>
#include <fstream>
#include <set>

namespace {

using LocaleTest = ViewerTest;

platform::Module* Library() { return platform::FindModule("LOCALEPM"); }

// Returns the codes of the errors that the user can see, each with the line that defines it.
std::map<RTErrorCode, std::string> ErrorCodes() {
    std::map<RTErrorCode, std::string> codes;
    for (const char* top :
         {"support", "filters", "objects", "fonts", "content", "docmodel", "print", "viewer", "shell"}) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(std::string(TOP "/") + top)) {
            if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
            if (entry.path().stem().string().ends_with("_test")) continue;
            std::ifstream file(entry.path());
            for (std::string line; std::getline(file, line);) {
                const size_t start = line.find("RTErrorCode k");
                RTErrorCode code = 0;
                if (start == line.npos || sscanf(&line[start], "RTErrorCode %*s = %x", &code) != 1) continue;
                if (RTErrorSeverity(code) != kSeveritySilent) codes[code] = line;
            }
        }
    }
    return codes;
}

TEST_F(LocaleTest, EveryErrorCodeHasATextThatFitsBehindItsContext) {
    const std::map<RTErrorCode, std::string> codes = ErrorCodes();
    EXPECT_GT(codes.size(), 100u);
    for (const auto& [code, line] : codes) {
        char text[400] = "";
        UIGetErrorString(code, text, sizeof text);
        EXPECT_NE(*text, 0) << line;
        EXPECT_LE(strlen(text), 210u) << line;
    }
}

TEST_F(LocaleTest, TextsFitTheViewersBuffers) {
    constexpr int kViewerTexts = 13158, kContexts = 13750;
    const struct {
        int first, last;
        size_t longest;
    } limits[] = {{kViewerTexts + 126, kViewerTexts + 126, 99},
                  {kViewerTexts + 146, kViewerTexts + 146, 99},
                  {kViewerTexts + 153, kViewerTexts + 154, 99},
                  {kViewerTexts + 147, kViewerTexts + 151, 24},
                  {kViewerTexts + 170, kViewerTexts + 170, 14},
                  {kViewerTexts + 275, kViewerTexts + 275, 19},
                  {kContexts, kContexts + 20, 45}};
    for (const auto& limit : limits)
        for (int id = limit.first; id <= limit.last; id++)
            EXPECT_LE(platform::LoadText(Library(), id).size(), limit.longest) << id;
}

TEST_F(LocaleTest, ATextOfTheViewerHasTwoNumbersUnlessTheShellHasItsOwn) {
    EXPECT_EQ(platform::LoadText(Library(), 122), "OK");
    EXPECT_EQ(platform::LoadText(Library(), 13158 + 122), "OK");
    EXPECT_EQ(platform::LoadText(Library(), 316), "Fit Page"); // defined as equal to another text
    EXPECT_NE(platform::LoadText(Library(), 2), platform::LoadText(Library(), 13158 + 2));
    char cut[4];
    EXPECT_EQ(WinLoadString(Library(), 123, sizeof cut, cut), 3);
    EXPECT_STREQ(cut, "Can");
}

TEST_F(LocaleTest, ShortcutsThatAreNoLettersWork) {
    UIPageView* pageView = UIDocGetPageView(OpenPages({"", ""}));
    for (auto [key, zoom] :
         {std::pair("Ctrl+0", kZoomFitPage), {"Ctrl+2", kZoomFitWidth}, {"Ctrl+1", kZoomFixed}}) {
        Key(key);
        EXPECT_EQ(UIPageViewGetZoomType(pageView), zoom) << key;
    }
    for (auto [key, page] : {std::pair("End", 1), {"Ctrl+[", 0}, {"Ctrl+]", 1}}) {
        Key(key);
        EXPECT_EQ(UIPageViewGetPageNum(pageView), page) << key;
    }
    for (const char* key : {"Ctrl+Shift+b", "Ctrl+Shift+m"}) { // hide a bar, and show it again
        const int top = Bounds(ViewOfType("UIPageView")).top;
        Key(key);
        EXPECT_LT(Bounds(ViewOfType("UIPageView")).top, top) << key;
        Key(key);
        EXPECT_EQ(Bounds(ViewOfType("UIPageView")).top, top) << key;
    }
}

TEST_F(LocaleTest, EveryIconAndPointerIsThere) {
    for (int32_t icon = 0; icon <= 60; icon++) EXPECT_TRUE(UISysGetStandardIcon(icon)) << icon;
    const std::pair<int32_t, int32_t> pointers[] = {{1, 1},       {33, 35},     {1000, 1005}, {1008, 1008},
                                                    {1011, 1012}, {1100, 1100}, {1111, 1119}, {1201, 1212}};
    for (auto [first, last] : pointers)
        for (int32_t id = first; id <= last; id++) EXPECT_TRUE(UISysGetStandardCursor(id)) << id;
}

TEST_F(LocaleTest, EveryDialogFitsASmallScreenAndUnderlinesNoLetterTwice) {
    int dialogs = 0;
    for (int id = 0; id < 20000; id++) {
        const HWND dialog = WinLoadDlg(HWND_DESKTOP, 0, nullptr, Library(), id, nullptr);
        if (!dialog) continue;
        dialogs++;
        RECTL size;
        WinQueryWindowRect(dialog, &size);
        EXPECT_TRUE(size.xRight <= 800 && size.yTop <= 600)
            << id << ": " << size.xRight << " x " << size.yTop;
        std::set<int> letters;
        for (HWND control = WinQueryWindow(dialog, QW_TOP); control;
             control = WinQueryWindow(control, QW_NEXT)) {
            const std::string text = TextOf(control);
            EXPECT_FALSE(text.starts_with('?')) << id << " has an unknown word: " << text;
            const size_t mark = text.find('~');
            EXPECT_TRUE(mark == text.npos || letters.insert(tolower(text[mark + 1])).second)
                << id << ": " << text;
        }
        WinDestroyWindow(dialog);
    }
    EXPECT_GE(dialogs, 25);
}

} // namespace
