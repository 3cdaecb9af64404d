// For tests and benchmarks: runs the complete viewer on a screen in memory, and acts as its user.
//
//     TEST_F(ViewerTest, GoesToThePageThatIsTyped) {
//         UIDoc* doc = OpenPages({"1 0 0 rg 0 0 200 200 re f", "0 1 0 rg 0 0 200 200 re f"});
//         Menu("GoToPage");
//         Type("2");
//         Key("Enter");
//         EXPECT_EQ(Pixel(Middle(ViewOfType("UIPageView"))), 0x00FF00u);
//     }
//
// The test and the viewer take turns on one thread, each on a stack of its own. Every user action returns
// when the viewer is idle again: in its message loop, in a modal dialog, or in a loop that follows the
// pointer. In between, the test may call any function of the viewer directly.
//
// If such a direct call shows an alert, the alert is recorded (see TakeAlerts), and closed with Enter or with
// the key given to Answer. Functions that open any other dialog, or follow the pointer, must be called
// through Start.
//
// The test does not wait for real time, because platform::Wait moves its clock forward. Each test runs in a
// process of its own. Points are measured from the top left corner of the screen.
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

    TestViewer();  // creates the folders; does not start the viewer
    ~TestViewer(); // quits, and removes the folders

    // --- Start and end ---------------------------------------------------------------------

    // Starts the viewer with a command line. Only the first call in a process can choose the screen's size.
    void Launch(const std::string& arguments = "/s", const char* screen = "1024x768");
    bool Running() const;
    int Quit(); // dismisses what is open, ends the message loop, and returns the exit code

    // --- Documents -------------------------------------------------------------------------

    // Returns the text of a PDF file that contains `objects`. With the default trailer, object 1 must be the
    // catalog.
    static std::string FileText(const Objects& objects, const char* trailer = "/Root 1 0 R");
    static std::string Stream(const std::string& data, const std::string& entries = "");
    // Returns the objects of a PDF file that has one page of 200 x 200 points for each element of `contents`.
    // Object 2 is the page tree. Page n, counted from 0, is object 10 + 2n, and its contents are the next
    // object. The font /F is Helvetica. `catalog` and `page` contain further entries for the catalog and for
    // each page.
    static Objects Pages(const std::vector<std::string>& contents, const std::string& catalog = "",
                         const std::string& page = "");

    std::string Write(const std::string& name, const std::string& bytes) const; // returns the host path

    // These functions open a document as the Open command does. They return null if it did not open, or if
    // the viewer shows a dialog first, which stays open.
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
    void Wheel(Point at, int lines); // positive: up
    void Drop(Point at, const std::vector<std::string>& hostPaths);
    void Menu(const char* itemName);     // runs the item of the menu bar with that name
    void ClickControl(uint32_t control); // a control of the active dialog
    void Play(const std::string& line);  // any line of a script; see platform/windows/host/script.h

    // Registers the PDF action type "/Closer", which runs the Close command.
    static void RegisterClosingAction();

    // Lets the viewer's message loop call `work`. Returns when `work` has returned or waits for the user.
    // Everything that `work` refers to must exist until `work` has returned.
    void Start(std::function<void()> work);

    void Idle();                 // lets the viewer run until it has nothing left to do
    void Pass(int milliseconds); // lets the viewer run for this time

    // --- What the user sees ------------------------------------------------------------------

    static uint32_t Pixel(Point at);                           // 0xRRGGBB
    static std::vector<uint32_t> Pixels(const UIRect32& area); // row by row
    static int Count(const UIRect32& area, uint32_t color);
    static void Shot(const std::string& hostPath); // a PNG file

    static HWND Frame();        // the current frame; 0 if there is none
    static std::string Title(); // the title of the current frame
    static HWND Dialog();       // the active window if it is a dialog or an alert, else 0
    static std::string TextOf(HWND window);
    static std::string AlertText(); // the text of the open alert; empty if there is none

    // Returns the nth visible view of a class in the current frame, counted from 0, or null. Outer views come
    // before inner ones.
    static UIView* ViewOfType(const char* type, int nth = 0);
    static UIRect32 Bounds(HWND window); // in screen coordinates
    static UIRect32 Bounds(UIView* view);
    template <class T> static Point Middle(T windowOrView) {
        const UIRect32 bounds = Bounds(windowOrView);
        return {(bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2};
    }
    // Converts a point from a view's coordinates to those of the screen.
    static Point In(UIView* view, int x, int y) { return {Bounds(view).left + x, Bounds(view).top + y}; }

    // Returns the texts of all alerts that have appeared since the last call.
    std::vector<std::string> TakeAlerts();
    // Sets the key that closes the next alert of a viewer function that the test calls directly. Several
    // calls set the keys for several alerts.
    void Answer(const std::string& key);

    // --- The program from outside --------------------------------------------------------------

    struct Outcome {
        int exitCode;       // 128 + n if signal n has ended the program
        std::string output; // standard output and standard error
    };
    // Runs `program`, or the launcher if `program` is empty, in the folder `folder` and with the test's data
    // folder. The keys and clicks in `script` must end it, unless it ends by itself.
    Outcome RunProgram(const std::vector<std::string>& arguments, const std::string& script,
                       const std::string& program = "") const;

    std::string folder; // host path of the folder for the test's files
    std::string data;   // host path of the folder that is drive C:
};

// The fixture for tests that need a running viewer. It begins with one empty frame, which fills the screen.
class ViewerTest : public testing::Test, public TestViewer {
protected:
    void SetUp() override { Launch(); }
};

// The fixture for tests that call Launch or RunProgram themselves.
class UnstartedViewerTest : public testing::Test, public TestViewer {};
