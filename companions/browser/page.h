// A window of the browser, with a menu, one document and a status line.
//
// When the window goes to a new address, the old document stays until the response has arrived and can be
// shown. Commands are only queued, because they can come while a plug-in is running; Advance carries them
// out.
#pragma once

#include "companions/browser/object.h"
#include "platform/windows/message.h"

namespace browser {

void OpenPage(const std::string& typed, const std::optional<Embedding>& embedding); // `typed` is in UTF-8
void CloseAllPages();
// Whether the viewer still shows a document in one of the browser's windows. If so, starts a timer that soon
// wakes the message loop, so that the loop can ask again.
bool ViewerShowsDocument();

class Page final : private ObjectHost {
public:
    Page(const std::string& url, const std::optional<Embedding>& embedding);
    ~Page() override;

    bool Advance(); // returns whether it has done anything
    bool IsBusy() const { return next_ || (object_ && object_->IsBusy()); }
    bool IsClosed() const { return isClosed_; }
    bool ShowsDocument() const { return object_ && object_->ShowsSomething(); }
    HWND Frame() const { return frame_; }

private:
    enum Command : uint16_t { kNoCommand, kOpen = 101, kPrint, kBack = 111, kReload, kStop, kClose };

    struct Visit {
        std::string url;
        std::optional<Embedding> embedding = {};
        bool wasPosted = false;
        std::string saved = ""; // what the plug-in has saved for a return
    };
    struct Next {
        Visit visit;
        DownloadPtr download;
        size_t place; // index in the history
    };

    // --- page.cpp ---
    void GoTo(const std::string& url, DownloadPtr download) override;
    void Tell(const std::string& message) override;
    void Refuse(const std::string& reason) override;
    std::optional<size_t> PlaceBefore() const; // index in the history to which Back leads
    const Visit& VisitAt(size_t place) const;
    bool CanRevisit(size_t place) const { return !VisitAt(place).wasPosted && !VisitAt(place).url.empty(); }
    void Revisit(size_t place);
    bool IsPossible(Command command) const;
    void Obey(Command command);
    bool Arrive();
    void Leave(Next* next);
    void ShowByPlugIn(Next next, PlugIn* plugIn);
    void ShowAsText(Next next);
    void HandToHost(const std::string& address);
    void HandToHelper(Download* download, const std::string& program);
    void Print();

    // --- page_window.cpp ---
    static MRESULT ClientProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
    static MRESULT AreaProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
    void MakeWindows();
    void LayOut();
    void PassFocusOn();
    // Whether the page shows neither a document nor a text, but only `message_`.
    bool IsEmpty() const;
    void ShowStatus();
    void SetUpMenu(HWND menu) const;
    void ShowRefusal();
    RECTL ObjectPlace() const;
    static void AskForAddress(HWND client);

    HWND frame_ = 0, client_ = 0, area_ = 0, textField_ = 0, statusLine_ = 0;
    std::vector<Visit> history_; // the last one is the current one
    std::optional<Next> next_;
    Visit lastTried_;
    DownloadPtr download_;
    std::unique_ptr<Object> object_;
    double proportion_ = 0; // width / height of an embedded document; 0 until it is known
    // A message for the user, such as an error. The status line shows it. If the page shows neither a
    // document nor a text, the message also appears in the empty area above the status line.
    std::string message_;
    Command command_ = kNoCommand;
    bool isClosed_ = false;
};

enum : uint32_t {
    kMessageNoHostBrowser = WM_USER,
    kMessagePassFocus,
    kMessageRefused,
    kMessageAskForAddress
};

} // namespace browser
