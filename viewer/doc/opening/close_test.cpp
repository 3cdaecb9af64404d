// Tests that a listener can close the document at any moment, whatever the user is doing.
#include "docmodel/docmodel_api.h"
#include "docmodel/drawing/page_contents.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "viewer/annots/test_annots.h"

namespace {

// Opens a document, performs one user action on it and closes every open document from inside a
// chosen notification, once for each notification that the action causes. A handler registered for
// the whole notification list counts down a static counter, and the call that finds it at zero
// does the closing. A first run of each action only counts the notifications, which tells the test
// how many further runs it needs. Each run needs a fresh document, and the counter must be set
// after that document has been opened, or the notifications of opening would be counted too.
class ClosingListener : public AnnotTest {
protected:
    static inline int left; // the number of notifications before the one that closes all documents
    static void Notified() {
        // The counter goes on below zero, so the notifications that the closing itself sends do
        // not start another round of closing.
        if (left-- == 0) viewer::ForEachDoc([](UIDoc* doc) { UIDocClose(doc, false); });
    }

    void SetUp() override {
        AnnotTest::SetUp();
// The list expands this macro once per entry. The parameters differ between notifications, so the
// handler takes any arguments and ignores them.
#define UI_NOTIFICATION(number, name, parameters, arguments)                                                 \
    UIExtensionMgrRegisterNotification(number, gRTExtension,                                                 \
                                       UIListener<k##name>([](auto...) { Notified(); }), 0);
#include "support/notification_list.h"
#undef UI_NOTIFICATION
    }

    void ShowAll() {
        const std::string text = "BT /F 20 Tf 20 150 Td (Some words to select) Tj ET";
        Objects objects = Pages({text, text, text}, "/Threads [50 0 R] /Outlines 70 0 R",
                                "/MediaBox [0 0 400 400] /Annots [100 0 R 101 0 R 102 0 R]");
        // The beads 60 and 61 name each other as next and previous, which makes the article a ring
        // across the pages 10 and 12.
        const Objects more = {
            {50, "<< /F 60 0 R /I << /Title (Story) >> >>"},
            {60, "<< /T 50 0 R /R [20 20 250 100] /V 61 0 R /N 61 0 R /P 10 0 R >>"},
            {61, "<< /T 50 0 R /R [20 20 250 100] /V 60 0 R /N 60 0 R /P 12 0 R >>"},
            {70, "<< /First 71 0 R /Last 71 0 R /Count 1 >>"},
            {71, "<< /Parent 70 0 R /Title (Second) /Dest [12 0 R /Fit] >>"},
            {100, "<< /Type /Annot /Subtype /Link /Rect [300 300 390 390] /Dest [12 0 R /Fit] >>"},
            {101, "<< /Type /Annot /Subtype /Text /Rect [20 230 220 380] /Contents (Open) /Open true >>"},
            {102, "<< /Type /Annot /Subtype /Text /Rect [300 20 390 100] /Contents (Closed) >>"}};
        objects.insert(objects.end(), more.begin(), more.end());
        doc = Open(objects);
        ASSERT_TRUE(doc);
        pageView = UIDocGetPageView(doc);
        Zoom(kFixedOne);
        // Read after zooming, since the points of the actions assume one unit per point of the
        // page.
        corner = At(0, 0);
    }
    // Here y runs down from the top of the page, while PDF rectangles count up from the bottom.
    // On(345, 55) is thus y = 400 - 55 = 345 on the page, inside the link's rectangle of 300 to
    // 390.
    Point On(int x, int y) const { return {corner.x + x, corner.y + y}; } // even when the document has gone
    Point corner = {};
    // Announces that a page was deleted, as a plug-in does.
    static void DeletePage(PDDoc* pdDoc) {
        // Only the notifications are sent, in the order of a real deletion. The page itself is not
        // removed here.
        PDDocWillDeletePagesBROADCAST(pdDoc, 0, 0);
        PDDocDidDeletePagesBROADCAST(pdDoc, 0, 0, 0);
        PDDocDidChangePagesBROADCAST(pdDoc, kChangeDelete, 0, 0, 0);
    }
    // If both points are equal, the drag covers no distance.
    void Choose(const char* command, Point from, Point to) {
        Menu(command);
        Drag(from, to);
    }
    void ClickIn(const char* command, const char* pane) {
        Menu(command);
        // The pane can be missing if the listener has closed the document during the command.
        if (UIView* view = ViewOfType(pane)) Click(In(view, 60, 12));
    }
};

TEST_F(ClosingListener, ClosesTheDocumentWhenEverythingHasReturned) {
    // The lambdas capture by reference, because ShowAll sets the document and the corner anew
    // before each run.
    const std::pair<const char*, std::function<void()>> actions[] = {
        {"turn pages", [&] { Key("Right"), Key("End"), Key("Home"); }},
        {"scroll", [&] { Wheel(On(200, 200), -3); }},
        {"zoom by menus", [&] { Menu("FitWidth"), Menu("ActualSize"); }},
        {"zoom by the tool", [&] { Choose("ZoomIn", On(100, 250), On(100, 250)); }},
        {"zoom in on a part", [&] { Choose("ZoomIn", On(100, 250), On(200, 300)); }},
        {"press a toolbar button", [&] { Click(In(ViewOfType("UIToolBarView"), 16, 14)); }},
        {"lay pages out", [&] { Menu("TwoColumns"), Menu("OneColumn"), Menu("SinglePage"); }},
        {"select text", [&] { Choose("SelectText", On(25, 243), On(120, 243)); }},
        {"select graphics", [&] { Choose("SelectGraphics", On(20, 230), On(120, 290)); }},
        {"select and copy all", [&] { Menu("SelectText"), Menu("SelectAll"), Menu("Copy"), Key("Esc"); }},
        {"find", [&] { Key("Ctrl+f"), Type("words"), Key("Enter"), Key("Esc"), Key("Ctrl+g"); }},
        {"find notes", [&] { Menu("FindNextNote"), Menu("FindNextNote"); }},
        {"follow a link", [&] { Click(On(345, 55)); }},
        {"read an article", [&] { Click(On(100, 340)), Click(On(100, 340)), Key("Esc"); }},
        {"open and close a note", [&] { DoubleClick(On(305, 305)), Key("Esc"); }},
        {"move a note", [&] { Click(On(100, 27)), Drag(On(100, 27), On(120, 60)); }},
        {"use a bookmark", [&] { ClickIn("ShowBookmarks", "UIBookmarkView"); }},
        {"use a thumbnail", [&] { ClickIn("ShowThumbs", "UIThumbView"); }},
        {"full screen", [&] { Menu("FullScreen"), Key("Right"), Key("Esc"); }},
        {"open another document", [&] { OpenPages({""}); }},
        {"delete the page that is shown", [&] { DeletePage(UIDocGetPDDoc(doc)); }},
    };
    for (const auto& [name, act] : actions) {
        // Must exceed the number of notifications in any run, so that the counter can't reach zero
        // while counting.
        constexpr int kNever = 1 << 20;
        for (int moment = 0, moments = 1; moment <= moments; moment++) {
            SCOPED_TRACE(std::string(name) + ", notification " + std::to_string(moment));
            left = kNever;
            ShowAll();
            // For moment 3 the counter starts at 2, so two notifications pass and the third closes
            // the documents.
            left = moment == 0 ? kNever : moment - 1; // at first, only count the notifications
            act();
            // A close requested by a listener is only marked as due, and an idle procedure carries
            // it out later. Without this call, the document would still be open at the check
            // below.
            Idle();
            // After five notifications the counter is kNever - 5, so moments becomes 5 and the
            // runs 1 to 5 follow. With none, the loop ends here.
            if (moment == 0) moments = kNever - left;
            left = kNever;
            ASSERT_TRUE(Running());
            ASSERT_TRUE(moment == 0 || !viewer::IsOpenDoc(doc));
            // The counting run leaves its document open, and an action may have opened another one
            // after the closing.
            UIAppCloseAllDocs(true);
            while (Dialog()) Key("Esc");
            TakeAlerts();
        }
    }
}

} // namespace
