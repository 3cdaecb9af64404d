// A document in a browser's window, on the viewer's side, with its own connection to the browser.
//
// While the browser waits for the answer to an event, it delivers no data, and the viewer may be reading the
// document. So an event is only recorded, and carried out by Work when the viewer is idle. Only an embedded
// page is printed at once, because the browser waits for its picture.
#pragma once

#include "docmodel/navigation/actions.h"
#include "plugins/web/embedwin/stream_node.h"
#include "plugins/web/link/print_request.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/doc_server.h"
#include "viewer/doc/view_def.h"

namespace embedwin {

enum TextId { kTextClosedByViewer = 3, kTextError };

class Document final : public EWHViewerSide, public std::enable_shared_from_this<Document> {
public:
    static bool RegisterWindowClass();
    static EWHConnectionProcs Accept(EWHLink* link, EWHConnection connection);
    static std::vector<std::shared_ptr<Document>> All();
    static std::shared_ptr<Document> Showing(UIDoc* doc); // null if `doc` is not in a browser
    static void SetIdleWork(bool wanted);

    Document(EWHLink* link, EWHConnection connection);

    bool IsOpen() const { return doc_; }
    void Work();
    void DidClose();                  // called when the viewer has closed the document
    void CloseForViewer();            // called when the viewer ends
    void NoteAction(PDAction action); // called before the viewer performs an action of the document
    bool OpenInBrowser(const std::string& url);

private:
    // --- Events from the browser (document_events.cpp) ---
    int32_t NewInstance() override { return 0; }
    int32_t OpenWindow(HWND window, const std::string& viewClass, const RECTL& rect) override;
    int32_t SetWindow(const RECTL& rect) override;
    int32_t Command(const std::string& verb, std::string_view data) override;
    int32_t OpenStream(const EWHStreamInfo& stream) override;
    int32_t PushData(uint32_t stream, int32_t total, int32_t offset, std::string_view data) override;
    int32_t CloseStream(uint32_t stream, int32_t reason) override;
    int32_t OpenFile(const EWHFileInfo& file) override;
    int32_t SetViewDef(std::string_view definition) override;
    std::string GetViewDef() override;
    int32_t Closing() override;

    template <class Test> NodePtr FindNode(Test test) const;
    NodePtr NodeOfStream(uint32_t stream) const;
    void BecomeMain(const NodePtr& node);
    int32_t Print(std::string_view data);
    void RepaintFor(std::string_view message);

    // --- Carrying them out (document.cpp) ---
    static MRESULT WindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
    static UIDoc* FollowLink(RTPath* path, const RTFileSys* fileSys, UIDocViewDef* view, UIDoc* source,
                             RTWord);
    static void ShowAbout(RTWord document);

    static void WorkAtIdle(RTWord);
    bool IsAtRest() const;
    void WorkSoon();
    void StopDelivering();
    void TendNodes();
    void TryToOpen();
    void TellError(RTErrorCode error); // in the browser's status line
    void GiveUp(RTErrorCode error);
    void PlaceWindow();
    void ApplyWishes();
    bool PrintPages(const EWHPrintRequest& request);
    void BeginLeaving(); // called if the viewer, not the browser, closes the document
    void Leave();

    const std::shared_ptr<Channel> channel_;
    NodePtr main_;
    RTFilePtr file_; // the document's stream `main_`, opened as a file
    UIDoc* doc_ = nullptr;
    // The last error when data of the document was written to a temporary file. If the document is open, the
    // function Work shows this error in the browser's status line, and sets the variable to 0.
    RTErrorCode storeError_ = 0;

    std::string linkedName_; // the named destination of the latest action, or empty

    HWND window_ = 0;
    std::string viewClass_;
    UIDocExternalCreateData createData_;

    // What the function Work still has to do, usually because the browser has requested it.
    std::optional<RECTL> rect_;
    std::optional<UIDocViewDef> view_;
    std::optional<std::string> destination_;
    std::optional<EWHPrintRequest> printRequest_;
    bool isLeaving_ = false, browserWaitsForClose_ = false;

    bool isBusy_ = false, isDead_ = false, workIsPosted_ = false;
};

// Stores the view with which a linked document is to be opened. Returns a fragment ("#...") for the
// document's address, by which TakeView finds the view.
std::string KeepView(const UIDocViewDef& view);
// Removes the fragment of KeepView from `address`, if there is one. Returns the view that belongs to it, or
// nothing if the view was already taken.
std::optional<UIDocViewDef> TakeView(std::string* address);

} // namespace embedwin
