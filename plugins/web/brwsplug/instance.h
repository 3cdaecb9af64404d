// One document in a browser, on the plug-in's side. An instance passes its window and its streams to the
// viewer, and the viewer's requests to the browser.
//
// The viewer's events can arrive during any call to the viewer, and may add and remove streams.
#pragma once

#include "platform/windows/window.h"
#include "plugins/web/brwsplug/library.h"
#include "plugins/web/link/instance.h"

#include <list>

namespace brwsplug {

// A stream that the browser delivers, or that the viewer has asked for.
struct Stream {
    std::string owner, url;
    EWHMode mode;
    uint32_t id = 0;               // stream number for the viewer; 0 if the viewer doesn't know the stream
    NPStream* source = nullptr;    // null while the browser delivers no data
    bool isWaiting = false;        // requested from the browser, but not delivered yet
    bool waitsForDocument = false; // requested only when the document is shown
    bool isSeekable = false, isComplete = false;
    std::string body = ""; // data to post

    // The browser writes a stream in order until a range of it is requested. Then it writes only requested
    // ranges.
    bool readsRanges = false;
    // Offsets in the stream. `receivedEnd` is the end of the data that has arrived in order. `wantedEnd` is
    // the end of the data that the viewer is waiting for.
    int64_t receivedEnd = 0, wantedEnd = 0;
    std::vector<EWHRange> ranges = {};
};
using StreamPtr = std::shared_ptr<Stream>;

class Instance final : private EWHBrowserSide {
public:
    static Instance* Of(NPP handle); // returns null if there is none, or if the viewer has closed it

    Instance(NPP handle, bool isEmbedded, std::optional<std::string> href);
    ~Instance() override;

    // --- instance.cpp ---
    NPError Connect(NPSavedData* saved, bool isReturn);
    NPError Save(NPSavedData** saved);
    void Print(NPPrint* request);

    // --- window.cpp ---
    NPError SetWindow(NPWindow* window);

    // --- streams.cpp ---
    NPError NewStream(const char* type, NPStream* source, bool isSeekable, NPStreamType* how);
    int32_t Forward(NPStream* source, int32_t offset, std::string_view data);
    void StreamAsFile(NPStream* source, const char* path);
    void DestroyStream(NPStream* source, NPReason reason);

private:
    int32_t ProcedureCall(const std::string& verb, std::string_view data) override;
    int32_t ClosingDone() override { return 0; }
    NPError Show(const std::string& url); // replaces this document in the browser's window
    void Ended(int32_t reason);

    static MRESULT WindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
    std::optional<MRESULT> Handle(uint32_t message, MPARAM mp1, MPARAM mp2);
    void ShowMenu();
    void RestoreWindow();

    int32_t OpenStream(const EWHStreamInfo& stream) override;
    int32_t ReadRanges(uint32_t stream, const std::vector<EWHRange>& ranges) override;
    int32_t CancelRanges(uint32_t stream) override;
    int32_t Write(uint32_t stream, int32_t offset, std::string_view data) override;
    int32_t CloseStream(uint32_t stream, int32_t reason) override;
    template <class Test> StreamPtr FindStream(Test test) const;
    StreamPtr StreamOf(const NPStream* source) const;
    StreamPtr StreamOf(uint32_t id) const;
    StreamPtr NewMainStream(const std::string& url, bool isSeekable);
    void TakeReply(Stream* stream, std::string_view type);
    NPError Post(const Stream& stream, const char* target);
    void FetchAuxiliaryData();

    const NPP handle_;
    const bool isEmbedded_;
    const std::optional<std::string> href_;
    EWHInstance viewer_;
    bool hasEnded_ = false;

    std::string url_; // URL of the document, without fragments
    std::list<StreamPtr> streams_;
    StreamPtr main_;
    bool wasDeliveredAsFile_ = false, downloadsFirst_ = false;

    // If the browser can't pass the document as a file, the instance requests it again, and writes the data
    // to `refetched_` itself.
    bool isRefetching_ = false;
    std::unique_ptr<TemporaryFile> refetched_;

    HWND window_ = 0, menu_ = 0;
    PFNWP replacedProcedure_ = nullptr;
};

} // namespace brwsplug
