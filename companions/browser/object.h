// A document that a plug-in shows: the plug-in's instance, its window, and the streams that supply its data.
//
// When the plug-in requests data, the request is only queued. Advance carries it out.
#pragma once

#include "companions/browser/directory.h"
#include "companions/browser/sources.h"

namespace browser {

struct Embedding {
    std::string href; // address that a click on the document opens; empty if none
};

// The callbacks of an object to the page that contains it. They must not destroy the object.
class ObjectHost {
public:
    virtual ~ObjectHost() = default;
    // Shows the document at `url`, whose data comes from `download`. If the browser may not fetch `url`,
    // `download` is null. Then an e-mail link is passed to the user's mail program, and any other address is
    // refused.
    virtual void GoTo(const std::string& url, DownloadPtr download) = 0;
    virtual void Tell(const std::string& message) = 0;
    // Tells the user why a request is refused.
    virtual void Refuse(const std::string& reason) = 0;
};

class Object {
public:
    Object(ObjectHost* host, PlugIn* plugIn) : host_(host), plugIn_(plugIn) {}
    ~Object() { Close(); }
    Object(const Object&) = delete;

    // Starts the plug-in and creates its window. Returns false if the plug-in fails.
    //
    // If the user goes back to the document or reloads it, `saved` is the data that Close returned before.
    // Otherwise, `saved` is empty. `isReturn` is true if the user goes back, but false for a reload.
    bool Open(HWND parent, const RECTL& place, const std::optional<Embedding>& embedding,
              const std::string& saved, bool isReturn);
    void Feed(const std::string& url, DownloadPtr download);
    std::string Close();

    bool Advance(); // returns whether it has done anything
    void Stop();
    void Place(const RECTL& place);
    bool Print(NPPrint* request);

    HWND Window() const { return window_; }
    // Whether the plug-in has put a visible window into Window(). Also true while the browser is minimized.
    bool ShowsSomething() const;
    bool IsBusy() const;

private:
    struct Stream {
        std::string url;
        DownloadPtr download;
        NPStream record = {};
        NPStreamType type = kNPNormalStream;
        bool isOpen = false, isOver = false;
        Span rest = {0, INT32_MAX}; // bytes still to be written in order
        std::list<Span> ranges = {};
    };

    static const NPBrowserFunctions kFunctions;
    static Object* Of(NPP instance) { return static_cast<Object*>(instance->browserData); }
    static NPError RequestRead(NPStream* record, NPByteRange* ranges);
    NPError Ask(Request request, const char* target);

    bool Advance(Stream* stream);
    void Begin(Stream* stream);
    bool Write(Stream* stream, Span* span);
    void End(Stream* stream, NPReason reason);

    ObjectHost* const host_;
    PlugIn* const plugIn_;
    NPInstance instance_ = {nullptr, this};
    bool hasInstance_ = false;
    HWND window_ = 0;
    NPWindow placed_ = {};
    std::list<Stream> streams_;
    const Stream* offered_ = nullptr; // the stream that newStream is called for now
    std::weak_ptr<Download> posted_;  // the latest POST, until its reply has been handled
    std::string postedTo_;
};

// Starts a timer that soon calls Advance for every page.
void AdvanceSoon();

} // namespace browser
