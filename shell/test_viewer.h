// For tests and benchmarks: the whole viewer on a screen in memory, and a user in front of it.
//
//     TEST_F(ViewerTest, GoesToThePageThatIsTyped) {
//         UIDoc* doc = OpenPages({"1 0 0 rg 0 0 200 200 re f", "0 1 0 rg 0 0 200 200 re f"});
//         Menu("GoToPage");
//         Type("2");
//         Key("Enter");
//         EXPECT_EQ(Pixel(Middle(ViewOfType("UIPageView"))), 0x00FF00u);
//     }
//
// The test and the viewer take turns on one thread, each on a stack of its own. Every user
// action returns once the viewer is idle again: in its message loop, in a modal dialog, or in a
// loop that follows the pointer. In between the test may call any operation directly.
//
// A direct call can't be interrupted. If it shows an alert, that is noted (TakeAlerts) and
// dismissed with Enter or the key given to Answer. A call that opens any other dialog, or
// follows the pointer, is made through Start.
//
// Nothing waits for real time: platform::Wait moves the clock on. Each test has a process of
// its own, even when its program is run without a filter. Points count from the top left corner
// of the screen.
#pragma once

#include "platform/windows/types.h"
#include "viewer/base/types.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

class TestViewer {
public:
    struct Point {
        int x, y;
    };
    using Objects = std::vector<std::pair<int, std::string>>;

    TestViewer();  // makes the folders; the viewer doesn't run yet
    ~TestViewer(); // quits, and removes the folders

    // --- Start and end ---------------------------------------------------------------------

    // The size of the screen counts only the first time.
    void Launch(const std::string& arguments = "/s", const char* screen = "1024x768");
    bool Running() const;
    int Quit(); // dismisses what is open, ends the message loop, and returns the exit code

    // --- Documents -------------------------------------------------------------------------

    // The text of a file whose object 1 is the catalog.
    static std::string FileText(const Objects& objects, const char* trailer = "/Root 1 0 R");
    static std::string Stream(const std::string& data, const std::string& entries = "");
    // The objects of a file with one page of 200 x 200 points for each of the contents. Object
    // 2 is the page tree, page n is object 10 + 2n, and its contents are the next one. The font
    // /F is Helvetica. `catalog` and `page` are further entries, which may also be a /MediaBox.
    static Objects Pages(const std::vector<std::string>& contents, const std::string& catalog = "",
                         const std::string& page = "");

    // Writes a file into `folder` and returns its host path.
    std::string Write(const std::string& name, const std::string& bytes) const;

    // These open as the Open command does, and return the document or null. If the viewer asks
    // something first, they return null with the dialog still open.
    UIDoc* OpenFile(const std::string& hostPath);
    UIDoc* Open(const Objects& objects);
    UIDoc* OpenPages(const std::vector<std::string>& contents, const std::string& catalog = "",
                     const std::string& page = "");

    // --- What the user does ------------------------------------------------------------------

    void Key(const std::string& name); // "Enter", "PageDown", "a", "Ctrl+Shift+F3"
    void Type(const std::string& utf8);
    void Hold(const std::string& key); // "Shift", "Ctrl", until Release
    void Release(const std::string& key);
    void Move(Point to);
    void Down(int button = 1);
    void Up(int button = 1);
    void Click(Point at, int button = 1);
    void DoubleClick(Point at);
    void Drag(Point from, Point to);
    void Wheel(Point at, int lines); // upwards positive
    void Drop(Point at, const std::vector<std::string>& hostPaths);
    void Menu(const char* itemName);     // runs the item of the menu bar with that name
    void ClickControl(uint32_t control); // of the active dialog
    void Play(const std::string& line);  // any line of a script; see platform/windows/host/script.h

    // Makes "/S /Closer" an action that runs the Close command.
    static void RegisterClosingAction();

    // Has the viewer's message loop call `work`, and returns when that is done or waits for
    // the user. What `work` refers to must live until it is done.
    void Start(std::function<void()> work);

    void Idle();                 // lets the viewer run until it has nothing left to do
    void Pass(int milliseconds); // lets it run for so long

    // --- What the user sees ------------------------------------------------------------------

    static uint32_t Pixel(Point at);                           // 0xRRGGBB
    static std::vector<uint32_t> Pixels(const UIRect32& area); // row by row
    static int Count(const UIRect32& area, uint32_t color);
    static void Shot(const std::string& hostPath); // a PNG file

    static HWND Frame();        // the current one; 0 if there is none
    static std::string Title(); // its title
    static HWND Dialog();       // the active window if it is a dialog or an alert, else 0
    static std::string TextOf(HWND window);
    static std::string AlertText(); // of the alert that is open; empty if there is none

    // The nth visible view of a class in the current frame, outer ones first; null if there is none.
    static UIView* ViewOfType(const char* type, int nth = 0);
    static UIRect32 Bounds(HWND window); // on the screen
    static UIRect32 Bounds(UIView* view);
    template <class T> static Point Middle(T windowOrView) {
        const UIRect32 bounds = Bounds(windowOrView);
        return {(bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2};
    }
    // A point of a view's window, as the page view's device coordinates give it.
    static Point In(UIView* view, int x, int y) { return {Bounds(view).left + x, Bounds(view).top + y}; }

    // The texts of all alerts that appeared since the last time.
    std::vector<std::string> TakeAlerts();
    // The key for the next alert of a direct call; several calls line up.
    void Answer(const std::string& key);

    // --- The program from outside --------------------------------------------------------------

    struct Outcome {
        int exitCode;       // 128 and more: it was killed by a signal
        std::string output; // with the error output
    };
    // Runs `program` (the launcher if it is empty) in `folder` with the same data folder, and
    // plays a script into it. The script has to end the program.
    Outcome RunProgram(const std::vector<std::string>& arguments, const std::string& script,
                       const std::string& program = "") const;

    std::string folder; // of the host, for the test's files
    std::string data;   // of the host: the drive C:
};

// The viewer runs, with one empty frame that fills the screen.
class ViewerTest : public testing::Test, public TestViewer {
protected:
    void SetUp() override { Launch(); }
};

// The test prepares files or settings first, and calls Launch or RunProgram itself.
class UnstartedViewerTest : public testing::Test, public TestViewer {};
